#include "engine/ui/GridTable.h"

#include "engine/math/Bounds.h"
#include "engine/ui/Widget.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace engine {
namespace {

/// The area that the widgets of a child cover, in the table's space and relative to the child's position.
Rect widgetExtent(const SceneObject& table, const SceneObject& child) {
    const Vector3 childPosition = child.transform().localPosition();
    std::optional<Bounds> bounds;
    for (const Widget& widget : child.collect<Widget>()) {
        const auto placement = Placement::of(widget.object(), table);
        for (const Vector3& corner : widget.corners()) {
            const Vector3 relativeCorner = placement->pointToAncestor(corner) - childPosition;
            if (!bounds) bounds = Bounds{relativeCorner, relativeCorner};
            bounds->grow(relativeCorner);
        }
    }
    if (!bounds) return {};
    const Vector3 size = bounds->size();
    return {bounds->min.x, bounds->min.y, size.x, size.y};
}

}  // namespace

void GridTable::placeChildren(const Children& children) {
    const std::size_t maxCellsPerLine = std::max<std::size_t>(children.size(), 1);
    const std::size_t cellsPerLine =
        columns > 0 ? std::min(static_cast<std::size_t>(columns), maxCellsPerLine) : maxCellsPerLine;
    std::vector<Rect> extents;
    std::vector<float> widths(cellsPerLine), heights(children.size() / cellsPerLine + 1);
    for (std::size_t i = 0; i < children.size(); ++i) {
        extents.push_back(widgetExtent(object(), *children[i]));
        float& width = widths[i % cellsPerLine];
        float& height = heights[i / cellsPerLine];
        width = std::max(width, extents[i].width);
        height = std::max(height, extents[i].height);
    }
    Vector2 nextCellPosition(0, 0);
    for (std::size_t i = 0; i < children.size(); ++i) {
        const Rect& childExtent = extents[i];
        // The child's widgets start in the upper left corner of its cell.
        const Vector3 childPosition(nextCellPosition.x + padding.x - childExtent.x,
                                    nextCellPosition.y - padding.y - childExtent.y - childExtent.height,
                                    children[i]->transform().localPosition().z);
        children[i]->transform().localPosition(childPosition);
        nextCellPosition.x += widths[i % cellsPerLine] + 2 * padding.x;
        if ((i + 1) % cellsPerLine == 0)
            nextCellPosition = {0, nextCellPosition.y - heights[i / cellsPerLine] - 2 * padding.y};
    }
}

}  // namespace engine
