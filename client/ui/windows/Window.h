#pragma once

#include "client/ui/controls/UIBaseSkin.h"
#include "client/ui/windows/IWindow.h"
#include "client/ui/windows/MainWinDefine.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>
#include <memory>
#include <string>

namespace engine {
class Panel;
class UiRect;
}  // namespace engine

namespace client {

class AtlasImage;

/// Base class of the windows that are written in C++. A subclass sets its appearance and its layer in the
/// constructor, adds its controls in buildShowItem() after calling the base class, and shows its data in
/// doShowData(). WindowMananger creates the window as a child of "uiContainer". buildShowItem() is called in
/// the window's first frame.
///
///     class NoticeWindow : public Window {
///     public:
///         NoticeWindow() { _showBlackMask = true; }
///
///     protected:
///         void buildShowItem() override {
///             Window::buildShowItem();
///             text = UICreate::createLabel(content, "", 0, 0, 400, 30, 24);
///         }
///         void doShowData(const engine::Value& data) override { text->text(data.text()); }
///
///     private:
///         std::shared_ptr<TextField> text;
///     };
class Window : public engine::Component, public IWindow {
public:
    std::string winName() const override { return object().name(); }
    void setShowData(const engine::Value& data) override;
    void dispose() override;

    std::int32_t layer() const override { return _layer; }
    bool is3DWin() const override { return _is3DWin; }
    std::int32_t windowDepth() const override { return _depth; }
    void updateWindowDepth(std::int32_t depth, std::int32_t zIndex) override;

    bool visible() const override { return _visible; }
    void visible(bool value) override;
    bool hideOther() const override { return _hideOther; }
    bool neverHide() const override { return _neverHide; }
    bool isFullSizeWin() const override { return _isFullSizeWin; }
    bool isMainMenuWin() const override { return false; }
    bool delayOtherVisible() const override { return false; }
    float delayVisible() const override { return _delayVisible; }

    bool isModel() const override { return _isModel; }
    bool showBlackMask() const override { return _showBlackMask; }
    bool setHasBlackMask() const override { return true; }
    void setBlackMaskFun(bool isShown) override;

    /// Asks WindowMananger to close this window.
    void hide();

protected:
    using SceneObject = engine::Handle<engine::SceneObject>;

    virtual void buildShowItem();
    virtual void doShowData(const engine::Value& /*data*/) {}

    // The argument of these functions is the object that was pressed.
    virtual void onClose(const SceneObject& /*button*/) { hide(); }
    virtual void OnWindowPress(const SceneObject& mask);

    /// Creates the controls that `skin` describes, and keeps them in `skinItems` by their names.
    void buildFromSkin(const UIBaseSkin& skin);

    /// Creates the title, which is a sprite, or changes its picture and position.
    void initTitle(const std::string& atlas, const std::string& sprite, std::int32_t x, std::int32_t y);

    // Settings. A subclass changes them in its constructor.
    bool _showClose = true;
    bool _showBg = true;
    std::string bgSprite = "ui_common_sjk";
    std::int32_t winWidth = 1280;
    std::int32_t winHeight = 720;
    bool _isModel = true;
    bool _showBlackMask = false;
    float maskBgAlpha = 0.7f;
    bool _isClickClose = false;  ///< a press on the mask closes the window
    std::int32_t _layer = MainWinDefine::NORMAL_WINDOW_LAYER;
    bool _isAutomatic = false;  ///< the QueueMode of `contentPanel`: automatic if true, otherwise startAt
    bool _neverHide = false;
    bool _hideOther = true;
    bool _isFullSizeWin = false;
    float _delayVisible = 0;
    bool _is3DWin = false;

    // Created by buildShowItem(). The settings above decide whether the three images exist. But `maskBg` is
    // always null in a window that was built before the update of the content ended.
    SceneObject content;
    engine::Handle<engine::Panel> contentPanel;
    std::shared_ptr<AtlasImage> btnClose;
    std::shared_ptr<AtlasImage> winBg;
    std::shared_ptr<AtlasImage> maskBg;
    UIBaseSkin::ControlsByName skinItems;

private:
    void onStarted() final;
    void updatePanelDepths();

    engine::Value _data;
    bool isStart = false;
    bool hasBlackMask = false;  ///< set by the window manager, perhaps before `maskBg` exists
    bool _visible = true;
    std::int32_t _depth = 0;
    std::int32_t _zIndex = 0;
    std::shared_ptr<AtlasImage> titleSp;
};

/// The nesting level of `panel` below the panel `ancestor`: 1 if it lies directly below `ancestor`.
std::int32_t nestingLevel(const engine::Panel& panel, const engine::UiRect& ancestor);

/// Hides the tutorial as long as this object exists, so that it doesn't cover something important.
class TutorialHider {
public:
    TutorialHider();
    ~TutorialHider();
    TutorialHider(const TutorialHider&) = delete;
    TutorialHider& operator=(const TutorialHider&) = delete;

private:
    static inline int hiderCount = 0;  ///< number of existing objects; several windows may have one
};

}  // namespace client
