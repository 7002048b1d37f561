#pragma once

#include "engine/assets/Bundle.h"
#include "engine/core/Callback.h"
#include "engine/core/Shared.h"

#include <memory>
#include <string>

namespace engine {

class Scene;

/// Loads and unloads scenes of open bundles in the background. The assets to which a scene refers are read
/// before it, so that no frame is delayed. Main thread only.
class SceneLoading : public AsyncOperation, public Shared {
public:
    enum class LoadMode { inAdditionToOtherScenes, inPlaceOfOtherScenes };

    /// If the name is unknown, the scene is damaged or its bundle is closed meanwhile, that is logged and the
    /// load fails. `onFinished` is called once in a later frame, after a failure, too.
    static std::shared_ptr<SceneLoading> load(std::string name,
                                              LoadMode mode = LoadMode::inAdditionToOtherScenes,
                                              VoidCallback onFinished = {});

    /// Unloads a scene by its name, after all loads that were requested before. If no such scene is loaded,
    /// that is no error, and `onFinished` is called as usual. The bundle stays open, and can load the scene
    /// again.
    static std::shared_ptr<SceneLoading> unload(std::string name, VoidCallback onFinished = {});
    /// Unloads the scene that `loading` has loaded, and no other scene with the same name. If the scene is
    /// still loading, that is cancelled: it ends as failed, and its bundle may be closed at once.
    static std::shared_ptr<SceneLoading> unload(std::shared_ptr<SceneLoading> loading,
                                                VoidCallback onFinished = {});

    /// How much is done, from 0 to 1.
    float progress() const { return ownProgress; }
    /// True if the loading or unloading has ended with an error or was cancelled.
    bool hasFailed() const { return failed; }
    /// The loaded scene. Empty while it is loading, and after it was unloaded.
    const Handle<Scene>& scene() const { return loadedScene; }

    /// Scripts can set this, but it has no effect: everything is loaded as fast as possible.
    int priority = 0;

private:
    struct Content;

    void read(const std::string& name, LoadMode mode);
    void build(const std::shared_ptr<const Content>& content);
    void finish(bool hasSucceeded = true);

    VoidCallback onFinished;
    float ownProgress = 0;
    bool failed = false;
    bool isCancelled = false;
    Handle<Scene> loadedScene;
};

}  // namespace engine
