#include "client/ui/windows/LiuHaiMaskWindow.h"

#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/WindowMananger.h"

namespace client {

LiuHaiMaskWindow::LiuHaiMaskWindow() {
    _showClose = false;
    _hideOther = false;
    _layer = MainWinDefine::LIUHAI_MASK_WINDOW_LAYER;
}

void LiuHaiMaskWindow::buildShowItem() {
    FullSizeWindow::buildShowItem();
    onScreenResize({});
}

void LiuHaiMaskWindow::onScreenResize(const engine::Value& /*argument*/) {
    const WindowMananger& windows = WindowMananger::getInstance();
    const std::int32_t w = windows.curScreenWidth;
    const std::int32_t h = windows.curScreenHeight;
    const std::int32_t extraWidth = w - MainWinDefine::V_width;
    const std::int32_t extraHeight = h - MainWinDefine::V_height;
    placeBars(_leftMaskBg, _rightMaskBg, extraWidth > 0, extraWidth / 2, h, w / 2 - extraWidth / 4, 0);
    placeBars(_topMaskBg, _downMaskBg, extraHeight > 0, w, extraHeight / 2, 0, h / 2 - extraHeight / 4);
}

void LiuHaiMaskWindow::placeBars(Bar& firstBar, Bar& secondBar, bool areBarsNeeded, std::int32_t w,
                                 std::int32_t h, std::int32_t x, std::int32_t y) {
    for (Bar* bar : {&firstBar, &secondBar}) {
        if (!*bar) {
            if (!areBarsNeeded) continue;
            *bar = UICreate::createUIAtlasImage(content, "commonAtlas2", "ui_common_huibiaoti", 0, 0, 0, 0);
            (*bar)->pivot(engine::Pivot::centre);
            (*bar)->setDepth(-2);
            (*bar)->clickScale = false;
            (*bar)->checkListener();  // so that a press reaches nothing behind it
        }
        (*bar)->setEnable(areBarsNeeded);
        if (!areBarsNeeded) continue;
        (*bar)->SetDimensions(w, h);
        const auto side = static_cast<float>(bar == &firstBar ? -1 : 1);
        (*bar)->setLocation(side * static_cast<float>(x), side * static_cast<float>(y));
    }
}

}  // namespace client
