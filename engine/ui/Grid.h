#pragma once

#include "engine/ui/ArrangedChildren.h"

namespace engine {

/// Puts objects into cells of one size, the first at its origin, the others to the right and down. A
/// GridTable has cells that fit their contents.
class Grid final : public ArrangedChildren {
public:
    enum class Arrangement : std::int32_t { lines = 0, columns = 1 };
    Arrangement arrangement = Arrangement::lines;
    /// How many objects a line has, or a column; 0: all.
    std::int32_t limit = 0;
    Vector2 cellSize{200, 200};

protected:
    void place(const Entries& entries) override;
};

}  // namespace engine
