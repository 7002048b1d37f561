#pragma once

#include "engine/core/Shared.h"
#include "engine/scene/Component.h"

#include <cstdint>

namespace engine {

enum class ShadowQuality : std::int32_t { none = 0, hard = 1, soft = 2 };
enum class ShadowResolution : std::int32_t { low = 0, medium = 1, high = 2, highest = 3 };
enum class ShadowMaskMode : std::int32_t { always = 0, far = 1 };  ///< far: beyond the shadow distance
enum class AnisotropicFiltering : std::int32_t { off = 0, on = 1, always = 2 };
enum class SkinWeights : std::int32_t { one = 1, two = 2, four = 4 };  ///< bones that bend one vertex

/// How finely everything is drawn. Values that this renderer doesn't use are only stored. Main thread only.
class Quality : public Permanent {
public:
    static Quality& getInstance();

    // Used by this renderer.
    std::int32_t samplesPerPixel = 1;     ///< 2 and more smooth the edges of models
    float renderScale = 1;                ///< pixels of the 3D picture for one of the screen, along each side
    std::int32_t verticalSync = 0;        ///< refreshes of the screen to wait for before each picture
    std::int32_t uploadMilliseconds = 4;  ///< in each frame for large textures; at least one step is made

    std::int32_t shaderLevel = 600;  ///< 200, 300 or 600: how much shaders may do, see README.md
    ShadowQuality shadows = ShadowQuality::soft;
    ShadowResolution shadowResolution = ShadowResolution::high;
    float shadowDistance = 20;        ///< from the camera
    std::int32_t shadowCascades = 1;  ///< 1, 2 or 4: parts of that distance that share the shadow map

    // Stored without effect.
    std::int32_t level = 5;  ///< 0 to 5
    std::int32_t antiAliasing = 0;
    std::int32_t uploadMegabytes = 512;
    ShadowMaskMode shadowMask = ShadowMaskMode::far;
    AnisotropicFiltering anisotropicFiltering = AnisotropicFiltering::on;
    SkinWeights skinWeights = SkinWeights::four;
    bool wantsDepthTexture = false;
    bool wantsOpaqueTexture = false;
    bool batchesMoving = false;

    /// Loading only the mip levels that are needed. Stored without effect: textures are loaded as a whole.
    struct Streaming {
        bool isOn = false;
        bool usesAllCameras = true;
        bool dropsUnusedLevels = false;
        bool loadsEverything = false;
        std::int32_t largestReduction = 2;

        static constexpr bool isSupported = false;
    } streaming;

private:
    Quality() = default;
};

/// On a camera: how coarse the streamed textures are that it sees. Stored without effect.
class TextureStreaming final : public Component {
public:
    float mipBias() const { return bias; }
    /// Clamped between 0 and 7.
    void mipBias(float value);

private:
    float bias = 0;
};

}  // namespace engine
