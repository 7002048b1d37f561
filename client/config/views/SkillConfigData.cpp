#include "client/config/views/SkillConfigData.h"

#include "client/data/SkillCamShakeData.h"
#include "engine/core/Log.h"

#include <algorithm>

namespace client {

SkillConfigData::SkillConfigData(std::int32_t id) : ConfigRow("tb_skill", id), _skillId(id) {
    if (!LuaConfigUtil::hasConfig({"tb_skill", id})) engine::log::error("no skill:{}", id);
}

float SkillConfigData::secondsToMoveBack(TableCell& cell) {
    return cell.exists() ? readIntAsFloat(cell) / 1000 : 0.5f;
}

/// Reads the ids of effects, without duplicates. In the table, they are names or numbers, and 0 means no
/// effect.
std::vector<std::string> SkillConfigData::readEffectIds(TableCell& cell) {
    std::vector<std::string> ids;
    for (std::string& id : cell.as<std::vector<std::string>>())
        if (!id.empty() && id != "0" && std::ranges::count(ids, id) == 0) ids.push_back(std::move(id));
    return ids;
}

std::int32_t SkillConfigData::getShowHurtWaitTime(std::int32_t step) const {
    const auto& frames = showHurtWaitTime();
    return step >= 0 && step < std::ssize(frames) ? frames[static_cast<std::size_t>(step)] : 0;
}

bool SkillConfigData::checkIsDiaupByHurtStep(std::int32_t step) const {
    return std::ranges::count(multiHurtTimeDiaup(), step) > 0;
}

bool SkillConfigData::getIsShowHitEffectByStep(std::int32_t step) const {
    return showHitEffectStep().empty() || std::ranges::count(showHitEffectStep(), step) > 0;
}

std::string SkillConfigData::getHurtEffByStep(std::int32_t step, const std::string& columnName) const {
    const TableCell effects(*this, columnName);
    const std::int32_t count = effects.length();
    return effects[count == 1 ? 1 : std::min(step, count)].as<std::string>();
}

std::vector<std::shared_ptr<SkillCamShakeData>> SkillConfigData::readCamShakes(TableCell& cell) {
    std::vector<std::shared_ptr<SkillCamShakeData>> shakes;
    const std::int32_t count = cell.length();
    for (std::int32_t i = 1; i <= count; ++i) shakes.push_back(engine::make<SkillCamShakeData>(i, cell[i]));
    return shakes;
}

std::shared_ptr<SkillCamShakeData> SkillConfigData::getSkillCamShakeData(float skillStartTime,
                                                                         float skillNowTime, float gameSpeed,
                                                                         float fps) const {
    const float elapsed = skillNowTime - skillStartTime;
    const auto& shakes = _camShakesList();
    const auto currentShake =
        std::ranges::find_if(shakes, [&](const std::shared_ptr<SkillCamShakeData>& shake) {
            return shake->startFrame / fps / gameSpeed <= elapsed &&
                   elapsed <= shake->endFrame / fps / gameSpeed;
        });
    return currentShake == shakes.end() ? nullptr : *currentShake;
}

}  // namespace client
