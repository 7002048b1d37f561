#pragma once

#include "engine/core/ContentValue.h"
#include "engine/core/Shared.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// A loaded scene: a name and its top objects.
class Scene : public Tracked {
public:
    const std::string& name() const { return ownName; }
    /// In the order in which they came.
    Found<SceneObject> roots() const;

private:
    friend class SceneObject;
    friend class Scenes;
    friend class SceneBuilder;

    explicit Scene(std::string name);

    std::string ownName;
    int number;  ///< grows with each new scene
    std::vector<SceneObject*> rootObjects;
    bool isForTemplates = false;
};

/// All loaded scenes. The first one is there from the start and takes every top object that is made at run
/// time or moved to the top, so that these outlive the scenes that come and go beside it. Main thread only.
class Scenes : public Permanent {
public:
    static Scenes& getInstance();

    /// Finds a live object by its name, or by a path "a/b" whose first object may lie anywhere. If several
    /// fit, it is the first one in the order of scenes and children. Quick among any number of objects.
    Handle<SceneObject> find(std::string_view nameOrPath) const;
    /// In all scenes, see SceneObject::collect().
    template <std::derived_from<Component> T>
    Found<T> collect(Take take = Take::live) const;

    /// In the order in which they were loaded, the first scene first.
    Found<Scene> loaded() const;
    /// The oldest of that name, or none.
    Handle<Scene> loaded(std::string_view name) const;

    /// The scene whose ambient light, fog and sky are used. It is the first one until another is chosen, and
    /// again when that is unloaded.
    Scene& active() const;
    void active(Scene& scene);

    /// Makes a scene from its content, beside the others; README.md shows the format. Throws ArgumentError if
    /// the content is no scene at all; a part that is wrong is logged and left out. References that lead to
    /// nothing in the content are looked up among the assets.
    Scene& load(std::string name, const Json& content, const ContentReferences& assets);
    /// Loads a scene in place of all others. It becomes the first one and takes over surviving objects.
    Scene& loadAlone(std::string name, const Json& content, const ContentReferences& assets);
    /// Destroys it with all its objects, like SceneObject::destroy(). The first scene only loses its objects.
    void unload(Scene& scene);

    /// Makes a template: an object outside all scenes, whose components get no steps. copy() makes instances
    /// of it, destroyNow() destroys it.
    SceneObject& loadTemplate(const Json& content, const ContentReferences& assets);

    /// Any thread may call this. The main thread then finds the object by its name, and calls the function on
    /// the first of its components whose class lists it with describe(). A missing object or function is
    /// logged.
    static void sendText(std::string object, std::string function, std::string text);

    /// Destroys everything at once, before the process ends and after all onQuit() have been called.
    void dispose();

private:
    friend class SceneObject;
    friend class SceneBuilder;

    Scenes();
    Scene& first() const { return *scenes.front(); }
    static std::vector<std::unique_ptr<SceneObject>> buildScene(const Json& content,
                                                                const ContentReferences& assets);
    static void fill(Scene& scene, std::vector<std::unique_ptr<SceneObject>> rootObjects);

    std::vector<std::unique_ptr<Scene>> scenes;
    std::unique_ptr<Scene> templates;
    Handle<Scene> activeScene;
};

template <std::derived_from<Component> T>
Found<T> Scenes::collect(Take take) const {
    std::vector<Handle<T>> found;
    for (const auto& scene : scenes)
        for (const SceneObject* top : scene->rootObjects)
            top->visit<T>(take, [&](T& component) { found.push_back(&component); });
    return Found<T>(std::move(found));
}

}  // namespace engine
