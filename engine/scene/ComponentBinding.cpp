#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

namespace engine {

void bindTracked(const script::Module& module) {
    module
        .bindClass<Tracked>("Tracked")
        // Everything else that is asked of a destroyed thing is an error.
        .function<[](const Tracked* thing) { return thing != nullptr; }>("isAlive");
}

void bindComponent(const script::Module& module) {
    module.bindClass<Component, Tracked>("Component")
        .readOnlyBy<&Component::object>("object")
        .readOnlyBy<&Component::transform>("transform")
        .property<bool, &Component::enabled, &Component::enabled>("enabled")
        .readOnlyBy<&Component::isLive>("isLive")
        .method<&Component::destroy>("destroy");
}

}  // namespace engine
