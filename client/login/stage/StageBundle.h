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

/// A content bundle for the role creation, and the model that is made from it. The bundle contains an effect,
/// the heroes or a whole scene. Main thread only.
class StageBundle {
public:
    using Object = engine::Handle<engine::SceneObject>;

    void load(const std::string& name, const DownCompleteDelegate& done, const ErrorDelegate& failed,
              const ProcessDelegate& progress);
    /// True while the bundle is loading. Callbacks of LoadManager must do nothing if this is false, because
    /// the load was cancelled.
    bool isLoading() const { return !url.empty() && !holder; }
    void hold(const std::string& charge) { holder = Held<M3dLoadParam>(url, charge); }
    /// Creates the model with this name, upright at the origin. If the bundle has no such model, this returns
    /// null and writes a line to the log.
    Object createModel(const std::string& model);
    /// The model that createModel() has created, or null.
    const Object& avatar() const { return object; }

    /// Frees the model and the bundle, or cancels the load. `done` is the callback that was passed to load().
    void release(const DownCompleteDelegate& done);

    static void logLoadError(std::string_view where, LoadRequest& request);

private:
    std::string url;  ///< empty while the bundle isn't in use
    Held<M3dLoadParam> holder;
    Object object;
};

}  // namespace client
