#pragma once

#include "client/data/BuffVo.h"
#include "client/data/ThingData.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

class AttackVO;

/// The record of an actor that can fight: its strength, its place in the formation, and its buffs.
class AnData : public ThingData {
public:
    std::int32_t lvl = 0;
    std::int64_t hp = 0, maxHp = 0;
    std::int64_t shieldHp = 0;  ///< damage reduces this before hp
    std::int64_t energy = 0, maxEnergy = 0;
    std::int32_t fighting = 0;       ///< the actor's strength in one number
    mutable bool isSetDead = false;  ///< set by scripts: nobody can attack the actor, even if hp is above 0
    std::int32_t bianXingState = 0;  ///< 1 while the actor is transformed
    std::int32_t kongjuState = 0;    ///< 1 while the actor flees in fear
    std::int32_t reliveSec = 0;      ///< seconds until the actor is revived
    std::shared_ptr<AttackVO> attacking;  ///< the skill that the actor is using

    bool isDead() const override;
    bool canBeAttacked() const override;
    std::string_view nameColor() const override;
    virtual std::int32_t attrType() const { return 0; }  ///< the actor's element, see AnKind::ATTRS_FENG
    virtual std::int32_t sky_hit() const { return 1; }
    virtual bool repelled() const { return false; }  ///< true if hits push the actor back
    virtual bool hurt() const { return true; }
    virtual bool isFightAct() const { return false; }
    virtual double actSpeed() const { return static_cast<double>(spd) * aniSpeed; }

    // The actor's place in a fight. formationType is his side: 0 for the attackers, 1 for the defenders. The
    // directions of the defenders are mirrored.
    std::int32_t formationPos = 0;
    std::int32_t formationType = 0;
    using ThingData::dir;
    float dir() const override { return formationType == 1 ? 0 - ThingData::dir() : ThingData::dir(); }
    const engine::Vector3& orginPos() const { return _orginPos; }
    /// Also sets defaultFacePos, so that the actor looks towards his opponents.
    void orginPos(const engine::Vector3& newPosition);
    engine::Vector3 defaultFacePos{};
    bool isAtOrginPos() const { return _orginPos.x == px && _orginPos.z == pz; }

    /// The actor's buffs in the order in which they are shown. If some of them stack, the list has one more
    /// entry, which shows how many these are.
    std::vector<std::shared_ptr<BuffVo>> buffDataList;
    /// Does nothing if the actor already has a buff with this buffUid.
    void addBuffData(std::int32_t buffId, std::int32_t buffUid);
    void removeBuffData(std::int32_t buffUid);
    /// Also removes the effects of these buffs from the actor.
    void removeBuffDataByBuffType(std::int32_t buffType);
    void clearBuffData() { buffDataList.clear(); }
    std::shared_ptr<BuffVo> findBuffVo(std::int32_t buffUid) const;
    std::int32_t getBuffNumByBuffType(std::int32_t buffType) const;
    std::int32_t checkBuffAction() const override;
    bool getBuffStealth() const;
    /// True if the effect of the buff `buffId` can be removed from the actor, because no buff in buffDataList
    /// has the same effect.
    bool checkRemoveBuffEffect(std::int32_t buffId) const;
    /// Whether the buffs allow the actor to move (type 1) or to attack (type 3).
    bool getBuffCanDo(std::int32_t type) const;

    // Only scripts use these.
    std::int32_t attack = 0, defence = 0, hit = 0, dodge = 0, crit = 0, toughness = 0, critAdd = 0;
    std::int32_t damageBonus = 0, damageReduction = 0;
    std::int32_t pkValue = 0, charm = 0, killValue = 0;
    std::int32_t fightCreateRotation = 0;
    std::int64_t celebrity_fashion_id = 0;
    std::string otherName;
    std::int32_t otherLvl = 0;

private:
    void replaceStackCountBuff(std::int32_t buffId);

    engine::Vector3 _orginPos{};
};

}  // namespace client
