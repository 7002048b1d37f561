#pragma once

#include "engine/math/Matrix.h"
#include "engine/math/Vector.h"
#include "engine/render/DrawList.h"

#include <array>
#include <cstdint>
#include <vector>

namespace engine {

class Light;

/// The light in one camera's picture: which lights shine on which model, and what the shadow map shows. Only
/// for engine/render.
class Lighting {
public:
    static constexpr int maxLights = 16;             ///< in one camera's picture
    static constexpr int maxSpotAndPointLights = 4;  ///< on one model
    static constexpr int maxCascades = 4;

    explicit Lighting(const DrawList& drawList);

    /// The values that shaders read. They are copied to the graphics device as they are, so they have to
    /// match the block "Light" in LightShader.h.
    struct UniformBlock {
        std::array<Matrix, maxCascades> toShadowMap;  ///< from the world to a cascade: coordinates 0 to 1
        Vector4 cascadeEnds;                          ///< distance from the camera where each cascade ends
        Vector4 cascadePixels;                        ///< size of each cascade's pixels in the world
        Vector4 shadowParameters;                     ///< strength, cascade count, size of a pixel, softness
        Vector4 eye;                                  ///< position of the camera
        Vector4 forward;  ///< direction of the camera; w is 1, or -1 for a mirror image
        Vector4 ambient;
        Vector4 fogColour;
        Vector4 fogParameters;                          ///< mode, density, start, 1 / (end - start)
        std::array<Vector4, maxLights> lightPositions;  ///< position, or direction to the sun; w: 1 / range²
        std::array<Vector4, maxLights> lightColours;    ///< w: how sharp the edge of a spot light is
        std::array<Vector4, maxLights>
            lightDirections;  ///< direction; w: where the edge of a spot light begins
    } uniformBlock{};

    /// The lights that shine on one model, as indices in UniformBlock::lightPositions. -1 means none.
    struct ModelLights {
        int sunIndex = -1;
        std::array<int, maxSpotAndPointLights> furtherLights{-1, -1, -1, -1};
        bool receivesShadows = false;
    };
    ModelLights lightsFor(const DrawList::Item& item) const;

    /// A part of the shadow map, for one range of distances from the camera. Without shadows, `cascades` is
    /// empty.
    struct Cascade {
        Matrix cullingMatrix;     ///< from the world to clip space; models outside cast no shadow
        Matrix worldToShadowMap;  ///< like `cullingMatrix`, unless HQMainLightShadowCasterPass is used
        int x, y, size;
    };
    std::vector<Cascade> cascades;
    int shadowMapSize = 0;
    Vector3 shadowVector{};

private:
    /// The lights that shine on these layers. If there are more than maxLights, these are the suns, and the
    /// lights whose range comes nearest to the camera.
    static std::vector<const Light*> chooseLights(std::int32_t layers, const Vector3& cameraPosition);
    void addLight(const Light& light);
    void setAmbientLightAndFog(bool isOrthographic);
    void addCascades(const DrawList& drawList);

    std::vector<const Light*> lights;  ///< in the order of UniformBlock::lightPositions
};

}  // namespace engine
