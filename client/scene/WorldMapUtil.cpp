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

std::shared_ptr<ArriveActionVo> readArriveAction(const engine::script::Table& lt, std::int32_t length) {
    // Stops endless recursion if a table contains itself as "next".
    if (length > 100) throw engine::ArgumentError("more than 100 arrive actions follow each other");
    const auto id = [&](const char* key) { return lt.parse<std::int64_t>(key); };
    const auto next = [&]() -> std::shared_ptr<ArriveActionVo> {
        if (lt.get(engine::Value("next")).isNull()) return nullptr;
        const auto table = lt.exact<engine::script::Table>("next");
        if (!table) throw engine::ArgumentError("the next arrive action is no table");
        return readArriveAction(*table, length + 1);
    };
    switch (lt.parse<std::int32_t>("type")) {
        case 1: return engine::make<TalkArriveAction>(id("npcId"));
        case 5: {
            const Vector3 point{lt.parse<float>("jp_x"), lt.parse<float>("jp_y"), lt.parse<float>("jp_z")};
            return engine::make<MoveArriveAction>(point, next());
        }
        case 6: return engine::make<WaitArriveAction>(0, next());
        case 7: return engine::make<MoveToNpcAction>(id("npcId"), next());
        case 10: return engine::make<MoveCompleteCallBackAction>(id("targetId"));
        case 11: return engine::make<RideFloatingAction>(next());
        case 12: return engine::make<ExcuTaskAction>(lt.parse<std::int32_t>("taskId"));
        default: return nullptr;
    }
}

}  // namespace

void WorldMapUtil::moveToPos(std::int32_t posx, std::int32_t posy, std::int32_t posz, std::int32_t radius) {
    const auto role = movableRole();
    if (!role) return;
    const auto act = engine::make<ArriveActionVo>();
    act->range = static_cast<float>(radius);
    role->moveTo(toVector(posx, posy, posz), act);
}

void WorldMapUtil::moveTo(std::int64_t thingId, std::int32_t posx, std::int32_t posy, std::int32_t posz,
                          const std::shared_ptr<ArriveActionVo>& act) {
    const auto role = thingId == GlobalVar::roleId ? movableRole() : nullptr;
    if (role) role->moveTo(toVector(posx, posy, posz), act);
}

std::shared_ptr<ArriveActionVo> WorldMapUtil::genArriveActionVo(const engine::script::Table& lt) {
    return readArriveAction(lt, 1);
}

std::optional<std::vector<Vector3>> WorldMapUtil::genPath(std::int32_t sceneId, std::int32_t sx,
                                                          std::int32_t sy, std::int32_t sz, std::int32_t ex,
                                                          std::int32_t ey, std::int32_t ez) {
    return Scene3DManager::findPath(sceneId, toVector(sx, sy, sz), toVector(ex, ey, ez));
}

}  // namespace client
