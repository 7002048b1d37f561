#include "client/scene/WorldMapUtil.h"

#include "client/actor/ArriveActions.h"
#include "client/actor/RolePlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/core/GlobalVar.h"
#include "client/scene/Scene3DManager.h"
#include "engine/script/Reference.h"

namespace client {

using engine::Vector3;

namespace {

/// Returns the player's role, or null if the role can't move at the moment.
std::shared_ptr<RolePlayer> movableRole() {
    if (GlobalVar::isMapLoading || GlobalVar::isActing) return nullptr;
    return std::dynamic_pointer_cast<RolePlayer>(ThingUtil::instance().getThingById(GlobalVar::roleId, 0));
}

Vector3 toVector(std::int32_t x, std::int32_t y, std::int32_t z) {
    return {x, y, z};
}

std::shared_ptr<ArriveActionVo> readArriveAction(const engine::script::Table& actionTable,
                                                 std::int32_t chainLength) {
    // Stops endless recursion if a table contains itself as "next".
    if (chainLength > 100) throw engine::ArgumentError("more than 100 arrive actions follow each other");
    const auto readId = [&](const char* key) { return actionTable.parse<std::int64_t>(key); };
    const auto readNextAction = [&]() -> std::shared_ptr<ArriveActionVo> {
        if (actionTable.get(engine::Value("next")).isNull()) return nullptr;
        const auto table = actionTable.getExact<engine::script::Table>("next");
        if (!table) throw engine::ArgumentError("the next arrive action is no table");
        return readArriveAction(*table, chainLength + 1);
    };
    switch (actionTable.parse<std::int32_t>("type")) {
        case 1: return engine::make<TalkArriveAction>(readId("npcId"));
        case 5: {
            const Vector3 point{actionTable.parse<float>("jp_x"), actionTable.parse<float>("jp_y"),
                                actionTable.parse<float>("jp_z")};
            return engine::make<MoveArriveAction>(point, readNextAction());
        }
        case 6: return engine::make<WaitArriveAction>(0, readNextAction());
        case 7: return engine::make<MoveToNpcAction>(readId("npcId"), readNextAction());
        case 10: return engine::make<MoveCompleteCallBackAction>(readId("targetId"));
        case 11: return engine::make<RideFloatingAction>(readNextAction());
        case 12: return engine::make<ExcuTaskAction>(actionTable.parse<std::int32_t>("taskId"));
        default: return nullptr;
    }
}

}  // namespace

void WorldMapUtil::moveToPos(std::int32_t posx, std::int32_t posy, std::int32_t posz, std::int32_t radius) {
    const auto role = movableRole();
    if (!role) return;
    const auto arriveAction = engine::make<ArriveActionVo>();
    arriveAction->range = static_cast<float>(radius);
    role->moveTo(toVector(posx, posy, posz), arriveAction);
}

void WorldMapUtil::moveTo(std::int64_t thingId, std::int32_t posx, std::int32_t posy, std::int32_t posz,
                          const std::shared_ptr<ArriveActionVo>& arriveAction) {
    const auto role = thingId == GlobalVar::roleId ? movableRole() : nullptr;
    if (role) role->moveTo(toVector(posx, posy, posz), arriveAction);
}

std::shared_ptr<ArriveActionVo> WorldMapUtil::genArriveActionVo(const engine::script::Table& actionTable) {
    return readArriveAction(actionTable, 1);
}

std::optional<std::vector<Vector3>> WorldMapUtil::genPath(std::int32_t sceneId, std::int32_t startX,
                                                          std::int32_t startY, std::int32_t startZ,
                                                          std::int32_t endX, std::int32_t endY,
                                                          std::int32_t endZ) {
    return Scene3DManager::findPath(sceneId, toVector(startX, startY, startZ), toVector(endX, endY, endZ));
}

}  // namespace client
