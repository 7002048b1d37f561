#include "engine/scene/Scenes.h"

#include "engine/core/Class.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/scene/ComponentSteps.h"
#include "engine/scene/ObjectNames.h"
#include "engine/scene/SceneBuilder.h"

#include <algorithm>
#include <utility>

namespace engine {

Scene::Scene(std::string name) : ownName(std::move(name)) {
    static int scenes = 0;
    number = ++scenes;
}

Found<SceneObject> Scene::roots() const {
    return Found<SceneObject>({rootObjects.begin(), rootObjects.end()});
}

Scenes::Scenes() : templates(new Scene("templates")) {
    scenes.emplace_back(new Scene("first"));
    templates->isForTemplates = true;
}

Scenes& Scenes::getInstance() {
    static Scenes& instance = *new Scenes;
    return instance;
}

Handle<SceneObject> Scenes::find(std::string_view nameOrPath) const {
    return ObjectNames::getInstance().find(nameOrPath);
}

Found<Scene> Scenes::loaded() const {
    std::vector<Handle<Scene>> found;
    for (const auto& scene : scenes) found.push_back(scene.get());
    return Found<Scene>(std::move(found));
}

Handle<Scene> Scenes::loaded(std::string_view name) const {
    for (const auto& scene : scenes)
        if (scene->name() == name) return scene.get();
    return nullptr;
}

Scene& Scenes::active() const {
    return activeScene ? *activeScene : first();
}

void Scenes::active(Scene& scene) {
    activeScene = scene;
}

Scene& Scenes::load(std::string name, const Json& content, const ReferenceResolver& assets) {
    auto rootObjects = buildScene(content, assets);
    Scene& scene = *scenes.emplace_back(new Scene(std::move(name)));
    fill(scene, std::move(rootObjects));
    return scene;
}

Scene& Scenes::loadAsOnlyScene(std::string name, const Json& content, const ReferenceResolver& assets) {
    auto rootObjects = buildScene(content, assets);
    auto others = std::exchange(scenes, {});
    Scene& scene = *scenes.emplace_back(new Scene(std::move(name)));
    for (auto& other : others) {
        for (SceneObject* top : std::vector(other->rootObjects)) {
            if (!top->survivesSceneChange) continue;
            top->detach();
            top->attach(nullptr, &scene);
        }
    }
    for (auto& other : others) {
        for (SceneObject& top : other->roots()) top.destroyNow();
        other->markDestroyed();
        ComponentSteps::getInstance().deleteAtFrameEnd(std::move(other));
    }
    fill(scene, std::move(rootObjects));
    return scene;
}

void Scenes::unload(Scene& scene) {
    for (SceneObject& top : scene.roots()) top.destroy();
    if (&scene == &first()) return;
    const auto place =
        std::find_if(scenes.begin(), scenes.end(), [&](const auto& owned) { return owned.get() == &scene; });
    if (place == scenes.end()) return;
    scene.markDestroyed();
    ComponentSteps::getInstance().deleteAtFrameEnd(std::move(*place));
    scenes.erase(place);
}

SceneObject& Scenes::loadTemplate(const Json& content, const ReferenceResolver& assets) {
    auto rootObjects = SceneBuilder::build({content}, assets);
    if (rootObjects.empty()) throw ArgumentError("the content is no template");
    SceneObject& made = *rootObjects.front();
    fill(*templates, std::move(rootObjects));
    return made;
}

std::vector<std::unique_ptr<SceneObject>> Scenes::buildScene(const Json& content,
                                                             const ReferenceResolver& assets) {
    if (!content["objects"].isList()) throw ArgumentError("the content is no scene");
    return SceneBuilder::build(content["objects"].list(), assets);
}

void Scenes::fill(Scene& scene, std::vector<std::unique_ptr<SceneObject>> rootObjects) {
    // While the previous scenes were destroyed, an onDestroyed() may have loaded another scene in place of
    // this one.
    if (scene.isDestroyed()) return;
    std::vector<SceneObject*> placed;
    for (auto& top : rootObjects) {
        placed.push_back(top.release());
        placed.back()->attach(nullptr, &scene);
    }
    SceneObject::settle(placed);
}

void Scenes::callComponentFunction(std::string object, std::string function, std::string text) {
    mainThread::post([object = std::move(object), function = std::move(function), text = std::move(text)] {
        const Handle<SceneObject> receiver = getInstance().find(object);
        if (!receiver) return log::warn("a text for {} of \"{}\": there is no such object", function, object);
        for (Component& component : receiver->getAll<Component>())
            if (Class::of(component).call(component, function, text)) return;
        log::warn("a text for {} of \"{}\": there is no such function", function, object);
    });
}

void Scenes::dispose() {
    for (SceneObject& top : templates->roots()) top.destroyNow();
    for (Scene& scene : loaded()) {
        for (SceneObject& top : scene.roots()) top.destroyNow();
        unload(scene);
    }
    ComponentSteps::getInstance().freeDestroyed();
}

}  // namespace engine
