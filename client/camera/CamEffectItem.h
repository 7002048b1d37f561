#pragma once

#include "client/resource/holders/M3dLoadParam.h"
#include "client/resource/loader/Held.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <string>

namespace client {

/// An effect that a story hangs before the camera. ThingUtil::addCamEffect() keeps it by its number. Main
/// thread only.
class CamEffectItem : public engine::Shared {
public:
    std::int32_t cid = 0;

    /// A model of the bundle `str`, in place of the one before. It comes to the middle of the camera.
    void loadEffect(const std::string& str, const std::string& modelName);
    /// Below the camera, also before the effect is there.
    void setPos(const engine::Vector3& pos);
    /// Also while it loads.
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
