#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>

namespace client {

/// How finely the game is drawn: what the start sets, the player chooses, and a scene asks for. Main thread
/// only.
class DeviceQuality : public engine::Permanent {
public:
    /// For the start.
    static void AppQuality();
    static void changeSettingCallback();
    static void setQualityLevel(std::int32_t level);

    /// 0 and 1 none, 2 smooth edges; others change nothing. Without a main camera it isn't even remembered.
    static void setAntiAliasing(std::int32_t level);
    /// The latest one again.
    static void revertSettingAntiAliasing() { setAntiAliasing(_settingAntiAtliasingLv); }

    /// The player's part of the scale; whoever loads a scene multiplies it in.
    static inline float playerRenderScale = 1;
    /// With isRender it is multiplied by what the scene that is shown asks for.
    static void setRenderScale(float scale, bool isRender);

    /// For large textures, in each frame.
    static void SetAsyncUploadTimeSlice(std::int32_t milliseconds);
    static void resetDefaultAsyncUploadTimeSlice() { SetAsyncUploadTimeSlice(4); }
    static void SetStreamingMipMapBias(float bias);

    static void setLightShadow(bool on);
    static bool pbrEnable() { return _pbrEnable; }
    static void SetPBREnable(bool on);

    // Each scene's volume obeys this one when it loads.
    static void settingEnablePostProcessing(bool on) { _settingEnablePostProcessing = on; }
    static bool IsEnablePostProcessing() { return _settingEnablePostProcessing; }
    // Of the scene that is shown.
    static void SetDepthOfFieldEnable(bool on);
    /// Its mirroring floor.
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
