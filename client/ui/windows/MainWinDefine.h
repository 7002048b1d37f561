#pragma once

#include "client/core/GlobalVar.h"
#include "engine/core/Shared.h"

#include <cstdint>

namespace client {

/// The layers that define the order of the windows, and the size of the screen in units of the UI.
class MainWinDefine : public engine::Permanent {
public:
    static constexpr float SCENE_UI_SCALE = 0.015f;  ///< scale of UI sprites that stand in the 3D scene
    static constexpr std::int32_t DEFAULT_SHADOW_SIZE = 80;

    static constexpr std::int32_t BASE_LAYER = 500;
    static constexpr std::int32_t NEW_TIPS_LAYER = 1500;
    static constexpr std::int32_t MAIN_WINDOW_LAYER = 2500;
    static constexpr std::int32_t MAIN_MENU_LAYER = 3500;
    static constexpr std::int32_t NORMAL_WINDOW_LAYER = 4500;
    /// Windows on this layer and on all lower ones share one stack. Each higher layer has a stack of its own.
    static constexpr std::int32_t TIPS_WINDOW_LAYER = 5500;
    static constexpr std::int32_t GUIDE_WINDOW_LAYER = 6500;
    static constexpr std::int32_t MAX_TOP_WINDOW_LAYER = 7500;
    static constexpr std::int32_t LIUHAI_MASK_WINDOW_LAYER = 8500;

    /// The screen size for which the windows are designed.
    static inline std::int32_t DEFAULT_WIDTH = 1280;
    static inline std::int32_t DEFAULT_HEIGHT = 720;

    // When the screen changes, WindowMananger updates the following values and then raises "SCREEN_RESIZE".
    static inline std::int32_t V_width = 1280;
    static inline std::int32_t V_height = 720;
    static inline std::int32_t DEFAULT_H_WIDTH = 640;  ///< half of V_width
    static inline std::int32_t DEFAULT_H_HEIGHT = 360;
    /// Half of the width that no notch covers. Texts and buttons should stay this close to the middle.
    static std::int32_t safeHalfWidth() { return DEFAULT_H_WIDTH - GlobalVar::screenOffset; }
    static inline std::int32_t bgWidth = 1920;  ///< width of a background that fills the screen
    static inline std::int32_t bgHeight = 1080;
};

}  // namespace client
