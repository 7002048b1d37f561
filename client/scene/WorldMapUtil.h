#pragma once

#include "client/actor/ArriveActionVo.h"
#include "engine/math/Vector.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace engine::script {
class Table;
}

namespace client {

/// Functions with which scripts move the player's role. Coordinates are integers, in units of the map. The
/// functions that search for a path never find one, because scenes have no data for finding paths. Main
/// thread only.
class WorldMapUtil : public engine::Permanent {
public:
    /// Both functions do nothing while a map is loading or ActingManager plays an act.
    static void moveToPos(std::int32_t posx, std::int32_t posy, std::int32_t posz, std::int32_t radius);
    static void moveTo(std::int64_t thingId, std::int32_t posx, std::int32_t posy, std::int32_t posz,
                       const std::shared_ptr<ArriveActionVo>& arriveAction);

    /// Reads from a script's table what the role does when it arrives. For example, {type = 7, npcId = 1001,
    /// next = {type = 1, npcId = 1001}} goes to an NPC and talks to him. Returns null for an unknown type.
    static std::shared_ptr<ArriveActionVo> genArriveActionVo(const engine::script::Table& actionTable);

    static std::optional<std::vector<engine::Vector3>> genPath(std::int32_t sceneId, std::int32_t startX,
                                                               std::int32_t startY, std::int32_t startZ,
                                                               std::int32_t endX, std::int32_t endY,
                                                               std::int32_t endZ);
    static std::optional<std::vector<std::int32_t>> findMapPath(std::int32_t /*start*/,
                                                                std::int32_t /*end*/) {
        return std::nullopt;
    }
    static bool canGotoTargetScene(std::int32_t /*sceneId*/) { return false; }
};

}  // namespace client
