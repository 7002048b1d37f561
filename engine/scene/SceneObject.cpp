#include "engine/scene/SceneObject.h"

#include "engine/core/Class.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/scene/ComponentSteps.h"
#include "engine/scene/ObjectNames.h"
#include "engine/scene/SceneBuilder.h"
#include "engine/scene/Scenes.h"

#include <algorithm>
#include <utility>

namespace engine {
namespace {

/// Returns a list that contains only this object. The next call uses the same list again.
const std::vector<SceneObject*>& singleObjectList(SceneObject* object) {
    static std::vector<SceneObject*>& list = *new std::vector<SceneObject*>(1);
    list[0] = object;
    return list;
}

}  // namespace

SceneObject::SceneObject(std::string name) : ownName(std::move(name)) {
    ownTransform.owner = this;
}

SceneObject::~SceneObject() {
    for (SceneObject* child : ownChildren) delete child;
}

SceneObject& SceneObject::make(std::string name, Handle<SceneObject> parent) {
    return addToTree(std::unique_ptr<SceneObject>(new SceneObject(std::move(name))), parent);
}

SceneObject& SceneObject::copy(Handle<SceneObject> parent) const {
    return addToTree(SceneBuilder::copy(*this), parent);
}

SceneObject& SceneObject::addToTree(std::unique_ptr<SceneObject> newObject,
                                    const Handle<SceneObject>& parent) {
    SceneObject& object = *newObject;
    if (parent.isObjectDestroyed()) {
        object.beginDestruction();
        ComponentSteps::getInstance().deleteAtFrameEnd(std::move(newObject));
    } else {
        newObject.release()->attach(parent.get(), nullptr);
        updateLiveStates(singleObjectList(&object));
    }
    return object;
}

void SceneObject::name(std::string name) {
    ObjectNames& nameIndex = ObjectNames::getInstance();
    const bool wasInNameIndex = isInNameIndex;
    nameIndex.remove(*this);
    ownName = std::move(name);
    if (wasInNameIndex) nameIndex.add(*this);
}

void SceneObject::layer(int layer) {
    if (layer < 0 || layer >= layer::count) throw ArgumentError("there is no layer {}, only 0 to 31", layer);
    ownLayer = layer;
}

void SceneObject::shown(bool show) {
    if (std::exchange(isShown, show) != show) updateLiveStates(singleObjectList(this));
}

void SceneObject::parent(Handle<SceneObject> parent, Keep keep) {
    if (parent.isObjectDestroyed()) return destroy();
    SceneObject* newParent = parent.get();
    if (isDestroyed() || newParent == ownParent) return;
    if (newParent && (newParent == this || newParent->isDescendantOf(*this)))
        throw ArgumentError("\"{}\" can't go below \"{}\", which lies below it", ownName, newParent->ownName);

    const Matrix worldMatrix = ownTransform.localToWorldMatrix();
    const Rotation rotation = ownTransform.rotation();
    detach();
    attach(newParent, nullptr);
    if (keep == Keep::worldTransform) ownTransform.setWorldTransform(worldMatrix, rotation);
    updateLiveStates(singleObjectList(this));
}

bool SceneObject::isDescendantOf(const SceneObject& other) const {
    for (const SceneObject* object = ownParent; object; object = object->ownParent)
        if (object == &other) return true;
    return false;
}

SearchResults<SceneObject> SceneObject::children() const {
    return SearchResults<SceneObject>({ownChildren.begin(), ownChildren.end()});
}

Handle<SceneObject> SceneObject::find(std::string_view nameOrPath) const {
    const std::size_t slash = nameOrPath.find('/');
    const std::string_view name = nameOrPath.substr(0, slash);
    for (SceneObject* child : ownChildren) {
        if (child->ownName != name) continue;
        if (slash == std::string_view::npos) return child;
        if (const Handle<SceneObject> found = child->find(nameOrPath.substr(slash + 1))) return found;
    }
    return nullptr;
}

Handle<Scene> SceneObject::scene() const {
    Scene* scene = rootObject().rootScene;
    return scene && !scene->isForTemplates ? scene : nullptr;
}

Component& SceneObject::add(const Class& componentClass) {
    std::unique_ptr<Tracked> newObject = componentClass.make();
    auto* component = dynamic_cast<Component*>(newObject.get());
    if (!component) throw ArgumentError("{} is no component that can be added", componentClass.name());
    newObject.release();
    return add(std::unique_ptr<Component>(component));
}

Handle<Component> SceneObject::get(const Class& componentClass) const {
    if (Class::of<Transform>().isA(componentClass)) return ownTransform;
    for (const auto& component : components)
        if (Class::of(*component).isA(componentClass)) return component.get();
    return nullptr;
}

Component& SceneObject::add(std::unique_ptr<Component> component) {
    Component& addedComponent = *component;
    addedComponent.owner = this;
    components.push_back(std::move(component));
    if (isDestroyed()) {
        addedComponent.beginDestruction();
    } else if (hasBeenInScene) {
        addedComponent.ensureCreated();
        addedComponent.updateLiveState();
    }
    return addedComponent;
}

std::unique_ptr<Component> SceneObject::releaseComponent(Component& component) {
    const auto entry = std::find_if(components.begin(), components.end(),
                                    [&](const auto& owned) { return owned.get() == &component; });
    std::unique_ptr<Component> released = std::move(*entry);
    components.erase(entry);
    return released;
}

void SceneObject::destroy() {
    if (isDestroyed()) return;
    if (const Scene* scene = rootObject().rootScene; scene && scene->isForTemplates) {
        log::warn("\"{}\" is part of a template, which only destroyNow() takes", ownName);
        return;
    }
    ComponentSteps::getInstance().deleteAtFrameEnd(removeFromTree());
}

void SceneObject::destroyNow() {
    if (isDestroyed()) return;
    std::unique_ptr<SceneObject> self = removeFromTree();
    self->finishDestruction();
    ComponentSteps::getInstance().deleteAtFrameEnd(std::move(self));
}

void SceneObject::attach(SceneObject* parent, Scene* scene) {
    static std::uint64_t attachCount = 0;
    siblingOrder = ++attachCount;
    ownParent = parent;
    rootScene = parent ? nullptr : scene ? scene : &Scenes::getInstance().first();
    (ownParent ? ownParent->ownChildren : rootScene->rootObjects).push_back(this);
    ownTransform.markWorldMatrixDirty();
}

void SceneObject::detach() {
    std::vector<SceneObject*>& siblings = ownParent ? ownParent->ownChildren : rootScene->rootObjects;
    siblings.erase(std::lower_bound(
        siblings.begin(), siblings.end(), siblingOrder,
        [](const SceneObject* sibling, std::uint64_t order) { return sibling->siblingOrder < order; }));
}

void SceneObject::updateLiveStates(const std::vector<SceneObject*>& changedObjects) {
    // Objects are shown and hidden all the time, so the memory of this list is reused. If a function like
    // onEnabled() calls updateLiveStates() again, the inner call finds `reusableList` empty and makes a list
    // of its own.
    static std::vector<Component*>& reusableList = *new std::vector<Component*>;
    std::vector<Component*> affectedComponents = std::exchange(reusableList, {});
    for (SceneObject* object : changedObjects)
        if (!object->isDestroyed()) object->spreadLiveState(affectedComponents);
    for (Component* component : affectedComponents) component->ensureCreated();
    for (Component* component : affectedComponents) component->updateLiveState();
    affectedComponents.clear();
    reusableList = std::move(affectedComponents);
}

void SceneObject::spreadLiveState(std::vector<Component*>& affectedComponents) {
    const bool isInScene = ownParent ? ownParent->hasBeenInScene : rootScene && !rootScene->isForTemplates;
    const bool isLiveNow = isShown && (ownParent ? ownParent->isActive : isInScene);
    const bool isFirstTimeInScene = isInScene && !hasBeenInScene;
    if (isLiveNow == isActive && !isFirstTimeInScene) return;  // so nothing changes for the children, either
    isActive = isLiveNow;
    ownTransform.isActive = isActive;
    if (isFirstTimeInScene) {
        hasBeenInScene = true;
        ObjectNames::getInstance().add(*this);
    }
    for (const auto& component : components) affectedComponents.push_back(component.get());
    for (SceneObject* child : ownChildren) child->spreadLiveState(affectedComponents);
}

std::unique_ptr<SceneObject> SceneObject::removeFromTree() {
    detach();
    beginDestruction();
    return std::unique_ptr<SceneObject>(this);
}

void SceneObject::beginDestruction() {
    std::vector<Component*> allComponents;
    const auto walk = [&](const auto& walk, SceneObject& object) -> void {
        ObjectNames::getInstance().remove(object);
        object.markDestroyed();
        object.isActive = false;
        allComponents.push_back(&object.ownTransform);
        // Skips a component that is being destroyed right now. Destroying it ends its routines and destroys
        // their local variables, and the destructor of such a variable may have destroyed this object.
        for (const auto& component : object.components)
            if (!component->isDestroyed()) allComponents.push_back(component.get());
        for (SceneObject* child : object.ownChildren) walk(walk, *child);
    };
    walk(walk, *this);
    for (Component* component : allComponents) {
        component->markDestroyed();
        component->activeSteps = 0;
    }
    for (Component* component : allComponents) component->beginDestruction();
}

bool SceneObject::finishDestruction() {
    // Collects all components before it calls any of them, because an onDisabled() or onDestroyed() may add
    // components to these objects.
    std::vector<Component*> allComponents;
    visitComponents<Component>(SearchScope::liveAndHidden,
                               [&](Component& component) { allComponents.push_back(&component); });
    bool wasInStepList = false;
    for (Component* component : allComponents) wasInStepList |= component->finishDestruction();
    return wasInStepList;
}

bool SceneObject::isBefore(const SceneObject& other) const {
    const auto depthOf = [](const SceneObject* object) {
        int depth = 0;
        while ((object = object->ownParent)) ++depth;
        return depth;
    };
    const SceneObject* left = this;
    const SceneObject* right = &other;
    const int leftDepth = depthOf(left), rightDepth = depthOf(right);
    for (int depth = leftDepth; depth > rightDepth; --depth) left = left->ownParent;
    for (int depth = rightDepth; depth > leftDepth; --depth) right = right->ownParent;
    if (left == right) return leftDepth < rightDepth;  // one object is below the other
    while (left->ownParent != right->ownParent) {
        left = left->ownParent;
        right = right->ownParent;
    }
    if (!left->ownParent && left->rootScene != right->rootScene)
        return left->rootScene->creationNumber < right->rootScene->creationNumber;
    return left->siblingOrder < right->siblingOrder;
}

const SceneObject& SceneObject::rootObject() const {
    const SceneObject* object = this;
    while (object->ownParent) object = object->ownParent;
    return *object;
}

}  // namespace engine
