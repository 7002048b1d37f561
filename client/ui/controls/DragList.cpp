#include "client/ui/controls/DragList.h"

#include <algorithm>
#include <cmath>

namespace client {

/// The position of an entry's cell in the container. Each line of cells lies below the previous one, or to
/// its right if the list moves sideways.
engine::Vector2 DragList::cellPosition(std::int32_t entry) const {
    const auto line = static_cast<float>(entry / _perLine);
    const auto indexInLine = static_cast<float>(entry % _perLine);
    return scrollsVertically() ? engine::Vector2(indexInLine * step.x, -line * step.y)
                               : engine::Vector2(line * step.x, -indexInLine * step.y);
}

float DragList::length() const {
    const std::size_t lines =
        (data.size() + static_cast<std::size_t>(_perLine) - 1) / static_cast<std::size_t>(_perLine);
    return lines == 0 ? 0 : static_cast<float>(lines) * along(step) - along(step - cellSize);
}

/// Whether the cell of this entry is in the visible area, or touches its edge.
bool DragList::isInView(std::int32_t entry) const {
    const engine::Vector2 place =
        cellPosition(entry) + engine::Vector2(container()->transform().localPosition());
    const engine::Vector2 way = glm::abs(place - engine::Vector2(_rect));
    return way.x <= (_rect.z + cellSize.x) / 2 && way.y <= (_rect.w + cellSize.y) / 2;
}

void DragList::setArrayData(engine::ValueList list) {
    clearList();
    data = std::move(list);
    resetSize();
    updateViewItem();
    checkPosFix();
}

void DragList::clearList() {
    for (const auto& [entry, cell] : std::exchange(cells, {})) release(cell);
    data.clear();
}

void DragList::release(const std::shared_ptr<DragListCell>& cell) {
    cell->setEnable(false);
    hideList.push_back(cell);
}

void DragList::setCurContainerPos(float val) {
    DragContainer::setCurContainerPos(val);
    updateViewItem();
}

void DragList::updateViewItem() {
    if (!container() || !make) return;
    std::erase_if(cells, [this](const auto& shown) {
        if (isInView(shown.first)) return false;
        release(shown.second);
        return true;
    });
    // Check only lines that can be visible, so that a long list takes no more time than a short one.
    const float middle = along(engine::Vector2(_rect)) - along(container()->transform().localPosition());
    const float reach = (along({_rect.z, _rect.w}) + along(cellSize)) / 2;
    const float way = scrollsVertically() ? -middle : middle;
    const auto firstEntryOfLine = [this](float line) {
        const float entries =
            std::clamp(line * static_cast<float>(_perLine), 0.0f, static_cast<float>(data.size()));
        return static_cast<std::int32_t>(entries);
    };
    const std::int32_t first = firstEntryOfLine(std::ceil((way - reach) / along(step)));
    const std::int32_t end = firstEntryOfLine(std::floor((way + reach) / along(step)) + 1);
    // setData() of a cell may replace the list's data or dispose the list, so each iteration checks both.
    for (std::int32_t entry = first; entry < end && container(); ++entry) {
        if (static_cast<std::size_t>(entry) >= data.size() || cells.contains(entry) || !isInView(entry))
            continue;
        const auto cell = cells[entry] = createCellItem();
        const engine::Vector2 place = cellPosition(entry);
        cell->setLocation(place.x, place.y);
        cell->setData(engine::Value(data[static_cast<std::size_t>(entry)]));
    }
}

std::shared_ptr<DragListCell> DragList::createCellItem() {
    if (hideList.empty()) return make(container());
    const auto cell = hideList.front();
    hideList.erase(hideList.begin());
    cell->setEnable(true);
    return cell;
}

void DragList::checkClick() {
    const engine::Vector2 pointer =
        localPointerPosition() - engine::Vector2(container()->transform().localPosition());
    for (const auto& [entry, cell] : cells) {
        const engine::Vector2 way = glm::abs(pointer - cellPosition(entry));
        if (way.x >= cellSize.x / 2 || way.y >= cellSize.y / 2) continue;
        const auto pressed = cell;  // a copy, because onCellClick() may empty `cells`
        return pressed->onCellClick();
    }
}

void DragList::updateListSelected() {
    for (const auto& [entry, cell] : std::map(cells)) cell->updateSelected();
}

void DragList::dispose() {
    clearList();
    for (const auto& cell : std::exchange(hideList, {})) cell->dispose();
    DragContainer::dispose();
}

}  // namespace client
