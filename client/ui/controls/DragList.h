#pragma once

#include "client/ui/controls/DragContainer.h"
#include "client/ui/controls/DragListCell.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

namespace client {

/// A scrolling list of any length. Only the visible entries have a cell.
///
///     list->setListCell<ServerCell>(44, 817, 1, 0, 22);
///     list->setArrayData(servers);
class DragList final : public DragContainer {
public:
    using DragContainer::DragContainer;

    /// Sets the class and the size of all cells. Each row has `perLine` cells, or each column if the player
    /// drags the list left and right.
    template <std::derived_from<DragListCell> Cell>
    void setListCell(std::int32_t cellHeight, std::int32_t cellWidth, std::int32_t perLine, float spacingX,
                     float spacingY) {
        makeCell = [](const SceneObject& parent) -> std::shared_ptr<DragListCell> {
            return engine::make<Cell>(parent);
        };
        cellSize = {cellWidth, cellHeight};
        _perLine = perLine;
        cellStep = cellSize + engine::Vector2(spacingX, spacingY);
    }

    /// Replaces the entries of the list. The middle of the first cell lies at the origin of the container.
    void setArrayData(engine::ValueList list);
    void clearList();
    /// Calls updateSelected() for all visible cells. Must be called when another entry has been selected.
    void updateListSelected();

    void dispose() override;

private:
    float contentLength() const override;
    void checkClick() override;
    void setCurContainerPos(float position) override;

    engine::Vector2 cellPosition(std::int32_t entryIndex) const;
    bool isInView(std::int32_t entryIndex) const;
    void updateViewItem();
    std::shared_ptr<DragListCell> createCellItem();
    void recycleCell(const std::shared_ptr<DragListCell>& cell);

    std::shared_ptr<DragListCell> (*makeCell)(const SceneObject& parent) = nullptr;
    engine::Vector2 cellSize;
    engine::Vector2 cellStep;  ///< distance from one cell to the next
    std::int32_t _perLine = 1;
    engine::ValueList data;
    std::map<std::int32_t, std::shared_ptr<DragListCell>> cells;  ///< the visible cells, by entry index
    std::vector<std::shared_ptr<DragListCell>> hideList;          ///< hidden cells for reuse
};

}  // namespace client
