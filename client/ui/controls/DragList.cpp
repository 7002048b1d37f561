#include "client/ui/controls/DragList.h"

#include <algorithm>
#include <cmath>

namespace client {

/// The position of an entry's cell in the container. Each line of cells lies below the previous one, or to
/// its right if the list moves sideways.
engine::Vector2 DragList::cellPosition(std::int32_t entryIndex) const {
    const auto line = static_cast<float>(entryIndex / _perLine);
    const auto indexInLine = static_cast<float>(entryIndex % _perLine);
    return scrollsVertically() ? engine::Vector2(indexInLine * cellStep.x, -line * cellStep.y)
                               : engine::Vector2(line * cellStep.x, -indexInLine * cellStep.y);
}

float DragList::contentLength() const {
    const std::size_t lines =
        (data.size() + static_cast<std::size_t>(_perLine) - 1) / static_cast<std::size_t>(_perLine);
    return lines == 0
               ? 0
               : static_cast<float>(lines) * alongDragAxis(cellStep) - alongDragAxis(cellStep - cellSize);
}

/// Whether the cell of this entry is in the visible area, or touches its edge.
bool DragList::isInView(std::int32_t entryIndex) const {
    const engine::Vector2 position =
        cellPosition(entryIndex) + engine::Vector2(container()->transform().localPosition());
    const engine::Vector2 distanceToMiddle = glm::abs(position - engine::Vector2(_rect));
    return distanceToMiddle.x <= (_rect.z + cellSize.x) / 2 &&
           distanceToMiddle.y <= (_rect.w + cellSize.y) / 2;
}

void DragList::setArrayData(engine::ValueList list) {
    clearList();
    data = std::move(list);
    resetSize();
    updateViewItem();
    checkPosFix();
}

void DragList::clearList() {
    for (const auto& [entryIndex, cell] : std::exchange(cells, {})) recycleCell(cell);
    data.clear();
}

void DragList::recycleCell(const std::shared_ptr<DragListCell>& cell) {
    cell->setEnable(false);
    hideList.push_back(cell);
}

void DragList::setCurContainerPos(float position) {
    DragContainer::setCurContainerPos(position);
    updateViewItem();
}

void DragList::updateViewItem() {
    if (!container() || !makeCell) return;
    std::erase_if(cells, [this](const auto& indexAndCell) {
        if (isInView(indexAndCell.first)) return false;
        recycleCell(indexAndCell.second);
        return true;
    });
    // Check only lines that can be visible, so that a long list takes no more time than a short one.
    const float viewMiddle =
        alongDragAxis(engine::Vector2(_rect)) - alongDragAxis(container()->transform().localPosition());
    const float maxVisibleDistance = (alongDragAxis({_rect.z, _rect.w}) + alongDragAxis(cellSize)) / 2;
    const float distanceToViewMiddle = scrollsVertically() ? -viewMiddle : viewMiddle;
    const auto firstEntryOfLine = [this](float line) {
        const float clampedIndex =
            std::clamp(line * static_cast<float>(_perLine), 0.0f, static_cast<float>(data.size()));
        return static_cast<std::int32_t>(clampedIndex);
    };
    const std::int32_t firstEntryIndex =
        firstEntryOfLine(std::ceil((distanceToViewMiddle - maxVisibleDistance) / alongDragAxis(cellStep)));
    const std::int32_t endEntryIndex = firstEntryOfLine(
        std::floor((distanceToViewMiddle + maxVisibleDistance) / alongDragAxis(cellStep)) + 1);
    // setData() of a cell may replace the list's data or dispose the list, so each iteration checks both.
    for (std::int32_t entryIndex = firstEntryIndex; entryIndex < endEntryIndex && container(); ++entryIndex) {
        if (static_cast<std::size_t>(entryIndex) >= data.size() || cells.contains(entryIndex) ||
            !isInView(entryIndex))
            continue;
        const auto cell = cells[entryIndex] = createCellItem();
        const engine::Vector2 position = cellPosition(entryIndex);
        cell->setLocation(position.x, position.y);
        cell->setData(engine::Value(data[static_cast<std::size_t>(entryIndex)]));
    }
}

std::shared_ptr<DragListCell> DragList::createCellItem() {
    if (hideList.empty()) return makeCell(container());
    const auto cell = hideList.front();
    hideList.erase(hideList.begin());
    cell->setEnable(true);
    return cell;
}

void DragList::checkClick() {
    const engine::Vector2 pointerPosition =
        localPointerPosition() - engine::Vector2(container()->transform().localPosition());
    for (const auto& [entryIndex, cell] : cells) {
        const engine::Vector2 distance = glm::abs(pointerPosition - cellPosition(entryIndex));
        if (distance.x >= cellSize.x / 2 || distance.y >= cellSize.y / 2) continue;
        const auto pressedCell = cell;  // a copy, because onCellClick() may empty `cells`
        return pressedCell->onCellClick();
    }
}

void DragList::updateListSelected() {
    for (const auto& [entryIndex, cell] : std::map(cells)) cell->updateSelected();
}

void DragList::dispose() {
    clearList();
    for (const auto& cell : std::exchange(hideList, {})) cell->dispose();
    DragContainer::dispose();
}

}  // namespace client
