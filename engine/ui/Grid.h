#pragma once

#include "engine/ui/ArrangedChildren.h"

namespace engine {

/// Arranges the children of its object in cells of equal size. The first cell is at the object's origin, the
/// others follow to the right and downward. GridTable has cells that fit their contents.
class Grid final : public ArrangedChildren {
public:
    enum class Arrangement : std::int32_t { lines = 0, columns = 1 };
    Arrangement arrangement = Arrangement::lines;
    /// How many children a line has, or a column with Arrangement::columns. 0 puts all children into one line
    /// or column.
    std::int32_t maxChildrenPerLine = 0;
    Vector2 cellSize{200, 200};

protected:
    void placeChildren(const Children& children) override;
};

}  // namespace engine
