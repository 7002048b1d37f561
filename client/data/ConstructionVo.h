#pragma once

#include "client/config/views/ConstructionConfigData.h"

#include <cstdint>
#include <memory>

namespace client {

/// The state of one building in a player's town, like its level.
class ConstructionVo : public engine::Shared {
public:
    explicit ConstructionVo(std::int64_t structureId = 0) : structureId(structureId) {}

    /// Null if the table "tb_structure" has no such building.
    std::shared_ptr<ConstructionConfigData> configData() const {
        return ConstructionConfigData::getConfigDataBysId(structureId);
    }
    bool canShow() const {
        if (buildState == 1) return true;
        const auto config = configData();
        return config && config->canShow();
    }
    /// Resets everything except clothes_id.
    void resetInfo() { level = buildState = fansAmount = manageLv = manageExp = 0; }

    const std::int64_t structureId;
    std::int32_t level = 0;
    std::int32_t buildState = 0;  ///< 1: the building is built
    std::int32_t fansAmount = 0;
    std::int32_t manageLv = 0, manageExp = 0;
    std::int32_t clothes_id = 0;  ///< the building's special look, a row of the table "fashion"; 0: none
};

}  // namespace client
