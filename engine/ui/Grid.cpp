#include "engine/ui/Grid.h"

#include "engine/scene/SceneObject.h"

namespace engine {

void Grid::placeChildren(const Children& children) {
    const std::size_t cellsPerLine =
        maxChildrenPerLine > 0 ? static_cast<std::size_t>(maxChildrenPerLine) : children.size();
    for (std::size_t i = 0; i < children.size(); ++i) {
        Vector2 cell(i % cellsPerLine, i / cellsPerLine);
        if (arrangement == Arrangement::columns) cell = {cell.y, cell.x};
        Transform& childTransform = children[i]->transform();
        childTransform.localPosition(
            {cell.x * cellSize.x, -cell.y * cellSize.y, childTransform.localPosition().z});
    }
}

}  // namespace engine
