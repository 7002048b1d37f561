#include "client/data/FightConst.h"

#include "client/config/views/LuaConfigUtil.h"
#include "client/config/views/SceneConfigData.h"
#include "client/scene/Scene3DManager.h"

#include <unordered_map>

namespace client {
namespace {

std::int32_t formationCoordinate(const std::vector<std::int32_t>& coordinates, std::int32_t formationId) {
    const auto index = static_cast<std::size_t>(formationId) - 1;
    return formationId >= 1 && index < coordinates.size() ? coordinates[index] : 0;
}

/// If a hurt type is listed for several columns, the first one counts.
std::unordered_map<std::int32_t, std::string> readEffectColumnsByHurtType() {
    const ConfigPath listPath{"tb_fight_const", "hurt_effect_type", "jsonvalue"};
    std::unordered_map<std::int32_t, std::string> columnsByHurtType;
    for (std::int32_t i = 1; i <= LuaConfigUtil::getConfigLen(listPath); ++i) {
        const ConfigPath hurtTypes = listPath / i / "value";
        const std::string& column = LuaConfigUtil::getConfigString(listPath / i / "type");
        for (std::int32_t j = 1; j <= LuaConfigUtil::getConfigLen(hurtTypes); ++j)
            columnsByHurtType.emplace(LuaConfigUtil::getConfigInt(hurtTypes / j), column);
    }
    return columnsByHurtType;
}

}  // namespace

std::int32_t FightConst::getFightPosX(std::int32_t, std::int32_t formationId, std::int32_t) {
    return formationCoordinate(FIGHTPLAY_POSX_ARR, formationId);
}

std::int32_t FightConst::getFightPosZ(std::int32_t, std::int32_t formationId, std::int32_t) {
    return formationCoordinate(FIGHTPLAY_POSZ_ARR, formationId);
}

engine::Vector3 FightConst::FIGHTPLAY_STAGE_CENTER() {
    return SceneConfigData::getConfigDataBySceneId(Scene3DManager::instance().curShowSceneId())
        ->fightPosCenter();
}

float FightConst::getDiaupParams(std::int32_t idx) {
    return LuaConfigUtil::getConfigFloat({"tb_fight_const", "diaup_params", "jsonvalue", idx});
}

const std::string* FightConst::getHurtTypeEffectKey(std::int32_t type) {
    static std::unordered_map<std::int32_t, std::string> columnsByHurtType;
    if (columnsByHurtType.empty()) columnsByHurtType = readEffectColumnsByHurtType();
    const auto found = columnsByHurtType.find(type);
    return found == columnsByHurtType.end() ? nullptr : &found->second;
}

}  // namespace client
