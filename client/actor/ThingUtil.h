#pragma once

#include "client/config/tables/BodilyConfigData.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <unordered_map>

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

    /// There are no things yet whose names could be shown.
    void updateNameState(std::int32_t /*sceneId*/) {}

private:
    std::unordered_map<std::string, BodilyConfigStruct> bodilyConfigDic;
};

}  // namespace client
