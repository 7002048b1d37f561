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

/// Whoever walks and fights: monsters, heroes, pets, other players.
class AnimalPlayer : public ThingPlayer {
public:
    using ThingPlayer::ThingPlayer;
    void dispose() override;

    /// His record; null when it is of another class.
    std::shared_ptr<AnData> anData() const;
    std::shared_ptr<ActionControl> ac;

    // Walking, see AnimalMoves.cpp.
    using Path = std::vector<Point>;
    /// To the first point, in a straight line and in this time, at the speed of his animation 1.
    virtual void walking(const Path& paths, const std::shared_ptr<ArriveActionVo>& actionVo,
                         std::int32_t walkAction, float useTime);
    /// One step along `walkingPath`, at his own speed.
    virtual void animalMove(float deltaTime);
    Path walkingPath;
    /// He stays where he is. One who walks in a straight line still gets there.
    virtual void stopMove(bool isNow, bool resetStopTime = true, bool resetAct = true);
    /// What he is to do when he is there.
    const std::shared_ptr<ArriveActionVo>& actionVo() const { return _actionVo; }
    void clearAction() { _actionVo = nullptr; }
    /// He stays where he is, and nobody hears of his way any more.
    void leaveWay();
    /// Where he stands when he is there.
    void arriveTarget();
    void resetDefaultFace(bool force);
    Point getRushTargetPoint() const { return {}; }  ///< nobody rushes anywhere yet

    /// His model flies up and hovers. A second blow only lengthens that.
    void blowFly(float flyTime, std::int32_t action, float flyHeight);
    void cancelFlyAndRushActions();

    // Fights, see AnimalFight.cpp.
    /// Something that happens to him, see FightConst::FIGHT_ACTION_TYPE_2.
    void fightUpdate(std::int32_t actionType, std::int64_t value, std::int32_t flag, std::int64_t changeHp);
    /// A hit. Tells after how many seconds its number shows.
    float fightUpdate(const FightHurtVo& hurtVo);
    float onlyShowHurtFlyNum(std::int64_t changeValue, std::int32_t flyType, bool ignoreShield = false,
                             std::int64_t changeHp = -1) override;
    void callLuaHpOrMpHandle(std::int64_t value, std::int32_t hurtType, std::int32_t isHp);
    void showInjuryAction(bool isAtt = false) override;
    void resetToStandAction();
    void checkDead(bool showRelive) override;
    void PlayDeadEffect(bool showRelive) override;
    void relive() override;
    float removeDeadActTime() const { return _removeDeadActTime; }  ///< seconds until he has gone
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
    /// For developers: a number flies over him.
    void testHurt();

    void playOneBuff(const std::shared_ptr<BuffVo>& buff);
    void removeOneBuff(std::int32_t buffId, std::int32_t buffUid);
    void playPlayerBuffList(std::vector<std::shared_ptr<BuffVo>> list);
    void showHideBuffEffects(bool show) override;
    // He flees in fear, or is somebody else for a while.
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
    void onMade() override;
    void initData(const std::shared_ptr<ThingData>& record) override;
    /// He is near enough to the end of his path for what he wants to do there.
    virtual bool checkArriveTarget(const Path& path, const Point& checkPoint) const;
    /// A way without its height.
    static Point onGround(const Point& way) { return {way.x, 0, way.z}; }

    /// What he came for.
    virtual void runArriveAction(const std::shared_ptr<ArriveActionVo>& action);

    std::shared_ptr<ArriveActionVo> _actionVo;

private:
    /// What his model shows. In a fight a buff's goes before what he does.
    std::int32_t pose() const;
    void leaveBuffs(const AnData& before);
    void getUp();
    void stopWhereHeIs();
    void animalFly();
    void endFly();
    void playEffectsOfSkill(std::int32_t skillId);
    void countDownToEnd(float deltaTime);
    void playNextHit(float deltaTime);
    void endActInVain();
    std::shared_ptr<AttackVO> skillOfScripts() const;
    void playSound(const std::string& id) const;

    Point targetPoint{};  ///< of the latest walk in a straight line
    std::shared_ptr<engine::Tween> walk;
    std::uint32_t actionOnPath = 0;  ///< which of his `begunActions` took the latest step along a path

    double _flyStartTime = -1;  ///< real time; -1 is on the ground
    double _flyEndTime = 0;
    float _flyHeight = 0;

    bool hasSkillHanger = true;  ///< until his first action

    float _removeDeadActTime = 0;
    bool hasVanished = false;       ///< he is dead, and that time is over
    float _nextHitActionTime = -1;  ///< seconds until he is hit again; below 0 he isn't
};

}  // namespace client
