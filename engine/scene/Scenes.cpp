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
    static int createdSceneCount = 0;
    creationNumber = ++createdSceneCount;
}

SearchResults<SceneObject> Scene::roots() const {
    return SearchResults<SceneObject>({rootObjects.begin(), rootObjects.end()});
}

Scenes::Scenes() : templateScene(new Scene("templates")) {
    scenes.emplace_back(new Scene("first"));
    templateScene->isForTemplates = true;
}

Scenes& Scenes::getInstance() {
    static Scenes& instance = *new Scenes;
    return instance;
}

Handle<SceneObject> Scenes::find(std::string_view nameOrPath) const {
    return ObjectNames::getInstance().find(nameOrPath);
}

SearchResults<Scene> Scenes::loaded() const {
    std::vector<Handle<Scene>> found;
    for (const auto& scene : scenes) found.push_back(scene.get());
    return SearchResults<Scene>(std::move(found));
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
    addRootObjects(scene, std::move(rootObjects));
    return scene;
}

Scene& Scenes::loadAsOnlyScene(std::string name, const Json& content, const ReferenceResolver& assets) {
    auto rootObjects = buildScene(content, assets);
    auto previousScenes = std::exchange(scenes, {});
    Scene& scene = *scenes.emplace_back(new Scene(std::move(name)));
    for (auto& previousScene : previousScenes) {
        for (SceneObject* root : std::vector(previousScene->rootObjects)) {
            if (!root->survivesSceneChange) continue;
            root->detach();
            root->attach(nullptr, &scene);
        }
    }
    for (auto& previousScene : previousScenes) {
        for (SceneObject& root : previousScene->roots()) root.destroyNow();
        previousScene->markDestroyed();
        ComponentSteps::getInstance().deleteAtFrameEnd(std::move(previousScene));
    }
    addRootObjects(scene, std::move(rootObjects));
    return scene;
}

void Scenes::unload(Scene& scene) {
    for (SceneObject& root : scene.roots()) root.destroy();
    if (&scene == &first()) return;
    const auto entry =
        std::find_if(scenes.begin(), scenes.end(), [&](const auto& owned) { return owned.get() == &scene; });
    if (entry == scenes.end()) return;
    scene.markDestroyed();
    ComponentSteps::getInstance().deleteAtFrameEnd(std::move(*entry));
    scenes.erase(entry);
}

SceneObject& Scenes::loadTemplate(const Json& content, const ReferenceResolver& assets) {
    auto rootObjects = SceneBuilder::build({content}, assets);
    if (rootObjects.empty()) throw ArgumentError("the content is no template");
    SceneObject& newTemplate = *rootObjects.front();
    addRootObjects(*templateScene, std::move(rootObjects));
    return newTemplate;
}

std::vector<std::unique_ptr<SceneObject>> Scenes::buildScene(const Json& content,
                                                             const ReferenceResolver& assets) {
    if (!content["objects"].isList()) throw ArgumentError("the content is no scene");
    return SceneBuilder::build(content["objects"].list(), assets);
}

void Scenes::addRootObjects(Scene& scene, std::vector<std::unique_ptr<SceneObject>> rootObjects) {
    // While the previous scenes were destroyed, an onDestroyed() may have loaded another scene in place of
    // this one.
    if (scene.isDestroyed()) return;
    std::vector<SceneObject*> attachedObjects;
    for (auto& root : rootObjects) {
        attachedObjects.push_back(root.release());
        attachedObjects.back()->attach(nullptr, &scene);
    }
    SceneObject::updateLiveStates(attachedObjects);
}

void Scenes::callComponentFunction(std::string objectName, std::string functionName, std::string argument) {
    mainThread::post([objectName = std::move(objectName), functionName = std::move(functionName),
                      argument = std::move(argument)] {
        const Handle<SceneObject> receiver = getInstance().find(objectName);
        if (!receiver)
            return log::warn("a text for {} of \"{}\": there is no such object", functionName, objectName);
        for (Component& component : receiver->getAll<Component>())
            if (Class::of(component).call(component, functionName, argument)) return;
        log::warn("a text for {} of \"{}\": there is no such function", functionName, objectName);
    });
}

void Scenes::dispose() {
    for (SceneObject& root : templateScene->roots()) root.destroyNow();
    for (Scene& scene : loaded()) {
        for (SceneObject& root : scene.roots()) root.destroyNow();
        unload(scene);
    }
    ComponentSteps::getInstance().freeDestroyed();
}

}  // namespace engine
