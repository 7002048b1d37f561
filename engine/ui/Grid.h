#pragma once

#include "engine/ui/ArrangedChildren.h"

namespace engine {

/// Puts objects into cells of one size, the first at its origin, the others to the right and down. Where the
/// cells shall fit what is in them, take a GridTable.
class Grid final : public ArrangedChildren {
public:
    enum class Arrangement : std::int32_t { lines = 0, columns = 1 };
    Arrangement arrangement = Arrangement::lines;
    /// In each line, or in each column; 0: all.
    std::int32_t limit = 0;
    Vector2 cellSize{200, 200};

protected:
    void place(const Entries& entries) override;
};

}  // namespace engine
