#include "engine/render/light/Surroundings.h"

#include "engine/scene/Scenes.h"

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

namespace engine {
namespace {

std::vector<Surroundings*>& surroundingsOfAllScenes() {
    static std::vector<Surroundings*>& instance = *new std::vector<Surroundings*>;
    return instance;
}

}  // namespace

Surroundings& Surroundings::current() {
    const Handle<Scene> active = Scenes::getInstance().active();
    for (Surroundings* surroundings : surroundingsOfAllScenes())
        if (surroundings->object().scene() == active) return *surroundings;

    static Handle<Scene>& scene = *new Handle<Scene>;
    static std::unique_ptr<Surroundings>& plain = *new std::unique_ptr<Surroundings>;
    if (std::exchange(scene, active) != active || !plain) plain = makeComponent<Surroundings>();
    return *plain;
}

void Surroundings::onCreated() {
    surroundingsOfAllScenes().push_back(this);
}
void Surroundings::onDestroyed() {
    std::erase(surroundingsOfAllScenes(), this);
}

}  // namespace engine
