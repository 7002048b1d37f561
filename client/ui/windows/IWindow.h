#pragma once

#include "engine/core/Value.h"

#include <cstdint>
#include <string>

namespace client {

/// What the window manager knows of a window, whoever wrote it: `Window` is the base of the core's own,
/// `LuaWindow` answers for those of the scripts.
class IWindow {
public:
    virtual ~IWindow() = default;

    virtual std::string winName() const = 0;
    /// What it was opened with, each time that it is.
    virtual void setShowData(const engine::Value& data) = 0;
    /// Its controls go back to their pools, the rest is destroyed.
    virtual void dispose() = 0;

    // Its place among the others.

    virtual std::int32_t layer() const = 0;  ///< see MainWinDefine
    virtual bool is3DWin() const = 0;        ///< below the 3D UI root
    virtual std::int32_t windowDepth() const = 0;
    /// `zIndex` is its position among the shown windows.
    virtual void updateWindowDepth(std::int32_t depth, std::int32_t zIndex) = 0;

    // Who hides whom.

    virtual bool visible() const = 0;
    virtual void visible(bool value) = 0;
    virtual bool hideOther() const = 0;  ///< those below it, while it is at the top
    virtual bool neverHide() const = 0;  ///< nobody above it hides it
    virtual bool isFullSizeWin() const = 0;
    virtual bool isMainMenuWin() const = 0;
    /// Those below with a delayVisible may show for so many seconds longer.
    virtual bool delayOtherVisible() const = 0;
    virtual float delayVisible() const = 0;
    /// Just before such a wait.
    virtual void delayVisiblePreCallback() {}

    // The dark mask behind it, which takes the presses beside it.

    virtual bool isModel() const = 0;
    virtual bool showBlackMask() const = 0;
    virtual bool setHasBlackMask() const = 0;  ///< none below it needs another one
    virtual void setBlackMaskFun(bool show) = 0;
};

}  // namespace client
