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
const std::vector<SceneObject*>& only(SceneObject* object) {
    static std::vector<SceneObject*>& list = *new std::vector<SceneObject*>(1);
    list[0] = object;
    return list;
}

}  // namespace

SceneObject::SceneObject(std::string name) : ownName(std::move(name)) {
    placement.owner = this;
}

SceneObject::~SceneObject() {
    for (SceneObject* child : below) delete child;
}

SceneObject& SceneObject::make(std::string name, Handle<SceneObject> parent) {
    return place(std::unique_ptr<SceneObject>(new SceneObject(std::move(name))), parent);
}

SceneObject& SceneObject::copy(Handle<SceneObject> parent) const {
    return place(SceneBuilder::copy(*this), parent);
}

SceneObject& SceneObject::place(std::unique_ptr<SceneObject> made, const Handle<SceneObject>& parent) {
    SceneObject& object = *made;
    if (parent.isObjectDestroyed()) {
        object.vanish();
        ComponentSteps::getInstance().deleteAtFrameEnd(std::move(made));
    } else {
        made.release()->attach(parent.get(), nullptr);
        settle(only(&object));
    }
    return object;
}

void SceneObject::name(std::string name) {
    ObjectNames& names = ObjectNames::getInstance();
    const bool wasInNameIndex = isInNameIndex;
    names.remove(*this);
    ownName = std::move(name);
    if (wasInNameIndex) names.add(*this);
}

void SceneObject::layer(int layer) {
    if (layer < 0 || layer >= layer::count) throw ArgumentError("there is no layer {}, only 0 to 31", layer);
    ownLayer = layer;
}

void SceneObject::shown(bool show) {
    if (std::exchange(isShown, show) != show) settle(only(this));
}

void SceneObject::parent(Handle<SceneObject> parent, Keep keep) {
    if (parent.isObjectDestroyed()) return destroy();
    SceneObject* next = parent.get();
    if (isDestroyed() || next == above) return;
    if (next && (next == this || next->isDescendantOf(*this)))
        throw ArgumentError("\"{}\" can't go below \"{}\", which lies below it", ownName, next->ownName);

    const Matrix world = placement.localToWorldMatrix();
    const Rotation rotation = placement.rotation();
    detach();
    attach(next, nullptr);
    if (keep == Keep::worldTransform) placement.setWorldTransform(world, rotation);
    settle(only(this));
}

bool SceneObject::isDescendantOf(const SceneObject& other) const {
    for (const SceneObject* object = above; object; object = object->above)
        if (object == &other) return true;
    return false;
}

Found<SceneObject> SceneObject::children() const {
    return Found<SceneObject>({below.begin(), below.end()});
}

Handle<SceneObject> SceneObject::find(std::string_view nameOrPath) const {
    const std::size_t slash = nameOrPath.find('/');
    const std::string_view name = nameOrPath.substr(0, slash);
    for (SceneObject* child : below) {
        if (child->ownName != name) continue;
        if (slash == std::string_view::npos) return child;
        if (const Handle<SceneObject> found = child->find(nameOrPath.substr(slash + 1))) return found;
    }
    return nullptr;
}

Handle<Scene> SceneObject::scene() const {
    Scene* scene = top().home;
    return scene && !scene->isForTemplates ? scene : nullptr;
}

Component& SceneObject::add(const Class& componentClass) {
    std::unique_ptr<Tracked> made = componentClass.make();
    auto* component = dynamic_cast<Component*>(made.get());
    if (!component) throw ArgumentError("{} is no component that can be added", componentClass.name());
    made.release();
    return add(std::unique_ptr<Component>(component));
}

Handle<Component> SceneObject::get(const Class& componentClass) const {
    if (Class::of<Transform>().isA(componentClass)) return placement;
    for (const auto& component : components)
        if (Class::of(*component).isA(componentClass)) return component.get();
    return nullptr;
}

Component& SceneObject::add(std::unique_ptr<Component> component) {
    Component& added = *component;
    added.owner = this;
    components.push_back(std::move(component));
    if (isDestroyed()) {
        added.vanish();
    } else if (awake) {
        added.create();
        added.settle();
    }
    return added;
}

std::unique_ptr<Component> SceneObject::release(Component& component) {
    const auto place = std::find_if(components.begin(), components.end(),
                                    [&](const auto& owned) { return owned.get() == &component; });
    std::unique_ptr<Component> released = std::move(*place);
    components.erase(place);
    return released;
}

void SceneObject::destroy() {
    if (isDestroyed()) return;
    if (const Scene* scene = top().home; scene && scene->isForTemplates) {
        log::warn("\"{}\" is part of a template, which only destroyNow() takes", ownName);
        return;
    }
    ComponentSteps::getInstance().deleteAtFrameEnd(removeFromTree());
}

