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
    const Handle<Scene> activeScene = Scenes::getInstance().active();
    for (Surroundings* surroundings : allSurroundings())
        if (surroundings->object().scene() == activeScene) return *surroundings;

    static Handle<Scene>& previousScene = *new Handle<Scene>;
    static std::unique_ptr<Surroundings>& defaultSurroundings = *new std::unique_ptr<Surroundings>;
    if (std::exchange(previousScene, activeScene) != activeScene || !defaultSurroundings)
        defaultSurroundings = makeComponent<Surroundings>();
    return *defaultSurroundings;
}

void Surroundings::onCreated() {
    allSurroundings().push_back(this);
}
void Surroundings::onDestroyed() {
    std::erase(allSurroundings(), this);
}

}  // namespace engine
