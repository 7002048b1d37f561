#include "client/scene/SceneRoutines.h"

#include "engine/scene/SceneObject.h"

#include <utility>

namespace client {
namespace {

class SceneRoutines final : public engine::Component {};

}  // namespace

engine::Routine runDespiteSceneChanges(engine::Routine routine) {
    static engine::Handle<SceneRoutines> runner;
    if (!runner) {
        engine::SceneObject& object = engine::SceneObject::make("SceneRoutines");
        object.survivesSceneChange = true;
        runner = object.add<SceneRoutines>();
    }
    return runner->run(std::move(routine));
}

}  // namespace client
