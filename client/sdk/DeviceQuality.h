#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>

namespace client {

/// How finely the game is drawn: what the start sets, the player chooses, and a scene asks for. Main thread
/// only.
class DeviceQuality : public engine::Permanent {
public:
    /// Sets the quality that the game starts with.
    static void AppQuality();
    static void changeSettingCallback();
    static void setQualityLevel(std::int32_t level);

    /// 0 and 1: none, 2: smooth edges. Other levels change nothing. Does nothing without a main camera.
    static void setAntiAliasing(std::int32_t level);
    /// Sets the latest level again, after a fight scene has switched the smooth edges off.
    static void revertSettingAntiAliasing() { setAntiAliasing(_settingAntiAtliasingLv); }

    /// The player's part of the render scale. Scene3DCreater multiplies it by that of the scene.
    static inline float playerRenderScale = 1;
    /// With isRender, the scale is multiplied by the render_precision of the scene that is shown.
    static void setRenderScale(float scale, bool isRender);

    /// How long large textures may be uploaded in each frame.
    static void SetAsyncUploadTimeSlice(std::int32_t milliseconds);
    static void resetDefaultAsyncUploadTimeSlice() { SetAsyncUploadTimeSlice(4); }
    static void SetStreamingMipMapBias(float bias);

    static void setLightShadow(bool on);
    static bool pbrEnable() { return _pbrEnable; }
    static void SetPBREnable(bool on);

    // Switches the post-processing of the scenes that are loaded from now on.
    static void settingEnablePostProcessing(bool on) { _settingEnablePostProcessing = on; }
    static bool IsEnablePostProcessing() { return _settingEnablePostProcessing; }
    // Effects of the scene that is shown.
    static void SetDepthOfFieldEnable(bool on);
    /// The floor that mirrors the scene.
    static void SetSSPREnable(bool on);

    /// Graphics device and processor, in lower case.
    static const std::string& gpuName();
    static bool isAdrenoGPU();

private:
    static inline std::int32_t _settingAntiAtliasingLv = 0;
    static inline std::int32_t _curAUPTimeSlice = 4;
    static inline bool _settingEnablePostProcessing = true;
    static inline bool _pbrEnable = true;
};

}  // namespace client
