#include "engine/core/Class.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"
#include "engine/script/ScriptComponent.h"

namespace engine {

void bindTracked(const script::Module& module) {
    module
        .bindClass<Tracked>("Tracked")
        // Using a property or method of a destroyed object is an error, so scripts can ask this first.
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

/// "Behaviour" is the name for components that can be switched on and off. Here all of them can, so it is
/// another name for Component.
void bindBehaviour(const script::Module& module) {
    lua_State* L = module.state();
    script::stack::getField(L, -1, "Component");
    script::stack::setField(L, -2, "Behaviour");
}

void bindScriptComponent(const script::Module& module) {
    describe<script::ScriptComponent, Component>("ScriptComponent");  // so that add() finds it
    module.bindClass<script::ScriptComponent, Component>("ScriptComponent")
        .field<&script::ScriptComponent::table>("table");
}

}  // namespace engine
