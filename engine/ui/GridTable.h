#pragma once

#include "engine/ui/ArrangedChildren.h"

namespace engine {

/// Puts objects side by side, line after line downward, each column as wide and each line as high as its
/// largest widgets.
class GridTable final : public ArrangedChildren {
public:
    int columns = 0;  ///< 0: all in one line
    /// On each side of each cell.
    Vector2 padding;

protected:
    void place(const Entries& entries) override;
};

}  // namespace engine
