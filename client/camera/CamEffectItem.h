#pragma once

#include "client/resource/holders/M3dLoadParam.h"
#include "client/resource/loader/Held.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <string>

namespace client {

/// An effect that a story shows in front of the camera. ThingUtil::addCamEffect() keeps it by its `cid`. Main
/// thread only.
class CamEffectItem : public engine::Shared {
public:
    std::int32_t cid = 0;

    /// Loads a model of the bundle `str`, in place of the previous one, and sets the position to 0.
    void loadEffect(const std::string& str, const std::string& modelName);
    /// Relative to the camera. May be called before the effect is loaded.
    void setPos(const engine::Vector3& pos);
    /// Removes the effect, also while it loads.
    void dispose();

private:
    void onLoaded(LoadRequest& request, const engine::Value& param);

    std::string _path;  ///< empty without an effect
    std::string _modelName;
    Held<M3dLoadParam> res;
    engine::Handle<engine::SceneObject> _go;
    engine::Vector3 pos{};
};

}  // namespace client
