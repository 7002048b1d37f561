#include "engine/render/light/Surroundings.h"

#include "engine/scene/Scenes.h"

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

namespace engine {
namespace {

std::vector<Surroundings*>& allSurroundings() {
    static std::vector<Surroundings*>& instance = *new std::vector<Surroundings*>;
    return instance;
}

}  // namespace

Surroundings& Surroundings::current() {
    const Handle<Scene> active = Scenes::getInstance().active();
    for (Surroundings* surroundings : allSurroundings())
        if (surroundings->object().scene() == active) return *surroundings;

    static Handle<Scene>& scene = *new Handle<Scene>;
    static std::unique_ptr<Surroundings>& plain = *new std::unique_ptr<Surroundings>;
    if (std::exchange(scene, active) != active || !plain) plain = makeComponent<Surroundings>();
    return *plain;
}

void Surroundings::onCreated() {
    allSurroundings().push_back(this);
}
void Surroundings::onDestroyed() {
    std::erase(allSurroundings(), this);
}

}  // namespace engine
