#pragma once

#include "client/data/ConstructionVo.h"

#include <cstdint>
#include <memory>
#include <unordered_map>

namespace client {

/// The town of one player.
class ConstructionData : public engine::Shared {
public:
    explicit ConstructionData(std::int64_t ownerId) : ownerId(ownerId) {}

    /// Null if nothing is known about the building except its row in the table "tb_structure".
    std::shared_ptr<ConstructionVo> getStructureVoById(std::int64_t structureId) const {
        const auto found = structures.find(structureId);
        return found == structures.end() ? nullptr : found->second;
    }

    const std::int64_t ownerId;
    /// The states of the buildings, by id. Always empty so far, because no message of the server has them.
    std::unordered_map<std::int64_t, std::shared_ptr<ConstructionVo>> structures;
};

}  // namespace client
