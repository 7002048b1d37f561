#pragma once

#include "client/resource/holders/M3dLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <string>

namespace client {

/// A visual effect in front of the camera, for example in a story. ThingUtil::addCamEffect() stores it under
/// its `cid`. Main thread only.
class CamEffectItem : public engine::Shared {
public:
    std::int32_t cid = 0;

    /// Replaces the current model by `modelName` of the bundle `bundlePath`, and sets the position to 0.
    void loadEffect(const std::string& bundlePath, const std::string& modelName);
    /// Sets the position relative to the camera. May be called before the model is loaded.
    void setPos(const engine::Vector3& pos);
    /// Removes the effect, or cancels its loading.
    void dispose();

private:
    void onLoaded(LoadRequest& request, const engine::Value& param);

    std::string _path;  ///< the effect's bundle; empty when there is no effect
    std::string _modelName;
    HeldFile<M3dLoadParam> res;
    engine::Handle<engine::SceneObject> _go;
    engine::Vector3 pos{};
};

}  // namespace client
