#include "engine/ui/Toggle.h"

#include "engine/ui/Widget.h"

#include <vector>

namespace engine {
namespace {

std::vector<Handle<Toggle>>& toggles() {
    static auto& instance = *new std::vector<Handle<Toggle>>;
    return instance;
}

}  // namespace

void Toggle::onCreated() {
    toggles().emplace_back(this);
}

void Toggle::onDestroyed() {
    std::erase(toggles(), nullptr);
}

void Toggle::isOn(bool value) {
    if (value == ownIsOn || (check && !check(value))) return;
    ownIsOn = value;
    updateMark();
    if (ownIsOn && group != 0)
        // Iterates over a copy, since a callback for the change may create new toggles.
        for (const Handle<Toggle>& other : std::vector(toggles()))
            if (other && other.get() != this && other->group == group) other->isOn(false);
    notifyChange();
}

void Toggle::onClick() {
    if (!ownIsOn || group == 0) isOn(!ownIsOn);
}

void Toggle::updateMark() const {
    if (mark) mark->alpha(ownIsOn ? 1.0f : 0.0f);
}

}  // namespace engine
