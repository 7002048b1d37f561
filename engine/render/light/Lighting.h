#pragma once

#include "engine/math/Matrix.h"
#include "engine/math/Vector.h"
#include "engine/render/DrawList.h"

#include <array>
#include <cstdint>
#include <vector>

namespace engine {

class Light;

/// The light in one camera's picture: what shines on which model, and what the shadow map has to show. Inside
/// this library only.
class Lighting {
public:
    static constexpr int mostLights = 16;        ///< in one picture
    static constexpr int mostFurtherLights = 4;  ///< on one model, beside the sun
    static constexpr int mostCascades = 4;

    explicit Lighting(const DrawList& view);

    /// Goes to the graphics device as it is, so it has to match the block "Light" of LightShader.h.
    struct Block {
        std::array<Matrix, mostCascades> toShadowMap;  ///< into the cube from 0 to 1 that a cascade shows
        Vector4 cascadeEnds;                           ///< as distances in front of the camera
        Vector4 cascadePixels;                         ///< how large one of its pixels is in the world
        Vector4 shadow;                                ///< strength, cascades, size of a pixel, softness
        Vector4 eye;
        Vector4 forward;  ///< and 1, or -1 in a mirror, where left is right
        Vector4 ambient;
        Vector4 fogColour;
        Vector4 fog;                              ///< mode, density, start, 1 / (end - start)
        std::array<Vector4, mostLights> places;   ///< position, or direction towards a sun; then 1 / range²
        std::array<Vector4, mostLights> colours;  ///< and how sharp the edge of the cone is
        std::array<Vector4, mostLights> aims;     ///< and where the edge of the cone begins
    } block{};

    /// What shines on one model, as places in the block; -1 for none.
    struct Chosen {
        int sun = -1;
        std::array<int, mostFurtherLights> further{-1, -1, -1, -1};
        bool hasShadow = false;
    };
    Chosen on(const DrawList::Item& item) const;

    /// A part of the shadow map, for a range of distances. Without cascades there are no shadows.
    struct Cascade {
        Matrix fit;    ///< what lies in it may cast a shadow
        Matrix toMap;  ///< from the world into the cube from -1 to 1 that it shows
        int x, y, size;
    };
    std::vector<Cascade> cascades;
    int shadowMapSize = 0;
    Vector3 shadowRay{};  ///< direction and greatest length of a shadow

private:
    void addLight(const Light& light);
    void setSurroundings(bool isFlat);
    void fitShadows(const DrawList& view);

    std::vector<const Light*> lights;  ///< in the order of the block
};

}  // namespace engine
