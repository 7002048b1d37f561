#include "client/data/AnData.h"

#include "client/config/views/BuffConfigData.h"
#include "client/core/GlobalVar.h"
#include "client/data/AnKind.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/fight/FightPlayManager.h"

#include <algorithm>

namespace client {
namespace {

constexpr std::int32_t stackingBuffType = 240;
constexpr std::int32_t stackCountBuffType = 99999;
// Values for the parameter `state` of FightPlayManager::updateBuff().
constexpr std::int32_t buffStateAdded = 0, buffStateRemoved = 1;

}  // namespace

bool AnData::isDead() const {
    if (hp > 0) return false;
    isSetDead = false;
    return true;
}

bool AnData::canBeAttacked() const {
    return (kind == AnKind::MONSTER || kind == AnKind::USER) && hp > 0 && !isSetDead;
}

std::string_view AnData::nameColor() const {
    if (kind == AnKind::NPC) return "[FFFF00]";
    if (roleId == GlobalVar::roleId) return ThingData::nameColor();
    const bool isInOtherCamp = camp_id != 0 && camp_id != PlayerData::getInstance().data().camp_id;
    return isInOtherCamp || kind == AnKind::MONSTER ? "[FF0000]" : ThingData::nameColor();
}

void AnData::orginPos(const engine::Vector3& newPosition) {
    _orginPos = newPosition;
    defaultFacePos = newPosition + engine::Vector3(formationType == 0 ? 10 : -10, 0, 0);
}

void AnData::addBuffData(std::int32_t buffId, std::int32_t buffUid) {
    if (findBuffVo(buffUid)) return;
    const auto buff = engine::make<BuffVo>(buffUid);
    buff->buffId(buffId);
    buffDataList.push_back(buff);
    BuffVo::sort(buffDataList);
    if (buff->buffType() == stackingBuffType) replaceStackCountBuff(buffId);
}

void AnData::removeBuffData(std::int32_t buffUid) {
    const auto buff = findBuffVo(buffUid);
    if (!buff) return;
    std::erase(buffDataList, buff);
    BuffVo::sort(buffDataList);
    if (buff->buffType() == stackingBuffType) replaceStackCountBuff(buff->buffId());
}

void AnData::replaceStackCountBuff(std::int32_t buffId) {
    const std::int32_t count = getBuffNumByBuffType(stackingBuffType);
    removeBuffDataByBuffType(stackCountBuffType);
    const std::int64_t stackCountBuffId = std::int64_t{buffId} * 10 + count;
    if (count > 0)
        FightPlayManager::updateBuff(roleId, static_cast<std::int32_t>(stackCountBuffId), buffStateAdded,
                                     static_cast<std::int32_t>(-stackCountBuffId));
}

void AnData::removeBuffDataByBuffType(std::int32_t buffType) {
    const auto buffs = buffDataList;  // a copy, because updateBuff() changes the list
    for (const auto& buff : buffs)
        if (buff->buffType() == buffType)
            FightPlayManager::updateBuff(roleId, buff->buffId(), buffStateRemoved, buff->buffUid());
}

std::shared_ptr<BuffVo> AnData::findBuffVo(std::int32_t buffUid) const {
    const auto found =
        std::ranges::find(buffDataList, buffUid, [](const auto& buff) { return buff->buffUid(); });
    return found == buffDataList.end() ? nullptr : *found;
}

std::int32_t AnData::getBuffNumByBuffType(std::int32_t buffType) const {
    return static_cast<std::int32_t>(
        std::ranges::count(buffDataList, buffType, [](const auto& buff) { return buff->buffType(); }));
}

std::int32_t AnData::checkBuffAction() const {
    for (const auto& buff : buffDataList)
        if (buff->showAction() != -1) return buff->showAction();
    return -1;
}

bool AnData::getBuffStealth() const {
    return std::ranges::any_of(buffDataList, [](const auto& buff) { return buff->isStealth(); });
}

bool AnData::checkRemoveBuffEffect(std::int32_t buffId) const {
    // The buff's row is never freed, so the reference stays valid.
    const std::string& hangerId = BuffConfigData::getBuffConfig(buffId)->hangerId();
    return std::ranges::none_of(buffDataList, [&](const auto& buff) { return buff->hangerId() == hangerId; });
}

bool AnData::getBuffCanDo(std::int32_t type) const {
    constexpr std::int32_t moveType = 1, attackType = 3;
    return std::ranges::all_of(buffDataList, [&](const auto& buff) {
        return type == moveType ? buff->canMove() : type != attackType || buff->canAttack();
    });
}

}  // namespace client
