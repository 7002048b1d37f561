#pragma once

#include "client/actor/ActionControl.h"
#include "client/actor/ArriveActionVo.h"
#include "client/actor/ThingPlayer.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {
class Tween;
}

namespace client {

class AnData;
class AttackVO;
class BuffVo;
class FightHurtVo;

/// An actor that can walk and fight: a monster, a hero, a pet or a player.
class AnimalPlayer : public ThingPlayer {
public:
    using ThingPlayer::ThingPlayer;
    void dispose() override;

    /// The actor's record. Null if the record isn't an AnData.
    std::shared_ptr<AnData> anData() const;
    std::shared_ptr<ActionControl> ac;

    // Walking, see AnimalMoves.cpp.
    using Path = std::vector<MapPoint>;
    /// Walks to the first point in a straight line. At aniSpeed 1, this takes useTime seconds.
    virtual void walking(const Path& path, const std::shared_ptr<ArriveActionVo>& actionVo,
                         std::int32_t walkAction, float useTime);
    /// Takes one step along `walkingPath`, at the speed of the actor's record.
    virtual void animalMove(float deltaTime);
    Path walkingPath;
    /// Ends the walk along `walkingPath`, but not a walk in a straight line that walking() has started.
    virtual void stopMove(bool isNow, bool resetStopTime = true, bool resetAct = true);
    /// What the actor does at the end of his walk.
    const std::shared_ptr<ArriveActionVo>& actionVo() const { return _actionVo; }
    void clearAction() { _actionVo = nullptr; }
    /// Ends any walk without running actionVo(). After a walk in a straight line, currentPoint() is outdated,
    /// so the caller has to set the position.
    void cancelWalk();
    /// Runs actionVo(). Called at the end of each walk. If scripts call this during a walk in a straight
    /// line, the actor jumps to the end of that line.
    void arriveTarget();
    void resetDefaultFace(bool force);
    MapPoint getRushTargetPoint() const { return {}; }  ///< actors can't rush yet

    /// The model flies up, hovers, and is down again after flyTime seconds. Another call during the flight
    /// can prolong it. Does nothing if flyTime is below 0.4.
    void blowFly(float flyTime, std::int32_t action, float flyHeight);
    void cancelFlyAndRushActions();

    // Fights, see AnimalFight.cpp.
    /// Applies an event of a fight and shows it. The types are FightConst::FIGHT_ACTION_TYPE_...
    void fightUpdate(std::int32_t actionType, std::int64_t value, std::int32_t flag, std::int64_t changeHp);
    /// Applies a hit and shows it. Returns the delay in seconds until the damage number appears. If the hit
    /// breaks a shield, there are two numbers, and the result is the sum of their delays.
    float fightUpdate(const FightHurtVo& hurtVo);
    float onlyShowHurtFlyNum(std::int64_t changeValue, std::int32_t flyType, bool ignoreShield = false,
                             std::int64_t changeHp = -1) override;
    void callLuaHpOrMpHandle(std::int64_t value, std::int32_t hurtType, std::int32_t isHp);
    void showInjuryAction(bool isAtt = false) override;
    void resetToStandAction();
    void checkDead(bool showRelive) override;
    void PlayDeadEffect(bool showRelive) override;
    void relive() override;
    float removeDeadActTime() const { return _removeDeadActTime; }  ///< seconds until a dead actor vanishes
    void PlayInjurySound() override;
    void refreshHpBar(bool onlyRefresh = true) override;
    void refreshBuffIcon() const { callLuaFun("refreshBuffIcon"); }
    void resetCamp(std::int32_t camp);
    void completeFightAct();
    void completeAttackAct();
    void OnAttack() override;
    void actionEnd() override;
    bool checkShowInCurScene() const;
    bool canShowAttackEffect(const ThingPlayer& attacker) const;
    virtual void updateFightState(std::int32_t /*value*/) {}
    /// For developers: shows a number above the actor.
    void testHurt();

    void playOneBuff(const std::shared_ptr<BuffVo>& buff);
    void removeOneBuff(std::int32_t buffId, std::int32_t buffUid);
    void playPlayerBuffList(std::vector<std::shared_ptr<BuffVo>> buffs);
    void showHideBuffEffects(bool isShown) override;
    // Scripts call these when a buff begins or ends: the actor flees in fear (Kongju), or is transformed
    // (BianXing).
    virtual void startKongju(const std::shared_ptr<BuffVo>& buff);
    virtual void stopKongju();
    virtual void startBianXing(const std::shared_ptr<BuffVo>& buff);
    virtual void stopBianXing();

    void frameScript(float deltaTime = 0) override;
    void loadBodyComplete() override;
    void forceUpdate(std::int32_t action, bool isForce = false, std::int32_t playTime = -1,
                     std::int32_t endAction = 0, bool ignoreDead = false) override;
    void setAniSpeed(float speed) override;
    bool canBeSelected() const override;
    void onFightModelClick() const;

protected:
    void onConstructed() override;
    void initData(const std::shared_ptr<ThingData>& record) override;
    /// Whether this point is near enough to the end of the path to run actionVo(), see its `range`.
    virtual bool checkArriveTarget(const Path& path, const MapPoint& checkPoint) const;
    static MapPoint withoutHeight(const MapPoint& offset) { return {offset.x, 0, offset.z}; }

    /// Called at the end of a walk. `action` is null if the actor has nothing to do there.
    virtual void runArriveAction(const std::shared_ptr<ArriveActionVo>& action);

    std::shared_ptr<ArriveActionVo> _actionVo;

private:
    /// The action that the model plays. In a fight, a buff may replace curAction() with an action of its own.
    std::int32_t displayedAction() const;
    void replaceBuffEffects(const AnData& previousRecord);
    void clearDeathState();
    void stopStraightWalk();
    void animalFly();
    void endFlight();
    void playEffectsOfSkill(std::int32_t skillId);
    void updateDeathTimer(float deltaTime);
    void replayHitActionWhenDue(float deltaTime);
    void endStuckSkillAction();
    std::shared_ptr<AttackVO> currentLuaSkill() const;
    void playSound(const std::string& id) const;

    MapPoint targetPoint{};  ///< the end of the latest walk in a straight line
    std::shared_ptr<engine::Tween> straightWalk;
    /// `startedActionCount` when the actor last moved along a path. Shows if he has begun a new action since.
    std::uint32_t actionCountAtLastStep = 0;

    double _flyStartTime = -1;  ///< real time; -1 while the actor isn't flying
    double _flyEndTime = 0;
    float _flyHeight = 0;

    bool mustNextActionRemoveSkillEffects = true;

    float _removeDeadActTime = 0;
    bool hasVanished = false;       ///< the actor has died and has been hidden
    float _nextHitActionTime = -1;  ///< seconds until HIT is played again; -1 is never
};

}  // namespace client
