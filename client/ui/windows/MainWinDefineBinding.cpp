#include "client/ui/windows/MainWinDefine.h"
#include "engine/script/BoundClass.h"

namespace client {

void bindMainWinDefine(const engine::script::Module& module) {
    module.bindClass<MainWinDefine>("MainWinDefine")
        .constant("SCENE_UI_SCALE", MainWinDefine::SCENE_UI_SCALE)
        .constant("DEFAULT_SHADOW_SIZE", MainWinDefine::DEFAULT_SHADOW_SIZE)
        .constant("BASE_LAYER", MainWinDefine::BASE_LAYER)
        .constant("NEW_TIPS_LAYER", MainWinDefine::NEW_TIPS_LAYER)
        .constant("MAIN_WINDOW_LAYER", MainWinDefine::MAIN_WINDOW_LAYER)
        .constant("MAIN_MENU_LAYER", MainWinDefine::MAIN_MENU_LAYER)
        .constant("NORMAL_WINDOW_LAYER", MainWinDefine::NORMAL_WINDOW_LAYER)
        .constant("TIPS_WINDOW_LAYER", MainWinDefine::TIPS_WINDOW_LAYER)
        .constant("GUIDE_WINDOW_LAYER", MainWinDefine::GUIDE_WINDOW_LAYER)
        .constant("MAX_TOP_WINDOW_LAYER", MainWinDefine::MAX_TOP_WINDOW_LAYER)
        .constant("LIUHAI_MASK_WINDOW_LAYER", MainWinDefine::LIUHAI_MASK_WINDOW_LAYER)
        .variable<&MainWinDefine::DEFAULT_WIDTH>("DEFAULT_WIDTH")
        .variable<&MainWinDefine::DEFAULT_HEIGHT>("DEFAULT_HEIGHT")
        .variable<&MainWinDefine::V_width>("V_width")
        .variable<&MainWinDefine::V_height>("V_height")
        .variable<&MainWinDefine::DEFAULT_H_WIDTH>("DEFAULT_H_WIDTH")
        .variable<&MainWinDefine::DEFAULT_H_HEIGHT>("DEFAULT_H_HEIGHT")
        .variable<&MainWinDefine::bgWidth>("bgWidth")
        .variable<&MainWinDefine::bgHeight>("bgHeight");
}

}  // namespace client
