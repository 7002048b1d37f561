#pragma once

#include "client/resource/holders/M3dLoadParam.h"
#include "client/resource/loader/Held.h"
#include "engine/core/Handle.h"

#include <string>
#include <string_view>

namespace engine {
class SceneObject;
}

namespace client {

/// A bundle that the role creation shows something of: an effect, the heroes, or a whole scene. Main thread
/// only.
class StageBundle {
public:
    using Object = engine::Handle<engine::SceneObject>;

    void load(const std::string& name, const DownCompleteDelegate& done, const ErrorDelegate& failed,
              const ProcessDelegate& progress);
    /// True while the bundle is loading. A callback of the loader must do nothing if this is false.
    bool isAwaited() const { return !url.empty() && !holder; }
    void hold(const std::string& charge) { holder = Held<M3dLoadParam>(url, charge); }
    /// Its model, upright at the origin; none, with a line in the log, when the bundle has no such model.
    Object makeAvatar(const std::string& model);
    const Object& avatar() const { return object; }

    /// Frees the model and the bundle, or cancels the load. `done` is the callback that load() was given.
    void release(const DownCompleteDelegate& done);

    static void logFailure(std::string_view where, LoadRequest& request);

private:
    std::string url;  ///< empty while it isn't in use
    Held<M3dLoadParam> holder;
    Object object;
};

}  // namespace client
