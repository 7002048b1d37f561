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

    /// None for a building that is still as "tb_structure" has it.
    std::shared_ptr<ConstructionVo> getStructureVoById(std::int64_t structureId) const {
        const auto found = structures.find(structureId);
        return found == structures.end() ? nullptr : found->second;
    }

    const std::int64_t ownerId;
    /// By the ids of the buildings. Empty so far, because no message of the server has them.
    std::unordered_map<std::int64_t, std::shared_ptr<ConstructionVo>> structures;
};

}  // namespace client
