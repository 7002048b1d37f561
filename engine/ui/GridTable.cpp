#include "engine/ui/GridTable.h"

#include "engine/math/Bounds.h"
#include "engine/ui/Widget.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace engine {
namespace {

/// The area that the widgets of a child cover, in the table's space and relative to the child's position.
Rect extent(const SceneObject& table, const SceneObject& entry) {
    const Vector3 place = entry.transform().localPosition();
    std::optional<Bounds> all;
    for (const Widget& widget : entry.collect<Widget>()) {
        const auto placement = Placement::of(widget.object(), table);
        for (const Vector3& corner : widget.corners()) {
            const Vector3 at = placement->at(corner) - place;
            if (!all) all = Bounds{at, at};
            all->grow(at);
        }
    }
    if (!all) return {};
    const Vector3 size = all->size();
    return {all->min.x, all->min.y, size.x, size.y};
}

}  // namespace

void GridTable::place(const Entries& entries) {
    const std::size_t most = std::max<std::size_t>(entries.size(), 1);
    const std::size_t perLine = columns > 0 ? std::min(static_cast<std::size_t>(columns), most) : most;
    std::vector<Rect> extents;
    std::vector<float> widths(perLine), heights(entries.size() / perLine + 1);
    for (std::size_t i = 0; i < entries.size(); ++i) {
        extents.push_back(extent(object(), *entries[i]));
        float& width = widths[i % perLine];
        float& height = heights[i / perLine];
        width = std::max(width, extents[i].width);
        height = std::max(height, extents[i].height);
    }
    Vector2 next(0, 0);
    for (std::size_t i = 0; i < entries.size(); ++i) {
        const Rect& own = extents[i];
        // The child's widgets start in the upper left corner of its cell.
        const Vector3 moved(next.x + padding.x - own.x, next.y - padding.y - own.y - own.height,
                            entries[i]->transform().localPosition().z);
        entries[i]->transform().localPosition(moved);
        next.x += widths[i % perLine] + 2 * padding.x;
        if ((i + 1) % perLine == 0) next = {0, next.y - heights[i / perLine] - 2 * padding.y};
    }
}

}  // namespace engine
