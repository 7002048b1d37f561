#pragma once

#include "engine/core/Value.h"

#include <cstdint>
#include <string>

namespace client {

/// The interface through which WindowMananger handles all windows. `Window` is the base class of the windows
/// that are written in C++, and a `LuaWindow` represents a window of the scripts.
class IWindow {
public:
    virtual ~IWindow() = default;

    virtual std::string winName() const = 0;
    /// Called with the window's data each time that the window is opened. If a window of the scripts has just
    /// been built, `data` is empty, because the script function c_addWinData() has already received the data.
    virtual void setShowData(const engine::Value& data) = 0;
    /// Destroys the window. Its controls are returned to their pools.
    virtual void dispose() = 0;

    // The order of the windows.

    virtual std::int32_t layer() const = 0;  ///< see MainWinDefine
    virtual bool is3DWin() const = 0;        ///< whether it belongs to the 3D UI, see GlobalVar::uiCam3D()
    virtual std::int32_t windowDepth() const = 0;
    /// `zIndex` is the window's position in the list of shown windows.
    virtual void updateWindowDepth(std::int32_t depth, std::int32_t zIndex) = 0;

    // Which windows are visible.

    virtual bool visible() const = 0;
    virtual void visible(bool value) = 0;
    virtual bool hideOther() const = 0;  ///< while it is at the top, it hides the windows below
    virtual bool neverHide() const = 0;  ///< windows above it don't hide it
    virtual bool isFullSizeWin() const = 0;
    virtual bool isMainMenuWin() const = 0;
    /// If true, each window below stays visible for its own delayVisible() seconds before this one hides it.
    virtual bool delayOtherVisible() const = 0;
    virtual float delayVisible() const = 0;
    /// Called when another window has covered this one and the delayVisible() seconds begin.
    virtual void delayVisiblePreCallback() {}

    // The dark mask behind the window, which blocks presses outside of it.

    virtual bool isModel() const = 0;
    virtual bool showBlackMask() const = 0;
    virtual bool setHasBlackMask() const = 0;  ///< if this window has a mask, those below get none
    virtual void setBlackMaskFun(bool isShown) = 0;
};

}  // namespace client
