#include "client/config/views/RowDescription.h"

#include "client/config/views/ConstructionConfigData.h"
#include "client/config/views/EffectConfigData.h"
#include "client/config/views/SceneConfigData.h"
#include "client/config/views/SkillConfigData.h"
#include "client/config/views/UIRoomConfigData.h"
#include "engine/core/Error.h"
#include "engine/core/Number.h"

#include <fmt/ranges.h>

#include <algorithm>

namespace client {
namespace {

std::string describeSkill(const std::string& id) {
    const auto skill = SkillConfigData::getBaseSkill(engine::readNumber<std::int32_t>(id));
    return fmt::format("{}, steps {}, frames {}, hurts after {} and then {}, effects {}", skill->name(),
                       skill->actionsCount(), skill->skillPlayTime(), skill->firstHurtTime(),
                       skill->multiHurtTime(), skill->targetEffsList());
}

std::string describeScene(const std::string& id) {
    const auto scene = SceneConfigData::getConfigDataBySceneId(engine::readNumber<std::int32_t>(id));
    return fmt::format("{} in {}, {} effects, buildings {}, music {}", scene->name(), scene->res_ab(),
                       scene->sceneEffects().size(), scene->sceneConstructionIds(), scene->music());
}

std::string describeEffect(const std::string& id) {
    const auto effect = EffectConfigData::getEffectConfig(id);
    if (!effect) return "none";
    return fmt::format("{}/{} for {} frames, {} times", effect->floder(), effect->path(), effect->time(),
                       std::max(effect->num(), 1));
}

std::string describeRoom(const std::string& id) {
    const auto room = UIRoomConfigData::getConfigDataBysId(engine::readNumber<std::int64_t>(id));
    if (!room) return "none";
    const engine::Vector3& heroPosition = room->modelPos();
    return fmt::format("{} in {}, the hero at {} {} {}", room->funName(), room->modelName(), heroPosition.x,
                       heroPosition.y, heroPosition.z);
}

std::string describeBuilding(const std::string& id) {
    const auto building = ConstructionConfigData::getConfigDataBysId(engine::readNumber<std::int64_t>(id));
    if (!building) return "none";
    const engine::Vector3& position = building->showPos();
    return fmt::format("{} at {} {} {}, model {}, {}, a click does {} {}", building->name(), position.x,
                       position.y, position.z, building->modelSrc(), building->canShow() ? "shown" : "hidden",
                       building->clickType(), building->param());
}

struct RowKind {
    std::string_view name;
    std::string (*describe)(const std::string& id);
};
constexpr RowKind kinds[]{{"skill", describeSkill},
                          {"scene", describeScene},
                          {"effect", describeEffect},
                          {"room", describeRoom},
                          {"building", describeBuilding}};

}  // namespace

std::string describeRow(const std::string& kind, const std::string& id) {
    const auto* found = std::ranges::find(kinds, kind, &RowKind::name);
    if (found == std::end(kinds)) throw engine::ArgumentError("there is no \"{}\" to print", kind);
    return fmt::format("{} {}: {}", kind, id, found->describe(id));
}

}  // namespace client
