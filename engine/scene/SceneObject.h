#pragma once

#include "engine/scene/Found.h"
#include "engine/scene/Layers.h"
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

/// What a search takes in.
enum class Take { live, hiddenToo };

/// What stays the same when an object gets a new parent.
enum class Keep { worldPlacement, localPlacement };

/// A thing in a scene: a name, a place in the tree and the components that make it something. The tree owns
/// it; everybody else holds a Handle, which reads as none from the moment of the destruction. Searches return
/// handles, too: a call through an empty one throws an error that tells what is missing. Main thread only.
///
///     SceneObject& root = SceneObject::make("UI Root");
///     SceneObject& camera = SceneObject::make("Camera", root);
///     camera.layer(layer::ui);
///     camera.add<Camera>().depth = 2;
///     root.transform().localPosition({1000, 0, 0});
class SceneObject final : public Tracked {
public:
    /// Makes an object that is shown, on layer 0, at the origin of its parent, not turned and with scale 1.
    /// Without a parent it lies at the top of the first scene.
    ///
    /// When the parent has been destroyed, whatever is made, copied or moved below it is destroyed at once.
    /// So code that still builds something for a closed window leaves nothing behind.
    static SceneObject& make(std::string name, Handle<SceneObject> parent = {});
    /// Copies the object with all below it. Names and settings stay the same, and references inside the
    /// original lead to the copies. Copying a template makes an instance of it.
    SceneObject& copy(Handle<SceneObject> parent = {}) const;

    ~SceneObject() override;

    const std::string& name() const { return ownName; }
    void name(std::string name);
    /// Any text, "Untagged" at first.
    const std::string& tag() const { return ownTag; }
    void tag(std::string tag) { ownTag = std::move(tag); }
    /// 0 to 31, see Layers.h. Children keep their own.
    int layer() const { return ownLayer; }
    void layer(int layer);

    /// The object's own switch. It is live only while it and everything above it are shown.
    bool shown() const { return isShown; }
    void shown(bool show);
    bool isLive() const { return live; }

    /// When a scene is loaded in place of all others, this top object and all below it stay.
    bool survivesSceneChange = false;

    /// None for a top object.
    Handle<SceneObject> parent() const { return above; }
    /// Makes it the last child of another object. Without one it goes to the top of the first scene.
    void parent(Handle<SceneObject> parent, Keep keep = Keep::worldPlacement);
    bool isBelow(const SceneObject& other) const;

    /// In the order in which they came, hidden ones included.
    std::size_t childCount() const { return below.size(); }
    Handle<SceneObject> child(std::size_t index) const {
        return index < below.size() ? below[index] : nullptr;
    }
    Found<SceneObject> children() const;
    /// A direct child by its name, or a path "a/b" from here down, hidden ones included.
    Handle<SceneObject> find(std::string_view nameOrPath) const;

    /// None for what lies in a template.
    Handle<Scene> scene() const;

    Transform& transform() const { return placement; }

    template <std::derived_from<Component> T>
    T& add() {
        return static_cast<T&>(add(Component::makeAs<T>()));
    }
    /// The first one of this class or a derived one.
    template <std::derived_from<Component> T>
    Handle<T> get() const;
    template <std::derived_from<Component> T>
    T& getOrAdd() {
        const Handle<T> found = get<T>();
        return found ? *found : add<T>();
    }
    /// All components of this class on this object.
    template <std::derived_from<Component> T>
    Found<T> getAll() const;
    /// Those on this object and below it: this object first, then depth first in the order of the children.
    template <std::derived_from<Component> T>
    Found<T> collect(Take take = Take::live) const;
    /// The nearest one, here or above.
    template <std::derived_from<Component> T>
    Handle<T> getHereOrAbove() const;

    /// The same for a class that is known by name. add() throws ArgumentError if it is no component.
    Component& add(const Class& componentClass);
    Handle<Component> get(const Class& componentClass) const;

    /// Destroys the object and all below it. From now on every handle to them reads as none and searches skip
    /// them, but functions of them that are running finish. Their last steps follow at the end of the frame,
    /// and then their memory is freed. Destroying twice is harmless. A template is only destroyed by
    /// destroyNow(); here it stays, and that is logged.
    void destroy();
    /// The same, but the last steps are called at once.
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
    void visit(Take take, const Function& function) const;

    Component& add(std::unique_ptr<Component> component);
    std::unique_ptr<Component> release(Component& component);

    /// Puts a new object into the tree, and calls the steps that follow, like onCreated().
    static SceneObject& place(std::unique_ptr<SceneObject> made, const Handle<SceneObject>& parent);
    /// Below an object, or at the top of a scene.
    void attach(SceneObject* parent, Scene* scene);
    void detach();
    /// Called after objects were moved, shown or hidden. Updates isLive() from these objects down, and calls
    /// the steps that follow, like onEnabled().
    static void settle(const std::vector<SceneObject*>& changed);
    void spread(std::vector<Component*>& touched);
    /// Takes it out of the tree, and marks it and all below as destroyed.
    std::unique_ptr<SceneObject> takeOut();
    void vanish();
    /// Calls the last steps of all components. True if a list of ComponentSteps still holds one of them.
    bool finish();
    const SceneObject& top() const;
    /// In the order of scenes and children. A parent comes before all that lies below it.
    bool isBefore(const SceneObject& other) const;

    // A search reads these members of many objects. Side by side they cost only one cache line of each.
    bool isShown = true;
    bool live = false;
    bool awake = false;    ///< it is in a scene or has been in one, so its components are created
    bool isNamed = false;  ///< in the index of names
    int ownLayer = layer::standard;
    SceneObject* nextNamesake = nullptr;
    SceneObject* above = nullptr;
    SceneObject* previousNamesake = nullptr;

    Scene* home = nullptr;            ///< null unless it is a top object
    std::vector<SceneObject*> below;  ///< owned
    std::uint64_t arrival = 0;        ///< grows with each new place, so children are sorted by it
    std::string ownName;
    std::string ownTag = "Untagged";

    mutable Transform placement;
    std::vector<std::unique_ptr<Component>> components;
};

/// Does nothing for an empty handle.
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
    if constexpr (std::is_base_of_v<T, Transform>) return static_cast<T*>(&placement);
    for (const auto& component : components)
        if (T* found = as<T>(*component)) return found;
    return nullptr;
}

template <class T, class Function>
void SceneObject::visit(Take take, const Function& function) const {
    if (take == Take::live && !live) return;
    if constexpr (std::is_base_of_v<T, Transform>) function(static_cast<T&>(placement));
    for (const auto& component : components)
        if (T* found = as<T>(*component)) function(*found);
    for (const SceneObject* child : below) child->visit<T>(take, function);
}

template <std::derived_from<Component> T>
Found<T> SceneObject::getAll() const {
    std::vector<Handle<T>> found;
    if constexpr (std::is_base_of_v<T, Transform>) found.push_back(&placement);
    for (const auto& component : components)
        if (T* match = as<T>(*component)) found.push_back(match);
    return Found<T>(std::move(found));
}

template <std::derived_from<Component> T>
Found<T> SceneObject::collect(Take take) const {
    std::vector<Handle<T>> found;
    visit<T>(take, [&](T& component) { found.push_back(&component); });
    return Found<T>(std::move(found));
}

template <std::derived_from<Component> T>
Handle<T> SceneObject::getHereOrAbove() const {
    for (const SceneObject* object = this; object; object = object->above)
        if (const Handle<T> found = object->get<T>()) return found;
    return nullptr;
}

}  // namespace engine
