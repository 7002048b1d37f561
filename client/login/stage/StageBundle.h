#pragma once

#include "client/resource/holders/M3dLoadParam.h"
#include "client/resource/loader/HeldFile.h"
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

    void load(const std::string& name, const DownCompleteDelegate& onLoaded, const ErrorDelegate& onError,
              const ProcessDelegate& onProgress);
    /// True while the bundle is loading, and after a failed load until release(). Callbacks of LoadManager
    /// must do nothing if this is false, because the load was cancelled.
    bool isLoading() const { return !url.empty() && !holder; }
    void hold(const std::string& ownerTag) { holder = HeldFile<M3dLoadParam>(url, ownerTag); }
    /// Creates the model with this name, upright at the origin. If the bundle has no such model, this returns
    /// null and writes a line to the log.
    Object createModel(const std::string& modelName);
    /// The model that createModel() has created, or null.
    const Object& createdModel() const { return modelObject; }

    /// Frees the model and the bundle, or cancels the load. `onLoaded` is the callback that was passed to
    /// load().
    void release(const DownCompleteDelegate& onLoaded);

    static void logLoadError(std::string_view callerName, LoadRequest& request);

private:
    std::string url;  ///< empty while the bundle isn't in use
    HeldFile<M3dLoadParam> holder;
    Object modelObject;
};

}  // namespace client
