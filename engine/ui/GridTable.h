#pragma once

#include "engine/ui/ArrangedChildren.h"

namespace engine {

/// Arranges the children of its object in lines and columns, which are as high and wide as their largest
/// child. Grid has cells of equal size.
class GridTable final : public ArrangedChildren {
public:
    int columns = 0;  ///< 0: all children are in one line
    /// Free space on each side of every cell.
    Vector2 padding;

protected:
    void placeChildren(const Children& children) override;
};

}  // namespace engine
