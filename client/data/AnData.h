#pragma once

#include "client/data/BuffVo.h"
#include "client/data/ThingData.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

class AttackVO;

/// The record of whoever lives and fights: his strength, his place in the formation, and the buffs on him.
class AnData : public ThingData {
public:
    std::int32_t lvl = 0;
    std::int64_t hp = 0, maxHp = 0;
    std::int64_t shieldHp = 0;  ///< takes the damage first
    std::int64_t energy = 0, maxEnergy = 0;
    std::int32_t fighting = 0;            ///< how strong he is, in one number
    mutable bool isSetDead = false;       ///< the scripts' word, until he has no health either
    std::int32_t bianXingState = 0;       ///< 1 while he is transformed
    std::int32_t kongjuState = 0;         ///< 1 while he flees in fear
    std::int32_t reliveSec = 0;           ///< until he stands up again
    std::shared_ptr<AttackVO> attacking;  ///< the skill that he is using

    bool isDead() const override;
    bool canBeAttacked() const override;
    std::string_view nameColor() const override;
    virtual std::int32_t attrType() const { return 0; }  ///< his element, see AnKind
    virtual std::int32_t sky_hit() const { return 1; }
    virtual bool repelled() const { return false; }  ///< a hit drives him back
    virtual bool hurt() const { return true; }
    virtual bool isFightAct() const { return false; }
    virtual double actSpeed() const { return static_cast<double>(spd) * aniSpeed; }

    // His place in a fight. Side 0 attacks; side 1 is mirrored.
    std::int32_t formationPos = 0;
    std::int32_t formationType = 0;
    using ThingData::dir;
    float dir() const override { return formationType == 1 ? 0 - ThingData::dir() : ThingData::dir(); }
    const engine::Vector3& orginPos() const { return _orginPos; }
    /// From there he looks across, at the other side.
    void orginPos(const engine::Vector3& place);
    engine::Vector3 defaultFacePos{};
    bool isAtOrginPos() const { return _orginPos.x == px && _orginPos.z == pz; }

    /// As they show: the lowest sort first. Of those that pile up, a summary shows how many there are, which
    /// the fight adds and takes away when it is asked to.
    std::vector<std::shared_ptr<BuffVo>> buffDataList;
    /// Nothing happens when he has it already.
    void addBuffData(std::int32_t id, std::int32_t buffUid);
    void removeBuffData(std::int32_t buffUid);
    /// By way of the fight, which takes away what hangs on him, too.
    void removeBuffDataByBuffType(std::int32_t buffType);
    void clearBuffData() { buffDataList.clear(); }
    std::shared_ptr<BuffVo> findBuffVo(std::int32_t buffUid) const;
    std::int32_t getBuffNumByBuffType(std::int32_t buffType) const;
    std::int32_t checkBuffAction() const override;
    bool getBuffStealth() const;
    /// Whether what hung on him for this buff can go, since no other buff has the same.
    bool checkRemoveBuffEffect(std::int32_t buffId) const;
    /// Type 1 is to move, 3 to attack.
    bool getBuffCanDo(std::int32_t type) const;

    // The scripts' own.
    std::int32_t attack = 0, defence = 0, hit = 0, dodge = 0, crit = 0, toughness = 0, critAdd = 0;
    std::int32_t damageBonus = 0, damageReduction = 0;
    std::int32_t pkValue = 0, charm = 0, killValue = 0;
    std::int32_t fightCreateRotation = 0;
    std::int64_t celebrity_fashion_id = 0;
    std::string otherName;
    std::int32_t otherLvl = 0;

private:
    void updateStack(std::int32_t buffId);

    engine::Vector3 _orginPos{};
};

}  // namespace client
