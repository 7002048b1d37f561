#pragma once

#include "client/ui/windows/FullSizeWindow.h"

#include <memory>

namespace client {

/// Covers the parts of the screen outside the area that windows use, and blocks presses there.
class LiuHaiMaskWindow final : public FullSizeWindow {
public:
    LiuHaiMaskWindow();

protected:
    void buildShowItem() override;
    void onScreenResize(const engine::Value& argument) override;

private:
    using Bar = std::shared_ptr<AtlasImage>;

    /// Places two bars at opposite sides of the screen, `secondBar` at (x, y), or hides them if not needed.
    void placeBars(Bar& firstBar, Bar& secondBar, bool areBarsNeeded, std::int32_t w, std::int32_t h,
                   std::int32_t x, std::int32_t y);

    Bar _topMaskBg, _downMaskBg, _leftMaskBg, _rightMaskBg;
};

}  // namespace client