void SceneObject::destroyNow() {
    if (isDestroyed()) return;
    std::unique_ptr<SceneObject> self = removeFromTree();
    self->finish();
    ComponentSteps::getInstance().deleteAtFrameEnd(std::move(self));
}

void SceneObject::attach(SceneObject* parent, Scene* scene) {
    static std::uint64_t arrivals = 0;
    arrival = ++arrivals;
    above = parent;
    home = parent ? nullptr : scene ? scene : &Scenes::getInstance().first();
    (above ? above->below : home->rootObjects).push_back(this);
    placement.markWorldMatrixDirty();
}

void SceneObject::detach() {
    std::vector<SceneObject*>& siblings = above ? above->below : home->rootObjects;
    siblings.erase(std::lower_bound(
        siblings.begin(), siblings.end(), arrival,
        [](const SceneObject* sibling, std::uint64_t arrival) { return sibling->arrival < arrival; }));
}

void SceneObject::settle(const std::vector<SceneObject*>& changed) {
    // Objects are shown and hidden all the time, so the memory of this list is reused. If a function like
    // onEnabled() calls settle() again, the inner call finds `spare` empty and makes a list of its own.
    static std::vector<Component*>& spare = *new std::vector<Component*>;
    std::vector<Component*> touched = std::exchange(spare, {});
    for (SceneObject* object : changed)
        if (!object->isDestroyed()) object->spread(touched);
    for (Component* component : touched) component->create();
    for (Component* component : touched) component->settle();
    touched.clear();
    spare = std::move(touched);
}

void SceneObject::spread(std::vector<Component*>& touched) {
    const bool isInScene = above ? above->awake : home && !home->isForTemplates;
    const bool isLiveNow = isShown && (above ? above->live : isInScene);
    const bool isFirstTimeInScene = isInScene && !awake;
    if (isLiveNow == live && !isFirstTimeInScene) return;  // so nothing changes for the children, either
    live = isLiveNow;
    placement.isActive = live;
    if (isFirstTimeInScene) {
        awake = true;
        ObjectNames::getInstance().add(*this);
    }
    for (const auto& component : components) touched.push_back(component.get());
    for (SceneObject* child : below) child->spread(touched);
}

std::unique_ptr<SceneObject> SceneObject::removeFromTree() {
    detach();
    vanish();
    return std::unique_ptr<SceneObject>(this);
}

void SceneObject::vanish() {
    std::vector<Component*> all;
    const auto walk = [&](const auto& walk, SceneObject& object) -> void {
        ObjectNames::getInstance().remove(object);
        object.markDestroyed();
        object.live = false;
        all.push_back(&object.placement);
        // Skips a component that is being destroyed right now. Destroying it ends its routines and destroys
        // their local variables, and the destructor of such a variable may have destroyed this object.
        for (const auto& component : object.components)
            if (!component->isDestroyed()) all.push_back(component.get());
        for (SceneObject* child : object.below) walk(walk, *child);
    };
    walk(walk, *this);
    for (Component* component : all) {
        component->markDestroyed();
        component->duties = 0;
    }
    for (Component* component : all) component->vanish();
}

bool SceneObject::finish() {
    // Collects all components before it calls any of them, because an onDisabled() or onDestroyed() may add
    // components to these objects.
    std::vector<Component*> ended;
    visitComponents<Component>(Take::liveAndHidden,
                               [&](Component& component) { ended.push_back(&component); });
    bool wasInStepList = false;
    for (Component* component : ended) wasInStepList |= component->finish();
    return wasInStepList;
}

bool SceneObject::isBefore(const SceneObject& other) const {
    const auto depthOf = [](const SceneObject* object) {
        int depth = 0;
        while ((object = object->above)) ++depth;
        return depth;
    };
    const SceneObject* left = this;
    const SceneObject* right = &other;
    const int leftDepth = depthOf(left), rightDepth = depthOf(right);
    for (int depth = leftDepth; depth > rightDepth; --depth) left = left->above;
    for (int depth = rightDepth; depth > leftDepth; --depth) right = right->above;
    if (left == right) return leftDepth < rightDepth;  // one object is below the other
    while (left->above != right->above) {
        left = left->above;
        right = right->above;
    }
    if (!left->above && left->home != right->home) return left->home->number < right->home->number;
    return left->arrival < right->arrival;
}

const SceneObject& SceneObject::top() const {
    const SceneObject* object = this;
    while (object->above) object = object->above;
    return *object;
}

}  // namespace engine
