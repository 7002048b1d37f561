#pragma once

#include "engine/core/ContentValue.h"
#include "engine/core/Shared.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// A loaded scene: a name and its root objects.
class Scene : public Tracked {
public:
    const std::string& name() const { return ownName; }
    /// The root objects, in the order in which they were added.
    SearchResults<SceneObject> roots() const;

private:
    friend class SceneObject;
    friend class Scenes;
    friend class SceneBuilder;

    explicit Scene(std::string name);

    std::string ownName;
    int creationNumber;  ///< higher for each new scene
    std::vector<SceneObject*> rootObjects;
    bool isForTemplates = false;
};

/// All loaded scenes. The first scene exists from the start. Objects that code makes without a parent, or
/// detaches from their parent, are added to the first scene. Main thread only.
class Scenes : public Permanent {
public:
    static Scenes& getInstance();

    /// Finds a live object by its name, or by a path like "house/door", where "house" may have parents
    /// itself. If several objects match, the first one in the order of scenes and children is returned. The
    /// search is fast among any number of objects.
    Handle<SceneObject> find(std::string_view nameOrPath) const;
    /// All components of this class in all scenes, see SceneObject::collect().
    template <std::derived_from<Component> T>
    SearchResults<T> collect(SearchScope scope = SearchScope::live) const;

    /// All scenes in the order in which they were loaded.
    SearchResults<Scene> loaded() const;
    /// The oldest scene with this name; empty if there is none.
    Handle<Scene> loaded(std::string_view name) const;

    /// The scene whose ambient light, fog and sky are used. By default, and after the chosen scene was
    /// unloaded, this is the first scene.
    Scene& active() const;
    void active(Scene& scene);

    /// Makes a scene from its content, for which README.md shows the format. All other scenes stay loaded.
    /// Throws ArgumentError if the content isn't a scene. Wrong parts of a scene are logged and left out.
    Scene& load(std::string name, const Json& content, const ReferenceResolver& assets);
    /// Loads a scene in place of all others. It becomes the first scene and takes over the objects for which
    /// survivesSceneChange is true.
    Scene& loadAsOnlyScene(std::string name, const Json& content, const ReferenceResolver& assets);
    /// Destroys the scene with all its objects, like SceneObject::destroy(). The first scene itself stays,
    /// and only its objects are destroyed.
    void unload(Scene& scene);

    /// Makes a template: an object outside all scenes, whose components don't run. SceneObject::copy() makes
    /// instances of it, and destroyNow() destroys it.
    SceneObject& loadTemplate(const Json& content, const ReferenceResolver& assets);

    /// Finds an object by its name, and calls the function on its first component whose class lists it with
    /// describe(). If the object or the function is missing, that is logged. Any thread may call this; the
    /// component is called later, on the main thread.
    static void callComponentFunction(std::string objectName, std::string functionName, std::string argument);

    /// Destroys all scenes and templates at once. Called at the end of the process, after all onQuit().
    void dispose();

private:
    friend class SceneObject;
    friend class SceneBuilder;

    Scenes();
    Scene& first() const { return *scenes.front(); }
    static std::vector<std::unique_ptr<SceneObject>> buildScene(const Json& content,
                                                                const ReferenceResolver& assets);
    static void addRootObjects(Scene& scene, std::vector<std::unique_ptr<SceneObject>> rootObjects);

    std::vector<std::unique_ptr<Scene>> scenes;
    std::unique_ptr<Scene> templateScene;
    Handle<Scene> activeScene;
};

template <std::derived_from<Component> T>
SearchResults<T> Scenes::collect(SearchScope scope) const {
    std::vector<Handle<T>> found;
    for (const auto& scene : scenes)
        for (const SceneObject* root : scene->rootObjects)
            root->visitComponents<T>(scope, [&](T& component) { found.push_back(&component); });
    return SearchResults<T>(std::move(found));
}

}  // namespace engine
