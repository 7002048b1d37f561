#pragma once

#include "engine/assets/Bundle.h"
#include "engine/core/Callback.h"
#include "engine/core/Shared.h"

#include <memory>
#include <string>

namespace engine {

class Scene;

/// Scenes that come and go in the background, out of open bundles. What a scene names is read before it, so
/// that no frame is held up. Main thread only.
class SceneLoading : public Progress, public Shared {
public:
    enum class Place { besideOthers, inPlaceOfOthers };

    /// An unknown name, a damaged scene and one whose bundle is closed meanwhile are logged and end as
    /// failed. `finished` is called once at the end, on a later frame.
    static std::shared_ptr<SceneLoading> load(std::string name, Place place = Place::besideOthers,
                                              VoidCallback finished = {});

    /// Asked for during the load, it follows it. A scene that isn't loaded ends all the same. The bundle
    /// stays open and gives the scene again.
    static std::shared_ptr<SceneLoading> unload(std::string name, VoidCallback finished = {});
    /// The very scene that this load has brought, where others may have its name. A load that is still under
    /// way is given up: it ends as failed, and its bundle may be closed at once.
    static std::shared_ptr<SceneLoading> unload(std::shared_ptr<SceneLoading> loading,
                                                VoidCallback finished = {});

    /// 0 to 1.
    float progress() const { return portion; }
    /// It is done, but no scene has come.
    bool hasFailed() const { return failed; }
    /// What it has brought; none once that is unloaded.
    const Handle<Scene>& scene() const { return loadedScene; }

    /// Kept only: everything here loads as fast as it can.
    int priority = 0;

private:
    struct Content;

    void read(const std::string& name, Place place);
    void build(const std::shared_ptr<const Content>& content);
    void finish(bool isFine = true);

    VoidCallback finished;
    float portion = 0;
    bool failed = false;
    bool isUnwanted = false;
    Handle<Scene> loadedScene;
};

}  // namespace engine
