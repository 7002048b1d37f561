#include "engine/ui/ArrangedChildren.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace engine {
namespace {

std::vector<Handle<SceneObject>> shownChildren(const SceneObject& object) {
    std::vector<Handle<SceneObject>> shown;
    for (SceneObject& child : object.children())
        if (child.shown()) shown.emplace_back(child);
    return shown;
}

}  // namespace

void ArrangedChildren::onLateUpdate() {
    if (shownChildren(object()) != arrangedChildren) arrange();
}

void ArrangedChildren::arrange() {
    arrangedChildren = shownChildren(object());
    Entries entries = arrangedChildren;
    const auto positionOf = [](const Handle<SceneObject>& entry) {
        return entry->transform().localPosition();
    };
    if (sorting == Sorting::byName)
        std::ranges::stable_sort(entries, {}, [](const auto& entry) { return entry->name(); });
    if (sorting == Sorting::byX)
        std::ranges::stable_sort(entries, {}, [&](const auto& entry) { return positionOf(entry).x; });
    if (sorting == Sorting::byY)
        std::ranges::stable_sort(entries, {}, [&](const auto& entry) { return -positionOf(entry).y; });
    this->placeChildren(entries);
    notifyChange();
}

}  // namespace engine
