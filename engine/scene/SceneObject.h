#pragma once

#include "engine/scene/Layers.h"
#include "engine/scene/SearchResults.h"
#include "engine/scene/Transform.h"

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace engine {

class Class;
class Scene;

/// Whether a search finds only live objects, or hidden ones, too.
enum class SearchScope { live, liveAndHidden };

/// What stays the same when an object gets a new parent.
enum class Keep { worldTransform, localTransform };

/// An object in a scene. It has a name, a place in the tree of objects, and components that make it a light,
/// a camera or anything else. The tree owns the object. Other code keeps a Handle to it, which is empty as
/// soon as the object is destroyed. Searches return handles, too, and a call through an empty one throws an
/// error that says what is missing. Main thread only.
///
///     SceneObject& root = SceneObject::make("UI Root");
///     SceneObject& camera = SceneObject::make("Camera", root);
///     camera.layer(layer::ui);
///     camera.add<Camera>().depth = 2;
///     root.transform().localPosition({1000, 0, 0});
class SceneObject final : public Tracked {
public:
    /// Makes an object that is shown, on layer 0, at the origin of its parent, not rotated and with scale 1.
    /// Without a parent, it becomes a root object of the first scene.
    ///
    /// Objects that are made, copied or moved below a destroyed parent are destroyed at once. So nothing is
    /// left over if the player closes a window of the game while code is still adding objects to it.
    static SceneObject& make(std::string name, Handle<SceneObject> parent = {});
    /// Copies the object with all objects below it. Names and settings stay the same. Of a component, only
    /// the members that its class lists with describe() are copied. References from one object of the
    /// original tree to another one lead to the copies instead. Copying a template makes an instance of it.
    SceneObject& copy(Handle<SceneObject> parent = {}) const;

    ~SceneObject() override;

    const std::string& name() const { return ownName; }
    void name(std::string name);
    /// A text by which code can recognise the object, "Untagged" by default.
    const std::string& tag() const { return ownTag; }
    void tag(std::string tag) { ownTag = std::move(tag); }
    /// The layer of the object, 0 to 31, see Layers.h. Its children have layers of their own.
    int layer() const { return ownLayer; }
    void layer(int layer);

    /// Shows or hides the object. It is live only while it and all its parents are shown.
    bool shown() const { return isShown; }
    void shown(bool show);
    bool isLive() const { return isActive; }

    /// If true for a root object, neither this object nor those below it are destroyed when a scene is loaded
    /// in place of all others.
    bool survivesSceneChange = false;

    /// The parent of the object; empty for a root object.
    Handle<SceneObject> parent() const { return ownParent; }
    /// Makes this object the last child of `parent`. If `parent` is empty, it becomes a root object of the
    /// first scene. Does nothing if the object has this parent already.
    void parent(Handle<SceneObject> parent, Keep keep = Keep::worldTransform);
    bool isDescendantOf(const SceneObject& other) const;

    /// The children in the order in which they were added, hidden ones included.
    std::size_t childCount() const { return ownChildren.size(); }
    Handle<SceneObject> child(std::size_t index) const {
        return index < ownChildren.size() ? ownChildren[index] : nullptr;
    }
    SearchResults<SceneObject> children() const;
    /// Finds a child by its name, or an object below a child by its path, like "arm/bulb". Hidden objects are
    /// found, too.
    Handle<SceneObject> find(std::string_view nameOrPath) const;

    /// The scene of the object; empty if it belongs to a template.
    Handle<Scene> scene() const;

    Transform& transform() const { return ownTransform; }

    template <std::derived_from<Component> T>
    T& add() {
        return static_cast<T&>(add(Component::makeComponent<T>()));
    }
    /// The first component of this class or of a derived one; empty if there is none.
    template <std::derived_from<Component> T>
    Handle<T> get() const;
    template <std::derived_from<Component> T>
    T& getOrAdd() {
        const Handle<T> found = get<T>();
        return found ? *found : add<T>();
    }
    /// All components of this class on this object.
    template <std::derived_from<Component> T>
    SearchResults<T> getAll() const;
    /// All components of this class on this object and below it: this object first, then depth first in the
    /// order of the children.
    template <std::derived_from<Component> T>
    SearchResults<T> collect(SearchScope scope = SearchScope::live) const;
    /// The nearest component of this class, on this object or on one of its parents.
    template <std::derived_from<Component> T>
    Handle<T> getFromSelfOrParents() const;

    /// add() and get() for a class that was found by its name, with Class::findByName(). add() throws
    /// ArgumentError if the class is no component.
    Component& add(const Class& componentClass);
    Handle<Component> get(const Class& componentClass) const;

    /// Destroys the object and all objects below it. From now on, all handles to them are empty and searches
    /// skip them, but their running functions can finish. At the end of the frame, onDisabled() and
    /// onDestroyed() of their components are called, and their memory is freed. Destroying an object twice is
    /// harmless. Templates are only destroyed by destroyNow(): destroy() logs a warning and does nothing.
    void destroy();
    /// Like destroy(), but calls onDisabled() and onDestroyed() at once.
    void destroyNow();

private:
    friend class Component;
    friend class ComponentSteps;
    friend class ObjectNames;
    friend class Scene;
    friend class Scenes;
    friend class SceneBuilder;
    friend class Transform;

    explicit SceneObject(std::string name);

    template <class T>
    static T* as(Component& component);
    template <class T, class Function>
    void visitComponents(SearchScope scope, const Function& function) const;

    Component& add(std::unique_ptr<Component> component);
    std::unique_ptr<Component> releaseComponent(Component& component);

    /// Puts a new object into the tree, and calls onCreated() and onEnabled() of its components.
    static SceneObject& addToTree(std::unique_ptr<SceneObject> newObject, const Handle<SceneObject>& parent);
    /// Makes the object the last child of `parent`. If `parent` is null, it becomes the last root object of
    /// `scene`, or of the first scene if `scene` is null, too.
    void attach(SceneObject* parent, Scene* scene);
    void detach();
    /// Called after objects were moved, shown or hidden. Updates isLive() of these objects and of all below
    /// them, and calls onCreated(), onEnabled() or onDisabled() of their components if necessary.
    static void updateLiveStates(const std::vector<SceneObject*>& changedObjects);
    /// Updates isLive() of this object and of all below it, and adds their components to
    /// `affectedComponents`.
    void spreadLiveState(std::vector<Component*>& affectedComponents);
    /// Removes the object from the tree, and marks it and all objects below it as destroyed.
    std::unique_ptr<SceneObject> removeFromTree();
    /// Marks this object and all below it as destroyed, and stops their components.
    void beginDestruction();
    /// Calls finishDestruction() of all components of this object and below it. Returns true if a list of
    /// ComponentSteps still contains one of these components.
    bool finishDestruction();
    const SceneObject& rootObject() const;
    /// True if this object comes before `other` in the order of scenes and children. A parent comes before
    /// all objects below it.
    bool isBefore(const SceneObject& other) const;

    // A search reads these members of many objects. They stand side by side, so that it reads few cache
    // lines.
    bool isShown = true;
    bool isActive = false;
    bool hasBeenInScene = false;  ///< the object is or was in a scene, so its components are created
    bool isInNameIndex = false;
    int ownLayer = layer::standard;
    SceneObject* nextWithSameName = nullptr;
    SceneObject* ownParent = nullptr;
    SceneObject* previousWithSameName = nullptr;

    Scene* rootScene = nullptr;             ///< the scene of a root object; null for all other objects
    std::vector<SceneObject*> ownChildren;  ///< the children, owned by this object
    std::uint64_t siblingOrder = 0;  ///< higher for each later attach() call; siblings are sorted by it
    std::string ownName;
    std::string ownTag = "Untagged";

    mutable Transform ownTransform;
    std::vector<std::unique_ptr<Component>> components;
};

/// Destroys an object, component or asset. Does nothing if the handle is empty.
template <class T>
void destroy(const Handle<T>& thing) {
    if (thing) thing->destroy();
}

template <class T>
T* SceneObject::as(Component& component) {
    if (typeid(component) == typeid(T)) return static_cast<T*>(&component);
    if constexpr (std::is_final_v<T>)
        return nullptr;
    else
        return dynamic_cast<T*>(&component);
}

template <std::derived_from<Component> T>
Handle<T> SceneObject::get() const {
    if constexpr (std::is_base_of_v<T, Transform>) return static_cast<T*>(&ownTransform);
    for (const auto& component : components)
        if (T* found = as<T>(*component)) return found;
    return nullptr;
}

template <class T, class Function>
void SceneObject::visitComponents(SearchScope scope, const Function& function) const {
    if (scope == SearchScope::live && !isActive) return;
    if constexpr (std::is_base_of_v<T, Transform>) function(static_cast<T&>(ownTransform));
    for (const auto& component : components)
        if (T* found = as<T>(*component)) function(*found);
    for (const SceneObject* child : ownChildren) child->visitComponents<T>(scope, function);
}

template <std::derived_from<Component> T>
SearchResults<T> SceneObject::getAll() const {
    std::vector<Handle<T>> found;
    if constexpr (std::is_base_of_v<T, Transform>) found.push_back(&ownTransform);
    for (const auto& component : components)
        if (T* match = as<T>(*component)) found.push_back(match);
    return SearchResults<T>(std::move(found));
}

template <std::derived_from<Component> T>
SearchResults<T> SceneObject::collect(SearchScope scope) const {
    std::vector<Handle<T>> found;
    visitComponents<T>(scope, [&](T& component) { found.push_back(&component); });
    return SearchResults<T>(std::move(found));
}

template <std::derived_from<Component> T>
Handle<T> SceneObject::getFromSelfOrParents() const {
    for (const SceneObject* object = this; object; object = object->ownParent)
        if (const Handle<T> found = object->get<T>()) return found;
    return nullptr;
}

}  // namespace engine
