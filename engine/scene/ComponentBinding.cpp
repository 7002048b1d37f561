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
        // Using a destroyed object in a script is an error. So scripts call isAlive() before they use an
        // object that may be destroyed.
        .function<[](const Tracked* object) { return object != nullptr; }>("isAlive");
}

void bindComponent(const script::Module& module) {
    module.bindClass<Component, Tracked>("Component")
        .getter<&Component::object>("object")
        .getter<&Component::transform>("transform")
        .property<bool, &Component::enabled, &Component::enabled>("enabled")
        .getter<&Component::isLive>("isLive")
        .method<&Component::destroy>("destroy");
}

/// Lets scripts use the name "Behaviour" for the class Component, too.
void bindBehaviour(const script::Module& module) {
    lua_State* L = module.state();
    script::stack::getRawField(L, -1, "Component");
    script::stack::setRawField(L, -2, "Behaviour");
}

void bindScriptComponent(const script::Module& module) {
    // Without this, a script's add("ScriptComponent") wouldn't find the class.
    describe<script::ScriptComponent, Component>("ScriptComponent");
    module.bindClass<script::ScriptComponent, Component>("ScriptComponent")
        .field<&script::ScriptComponent::table>("table");
}

}  // namespace engine
