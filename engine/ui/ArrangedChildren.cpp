#include "engine/ui/ArrangedChildren.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace engine {
namespace {

std::vector<Handle<SceneObject>> shownChildren(const SceneObject& object) {
    std::vector<Handle<SceneObject>> visibleChildren;
    for (SceneObject& child : object.children())
        if (child.shown()) visibleChildren.emplace_back(child);
    return visibleChildren;
}

}  // namespace

void ArrangedChildren::onLateUpdate() {
    if (shownChildren(object()) != arrangedChildren) arrange();
}

void ArrangedChildren::arrange() {
    arrangedChildren = shownChildren(object());
    Children children = arrangedChildren;
    const auto positionOf = [](const Handle<SceneObject>& child) {
        return child->transform().localPosition();
    };
    if (sorting == Sorting::byName)
        std::ranges::stable_sort(children, {}, [](const auto& child) { return child->name(); });
    if (sorting == Sorting::byX)
        std::ranges::stable_sort(children, {}, [&](const auto& child) { return positionOf(child).x; });
    if (sorting == Sorting::byY)
        std::ranges::stable_sort(children, {}, [&](const auto& child) { return -positionOf(child).y; });
    this->placeChildren(children);
    notifyChange();
}

}  // namespace engine
