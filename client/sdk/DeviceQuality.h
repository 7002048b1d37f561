#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>

namespace client {

/// The quality of the graphics. It depends on defaults at the start, on the player's settings, and on the
/// scene. Main thread only.
class DeviceQuality : public engine::Permanent {
public:
    /// Sets the quality that the game starts with.
    static void AppQuality();
    static void changeSettingCallback();
    static void setQualityLevel(std::int32_t level);

    /// Levels 0 and 1 switch anti-aliasing off, and 2 switches it on. Other levels change nothing. Does
    /// nothing without a main camera.
    static void setAntiAliasing(std::int32_t level);
    /// Sets the latest level again, after a fight scene has switched anti-aliasing off.
    static void revertSettingAntiAliasing() { setAntiAliasing(_settingAntiAtliasingLv); }

    /// The render scale that the player has chosen. Scene3DCreater multiplies it by the scale of the scene.
    static inline float playerRenderScale = 1;
    /// If `usesScenePrecision` is true, the scale is multiplied by the render_precision of the scene that is
    /// shown.
    static void setRenderScale(float scale, bool usesScenePrecision);

    /// Limits the time that the upload of large textures takes in each frame.
    static void SetAsyncUploadTimeSlice(std::int32_t milliseconds);
    static void resetDefaultAsyncUploadTimeSlice() { SetAsyncUploadTimeSlice(4); }
    static void SetStreamingMipMapBias(float bias);

    static void setLightShadow(bool on);
    static bool pbrEnable() { return _pbrEnable; }
    static void SetPBREnable(bool on);

    // Switches post-processing on or off, but only for scenes that are loaded later.
    static void settingEnablePostProcessing(bool on) { _settingEnablePostProcessing = on; }
    static bool IsEnablePostProcessing() { return _settingEnablePostProcessing; }
    // The next two functions only affect the scene that is shown.
    static void SetDepthOfFieldEnable(bool on);
    /// Shows or hides the floor that mirrors the scene.
    static void SetSSPREnable(bool on);

    /// The names of the graphics device and the processor, in lower case.
    static const std::string& gpuName();
    static bool isAdrenoGPU();

private:
    static inline std::int32_t _settingAntiAtliasingLv = 0;
    static inline std::int32_t _curAUPTimeSlice = 4;
    static inline bool _settingEnablePostProcessing = true;
    static inline bool _pbrEnable = true;
};

}  // namespace client
