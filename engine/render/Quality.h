#pragma once

#include "engine/core/Shared.h"
#include "engine/scene/Component.h"

#include <cstdint>

namespace engine {

enum class ShadowQuality : std::int32_t { none = 0, hard = 1, soft = 2 };
enum class ShadowResolution : std::int32_t { low = 0, medium = 1, high = 2, highest = 3 };
/// Where baked shadows are used. `far` means only beyond the shadow distance.
enum class ShadowMaskMode : std::int32_t { always = 0, far = 1 };
enum class AnisotropicFiltering : std::int32_t { off = 0, on = 1, always = 2 };
enum class SkinWeights : std::int32_t { one = 1, two = 2, four = 4 };  ///< how many bones may move one vertex

/// The graphics settings, which decide how finely everything is drawn. Main thread only.
class Quality : public Permanent {
public:
    static Quality& getInstance();

    std::int32_t samplesPerPixel = 1;  ///< 2 and more smooth the edges of models
    /// Resolution of the 3D picture. 1 is that of the screen, 0.5 has half as many pixels along each side.
    float renderScale = 1;
    /// How many refreshes of the screen each frame waits for. 0 doesn't wait.
    std::int32_t verticalSync = 0;
    /// For how long each frame may send large textures to the graphics device. Even with 0, each frame sends
    /// a part of a texture.
    std::int32_t uploadMilliseconds = 4;

    /// 200, 300 or 600. Higher levels allow more expensive shaders, see README.md.
    std::int32_t shaderLevel = 600;
    ShadowQuality shadows = ShadowQuality::soft;
    ShadowResolution shadowResolution = ShadowResolution::high;
    float shadowDistance = 20;  ///< how far from the camera shadows are visible
    /// 1, 2 or 4: into how many parts that distance is divided. Each has its own part of the shadow map.
    std::int32_t shadowCascades = 1;

    // These values are stored, but have no effect.
    std::int32_t level = 5;  ///< overall quality, from 0 to 5
    std::int32_t antiAliasing = 0;
    std::int32_t uploadMegabytes = 512;
    ShadowMaskMode shadowMask = ShadowMaskMode::far;
    AnisotropicFiltering anisotropicFiltering = AnisotropicFiltering::on;
    SkinWeights skinWeights = SkinWeights::four;
    bool wantsDepthTexture = false;
    bool wantsOpaqueTexture = false;
    bool usesDynamicBatching = false;

    /// Settings for loading only the mip levels that are needed. They have no effect, because textures are
    /// always loaded as a whole.
    struct Streaming {
        bool isOn = false;
        bool usesAllCameras = true;
        bool unloadsUnusedMipLevels = false;
        bool loadsAllMipLevels = false;
        std::int32_t maxSkippedMipLevels = 2;

        static constexpr bool isSupported = false;
    } streaming;

private:
    Quality() = default;
};

/// A component for a camera: how coarse the streamed textures in its picture may be. The value is stored, but
/// has no effect.
class TextureStreaming final : public Component {
public:
    float mipBias() const { return ownMipBias; }
    /// `value` is clamped between 0 and 7.
    void mipBias(float value);

private:
    float ownMipBias = 0;
};

}  // namespace engine
