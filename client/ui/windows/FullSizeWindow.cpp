#include "client/ui/windows/FullSizeWindow.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/UICreate.h"

namespace client {

FullSizeWindow::FullSizeWindow() {
    _showBg = false;
    _isModel = false;
    maskBgAlpha = 1;
    _layer = MainWinDefine::MAIN_WINDOW_LAYER;
}

void FullSizeWindow::buildShowItem() {
    Window::buildShowItem();
    imgBg = UICreate::createImage(content, "", 0, 0, 0, 0);
    imgBg->setDepth(-1);
    imgBg->resetBgSize(true);
    if (!_bgPath.empty()) imgBg->setUrl(_bgPath, 99, isRealImage);
    MsgUtil::addEventListener(EventNames::SCREEN_RESIZE, {this, &FullSizeWindow::onScreenResize});
}

void FullSizeWindow::onScreenResize(const engine::Value& /*argument*/) {
    imgBg->resetBgSize(true);
}

void FullSizeWindow::dispose() {
    // Destroys the background. Otherwise the base class would return it to the pool of images.
    if (imgBg) imgBg->dispose();
    Window::dispose();
}

}  // namespace client
