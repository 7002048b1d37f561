#pragma once

#include "client/config/tables/BodilyConfigData.h"
#include "client/core/StillToCome.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace client {

/// The things of all scenes. So far only the bodies of their models. Main thread only.
class ThingUtil : public engine::Permanent {
public:
    static ThingUtil& instance() {
        static ThingUtil& only = *new ThingUtil;
        return only;
    }

    /// Of the model with this id, from "tb_bodily"; one without a row has the usual body and no sounds.
    const BodilyConfigStruct& getBodilyConfig(const std::string& cid);
    // The box that is clicked, and where the model stands in its thing.
    const engine::Vector3& getBodilyCenter(const std::string& cid) { return getBodilyConfig(cid).center(); }
    const engine::Vector3& getBodilySize(const std::string& cid) { return getBodilyConfig(cid).size(); }
    const engine::Vector3& getAvatarPosition(const std::string& cid) {
        return getBodilyConfig(cid).position();
    }

    // There are no things yet; tests stand in for them. Scene 0 is the one that is shown.

    static inline std::function<std::shared_ptr<ThingPlayer>(std::int64_t id, std::int32_t sceneId)>
        getThingById = [](std::int64_t, std::int32_t) { return nullptr; };
    static inline std::function<std::vector<std::shared_ptr<ThingPlayer>>(std::int32_t sceneId)>
        getAllSceneThings = [](std::int32_t) { return std::vector<std::shared_ptr<ThingPlayer>>(); };

    /// There are no things yet whose names could be shown.
    void updateNameState(std::int32_t /*sceneId*/) {}
    /// Nor any titles over their heads, which turn to the camera.
    void updateFaceTitle(std::int32_t /*sceneId*/) {}

private:
    std::unordered_map<std::string, BodilyConfigStruct> bodilyConfigDic;
};

}  // namespace client
