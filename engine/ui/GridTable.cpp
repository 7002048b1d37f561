#include "engine/ui/GridTable.h"

#include "engine/math/Bounds.h"
#include "engine/ui/Widget.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace engine {
namespace {

/// The area that the widgets of a child cover, in the table's space and relative to the child's position.
Rect widgetExtent(const SceneObject& table, const SceneObject& entry) {
    const Vector3 entryPosition = entry.transform().localPosition();
    std::optional<Bounds> bounds;
    for (const Widget& widget : entry.collect<Widget>()) {
        const auto placement = Placement::of(widget.object(), table);
        for (const Vector3& corner : widget.corners()) {
            const Vector3 relativeCorner = placement->pointToAncestor(corner) - entryPosition;
            if (!bounds) bounds = Bounds{relativeCorner, relativeCorner};
            bounds->grow(relativeCorner);
        }
    }
    if (!bounds) return {};
    const Vector3 size = bounds->size();
    return {bounds->min.x, bounds->min.y, size.x, size.y};
}

}  // namespace

void GridTable::placeChildren(const Entries& entries) {
    const std::size_t maxPerLine = std::max<std::size_t>(entries.size(), 1);
    const std::size_t perLine =
        columns > 0 ? std::min(static_cast<std::size_t>(columns), maxPerLine) : maxPerLine;
    std::vector<Rect> extents;
    std::vector<float> widths(perLine), heights(entries.size() / perLine + 1);
    for (std::size_t i = 0; i < entries.size(); ++i) {
        extents.push_back(widgetExtent(object(), *entries[i]));
        float& width = widths[i % perLine];
        float& height = heights[i / perLine];
        width = std::max(width, extents[i].width);
        height = std::max(height, extents[i].height);
    }
    Vector2 nextCellPosition(0, 0);
    for (std::size_t i = 0; i < entries.size(); ++i) {
        const Rect& childExtent = extents[i];
        // The child's widgets start in the upper left corner of its cell.
        const Vector3 childPosition(nextCellPosition.x + padding.x - childExtent.x,
                                    nextCellPosition.y - padding.y - childExtent.y - childExtent.height,
                                    entries[i]->transform().localPosition().z);
        entries[i]->transform().localPosition(childPosition);
        nextCellPosition.x += widths[i % perLine] + 2 * padding.x;
        if ((i + 1) % perLine == 0)
            nextCellPosition = {0, nextCellPosition.y - heights[i / perLine] - 2 * padding.y};
    }
}

}  // namespace engine
