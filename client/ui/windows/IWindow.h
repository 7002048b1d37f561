#pragma once

#include "engine/core/Value.h"

#include <cstdint>
#include <string>

namespace client {

/// What the window manager needs from a window. `Window` is the base of the core's own windows, `LuaWindow`
/// stands for those of the scripts.
class IWindow {
public:
    virtual ~IWindow() = default;

    virtual std::string winName() const = 0;
    /// Called each time that the window is opened, with the data for it. But scripts get the data for the
    /// first opening by c_addWinData().
    virtual void setShowData(const engine::Value& data) = 0;
    /// Its controls go back to their pools, the rest is destroyed.
    virtual void dispose() = 0;

    // Its place among the others.

    virtual std::int32_t layer() const = 0;  ///< see MainWinDefine
    virtual bool is3DWin() const = 0;        ///< below the 3D UI root
    virtual std::int32_t windowDepth() const = 0;
    /// `zIndex` is its position among the shown windows.
    virtual void updateWindowDepth(std::int32_t depth, std::int32_t zIndex) = 0;

    // Which windows are hidden.

    virtual bool visible() const = 0;
    virtual void visible(bool value) = 0;
    virtual bool hideOther() const = 0;  ///< those below it, while it is at the top
    virtual bool neverHide() const = 0;  ///< nobody above it hides it
    virtual bool isFullSizeWin() const = 0;
    virtual bool isMainMenuWin() const = 0;
    /// Whether windows below stay visible for their delayVisible() seconds before this one hides them.
    virtual bool delayOtherVisible() const = 0;
    virtual float delayVisible() const = 0;
    /// Called just before the delayVisible() seconds of this window begin.
    virtual void delayVisiblePreCallback() {}

    // The dark mask behind it, which takes the presses beside it.

    virtual bool isModel() const = 0;
    virtual bool showBlackMask() const = 0;
    virtual bool setHasBlackMask() const = 0;  ///< windows below it need no mask of their own
    virtual void setBlackMaskFun(bool show) = 0;
};

}  // namespace client
