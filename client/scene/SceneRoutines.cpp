#include "client/scene/SceneRoutines.h"

#include "engine/scene/SceneObject.h"

#include <utility>

namespace client {
namespace {

class SceneRoutines final : public engine::Component {};

}  // namespace

engine::Routine runDespiteSceneChanges(engine::Routine routine) {
    static engine::Handle<SceneRoutines> routineOwner;
    if (!routineOwner) {
        engine::SceneObject& object = engine::SceneObject::make("SceneRoutines");
        object.survivesSceneChange = true;
        routineOwner = object.add<SceneRoutines>();
    }
    return routineOwner->run(std::move(routine));
}

}  // namespace client
