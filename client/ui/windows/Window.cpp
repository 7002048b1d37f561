#include "client/ui/windows/Window.h"

#include "client/core/FrameTimerManager.h"
#include "client/resource/FileLists.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/ui/Panel.h"

namespace client {
namespace {

using engine::Panel;

constexpr std::int32_t offsetDepth = 10;  // difference between the depths of nested panels
constexpr std::int32_t maskSize = 4000;   // larger than any screen

}  // namespace

void Window::onStarted() {
    try {
        buildShowItem();
    } catch (...) {
        hide();  // a window that is only half built would still block every press
        throw;
    }
    isStart = true;
    setShowData(_data);
    // Set the depths again later, when controls like DragContainer have added panels of their own.
    callLater(0.05f, &Window::updatePanelDepths);
}

void Window::buildShowItem() {
    content = UICreate::createHolon(object());
    contentPanel = content->add<Panel>();
    updatePanelDepths();

    const auto addSprite = [this](const char* atlas, const std::string& sprite, std::int32_t w,
                                  std::int32_t h, std::int32_t depth) {
        const auto image = UICreate::createUIAtlasImage(content, atlas, sprite, 0, 0, w, h);
        image->setDepth(depth);
        return image;
    };
    if (_showBg) winBg = addSprite("commonAtlas1", bgSprite, winWidth, winHeight, -1);
    if (_showClose) {
        btnClose = addSprite("commomAtlas", "ui_kuang_guanbi", 37, 37, 3);
        btnClose->name("btnClose");
        btnClose->addClickFuntion({this, &Window::onClose});
        btnClose->setLocation(static_cast<float>(winWidth / 2 - 20), static_cast<float>(winHeight / 2 - 20));
    }
    if (_isModel && FileLists::getInstance().isUpdateEnd == 1) {
        maskBg = addSprite("commomAtlas", "ui_black50", maskSize, maskSize, -10);
        maskBg->alpha(maskBgAlpha);
        maskBg->setEnable(hasBlackMask);
        maskBg->clickSound.clear();
        maskBg->addClickFuntion({this, &Window::OnWindowPress});
    }
}

void Window::setShowData(const engine::Value& data) {
    _data = data;
    if (isStart) doShowData(data);
}

void Window::dispose() {
    WindowMananger::returnToPool(transform());
    object().destroy();
}

void Window::hide() {
    closeWindow(winName());
}

void Window::OnWindowPress(const SceneObject& /*mask*/) {
    if (_isClickClose) hide();
}

void Window::visible(bool value) {
    object().shown(value);
    _visible = value;
}

void Window::setBlackMaskFun(bool isShown) {
    hasBlackMask = isShown;
    if (maskBg) maskBg->setEnable(isShown);
}

void Window::buildFromSkin(const UIBaseSkin& skin) {
    skinItems.clear();
    skin.buildSkin(object(), skinItems);
}

void Window::initTitle(const std::string& atlas, const std::string& sprite, std::int32_t x, std::int32_t y) {
    if (!titleSp) titleSp = UICreate::createUIAtlasImage(content, "", "", 0, 0, 0, 0);
    titleSp->setLocation(static_cast<float>(x), static_cast<float>(y));
    titleSp->setDepth(3);
    titleSp->setAltas(atlas, sprite);
}

void Window::updateWindowDepth(std::int32_t depth, std::int32_t zIndex) {
    _depth = depth;
    _zIndex = zIndex;
    updatePanelDepths();
}

void Window::updatePanelDepths() {
    if (!contentPanel) return;
    const bool hasOwnWindowStack = _layer >= MainWinDefine::TIPS_WINDOW_LAYER;
    const std::int32_t z = _is3DWin ? 0 : hasOwnWindowStack ? -_layer : -500 * _zIndex - 200;
    transform().localPosition({0, 0, static_cast<float>(z)});
    contentPanel->setDepthAndQueue(_depth,
                                   _isAutomatic ? Panel::QueueMode::automatic : Panel::QueueMode::startAt);
    for (Panel& panel : object().collect<Panel>())
        if (contentPanel != &panel)
            panel.setDepthAndQueue(_depth + nestingLevel(panel, *contentPanel) * offsetDepth);
}

std::int32_t nestingLevel(const Panel& panel, const engine::UiRect& ancestor) {
    std::int32_t level = 1;
    for (auto parentRect = panel.above(); parentRect && parentRect != &ancestor;) {
        parentRect = parentRect->above();
        if (parentRect && parentRect->isPanel()) ++level;
    }
    return level;
}

TutorialHider::TutorialHider() {
    ++hiderCount;
    WindowMananger::getInstance().setWindowVisible(WindowDefine::tutorialWindow, false);
}

TutorialHider::~TutorialHider() {
    // Show the tutorial only if its neverHide() is true. Otherwise, WindowMananger shows it again if no other
    // window covers it.
    const ShownWindow tutorial = WindowMananger::getInstance().getShowWindow(WindowDefine::tutorialWindow);
    if (--hiderCount == 0 && tutorial && tutorial->neverHide() && !tutorial->visible())
        tutorial->visible(true);
}

}  // namespace client
