#include "engine/ui/Grid.h"

#include "engine/scene/SceneObject.h"

namespace engine {

void Grid::placeChildren(const Entries& entries) {
    const std::size_t cellsPerLine =
        maxChildrenPerLine > 0 ? static_cast<std::size_t>(maxChildrenPerLine) : entries.size();
    for (std::size_t i = 0; i < entries.size(); ++i) {
        Vector2 cell(i % cellsPerLine, i / cellsPerLine);
        if (arrangement == Arrangement::columns) cell = {cell.y, cell.x};
        Transform& entry = entries[i]->transform();
        entry.localPosition({cell.x * cellSize.x, -cell.y * cellSize.y, entry.localPosition().z});
    }
}

}  // namespace engine
