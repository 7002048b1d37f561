#include "engine/core/Class.h"
#include "engine/core/Error.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"
#include "engine/script/EngineBindings.h"
#include "engine/script/List.h"

namespace engine {
namespace {

const Class& classNamed(std::string_view name) {
    if (const Class* found = Class::findByName(name)) return *found;
    throw ArgumentError("there is no class '{}'", name);
}

std::vector<Handle<SceneObject>> childrenOf(const SceneObject& object) {
    std::vector<Handle<SceneObject>> children;
    for (std::size_t i = 0; i < object.childCount(); ++i) children.push_back(object.child(i));
    return children;
}

}  // namespace

void bindSceneObject(const script::Module& module) {
    module.bindClass<SceneObject, Tracked>("SceneObject")
        .function<&SceneObject::make>("make")
        .function<[](std::string_view nameOrPath) { return Scenes::getInstance().find(nameOrPath); }>("find")
        .method<&SceneObject::copy>("copy")
        .property<std::string, &SceneObject::name, &SceneObject::name>("name")
        .property<std::string, &SceneObject::tag, &SceneObject::tag>("tag")
        .property<int, &SceneObject::layer, &SceneObject::layer>("layer")
        .property<bool, &SceneObject::shown, &SceneObject::shown>("shown")
        .getter<&SceneObject::isLive>("isLive")
        .field<&SceneObject::survivesSceneChange>("survivesSceneChange")
        .readOnlyProperty<Handle<SceneObject>, &SceneObject::parent>("parent")
        .method<[](SceneObject& object, const Handle<SceneObject>& parent,
                   const std::optional<bool>& keepsWorldTransform) {
            object.parent(parent,
                          keepsWorldTransform.value_or(true) ? Keep::worldTransform : Keep::localTransform);
        }>("setParent")
        .getter<&SceneObject::transform>("transform")
        .method<&SceneObject::find>("find")
        .method<&childrenOf>("children")
        .method<[](SceneObject& object, std::string_view name) -> Component& {
            return object.add(classNamed(name));
        }>("add")
        .method<[](SceneObject& object, std::string_view name) { return object.get(classNamed(name)); }>(
            "get")
        .method<&SceneObject::destroy>("destroy")
        .method<&SceneObject::destroyNow>("destroyNow");
}

}  // namespace engine
