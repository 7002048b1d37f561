#pragma once

#include "client/data/FightActionRecords.h"
#include "client/resource/holders/ControllerLoadParam.h"
#include "client/resource/loader/Held.h"
#include "engine/core/Shared.h"
#include "engine/math/Vector.h"
#include "engine/script/Reference.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace client {

class AnimalPlayer;
class ArriveActionVo;
class SkillConfigData;

/// One use of a skill in a fight that is played back. The scripts create it, fill in who is hit and what the
/// hits do, and pass it to FightPlayManager::playAction(). From then on it plays by itself: the attacker
/// moves to the place that the skill names and acts step by step, the hits follow at their times, and
/// everybody returns to his own place. At the end, "completeFightAct" of the attacker's Lua table is called.
/// The scripts wait for that call, so it comes even if somebody is missing, dies or can't be seen.
///
/// After dispose() every call does nothing, because actors, effects and loads may still call back then.
///
/// Points are in hundredths of a unit of the scene. The skill's times are frames, 30 in a second when fights
/// are shown at speed 1. Main thread only.
class AttackVO : public engine::Shared {
public:
    using Unit = std::shared_ptr<AnimalPlayer>;
    template <class T>
    using List = std::vector<std::shared_ptr<T>>;

    // Set by the scripts. sceneId must be the first, because all actors are looked up in that scene.
    std::int32_t sceneId = 0;
    std::int32_t rotation = 0;
    virtual std::int64_t attackerId() const { return _attackerId; }
    virtual void attackerId(std::int64_t id);
    virtual Unit attackPlayer() const { return _attackPlayer; }
    void attackPlayer(const Unit& unit);
    virtual std::int32_t skillId() const { return _skillId; }
    virtual void skillId(std::int32_t id);
    std::vector<std::int64_t> targets;  ///< the first one is the main target
    std::shared_ptr<FightHurtListVo> hurtListVo = engine::make<FightHurtListVo>();
    List<FightBuffVo> beforeTriggerBuffVoList;  ///< applied before the skill
    List<FightBuffVo> triggerBuffVoList;        ///< applied after its last hit
    List<FightEnergyVo> energyVoList;
    /// An actor protects one of the targets, see FightHurtVo::setGuardData().
    void setGuardData(std::int64_t guardId, std::int64_t guardTargetId, std::int32_t guardSkillId);

    /// Does nothing in a pause. FightPlayManager calls it again when the pause is over.
    virtual void start();
    virtual void updateGamePause(bool isPause);
    virtual void dispose();
    bool isDisposed() const { return wasDisposed; }

    // Callbacks of the skill's actors, effects and timers.
    virtual void onActAttack();      ///< the attacker strikes
    virtual void onActEnd();         ///< the action is over
    virtual void onActEffMoveEnd();  ///< the flying effect has landed
    void onActEffEnd();              ///< the skill's time is over
    void playerMoveToEndCallBcak();  ///< an actor is in position, or back at his own place

    // Queries.
    virtual std::shared_ptr<SkillConfigData> skillConfigData() const;
    std::int64_t guardId() const { return _guardId; }
    std::int64_t guardTargetId() const { return _guardTargetId; }
    std::int32_t guardSkillId() const { return _guardSkillId; }
    Unit targetPlayer() const;       ///< the main target; null when there is none
    Unit guardTargetPlayer() const;  ///< who is guarded
    /// Where the attacker goes for this target in the present step.
    engine::Vector3 getTargetPoint(const Unit& targetPlayer) const;
    engine::Vector3 targetPoint() const { return getTargetPoint(targetPlayer()); }
    /// Where the camera could look, in units of the scene. Later calls return the same point.
    engine::Vector3 camMoveToPoint();
    /// Real seconds from startTime to nowTime, without the pauses that are over.
    double getDeltaTime(double nowTime, double startTime) const;
    /// In how many steps the skill hits.
    std::int32_t hurtTimes();
    /// True as long as the skill will still take the attacker back to his own place.
    bool willMoveBack() const { return !_bActComplete; }

    /// Plays the next step of the skill. After the last one, everybody returns to his own place.
    void playSkillAct();
    /// Makes the actor transparent who stands between the camera and the target, until the attacker goes
    /// back. Only for skills with a single target, and only once.
    void castRayToHideBlockUnit();
    bool isCastRayEnd = false;

    // The large skills have a stage and a camera of their own, see AttackVOUltra.cpp.
    virtual void playUltraSkill();
    virtual void exitUltraCam();
    virtual void exitUltraSpace();
    /// Takes the camera from the large skill that has it, because another one begins or another scene is
    /// shown.
    static void exitCurrentUltraCam();

protected:
    /// The hits of the step that is shown next; null when there are none.
    virtual std::shared_ptr<FightHurtListVo::HurtList> nextHurts() const;
    virtual bool isPause() const { return _isPause; }

    // Entering the stage. These callbacks may come late, or more than once.
    virtual void animaControllerLoaded(LoadRequest& request, const engine::Value& param);
    virtual void animaControllerLoadError(LoadRequest& request);
    virtual void playOriginalEffect();
    virtual void OriginalLoadedCallback();
    virtual void handleCamAnimator(const engine::Handle<engine::AnimatorController>& controller);
    /// Begins the skill as soon as the files of its stage are loaded, or can't be.
    virtual void beginOnUltraStage();
    /// Leaves the stage and cancels what is still loading for it. Does nothing for a skill without a stage.
    void leaveUltra();

    Held<ControllerLoadParam> res;

private:
    /// A timer for one event of the skill.
    struct Wait {
        double startTime = -1;  ///< real time; -1 while the timer doesn't run
        double time = 0;        ///< seconds at speed 1
    };
    struct Waits {
        Wait shout, act, hit, hurt, playEnd, moveBack;
        Wait showUltraTargets, exitUltraCam, exitUltraSpace;
    };
    static void begin(Wait& wait, float frames);

    /// The skill has begun, and its attacker still exists.
    bool isPlaying() const;
    void playSkillFrameScript(float deltaTime);
    void playWhatIsDue();
    void shakeCamera(double now, float speed);
    void stopShaking();
    void shout();
    void handleMissingCallbacks();
    bool isWaiting() const;
    void checkComplete();
    void applyRemainingHits();
    /// Ends the skill at once. The hits and buffs that are left are applied.
    void completeNow();
    Unit unitOf(std::int64_t id) const;

    // Movement and acts, see AttackVOActs.cpp.
    void skillPlayPreInfo();
    void otherMovePoint();
    void otherMoveBackPoint();
    void moveToDefaultPos();
    void beginFirstAct();
    void playAtkAction();
    bool isAttackersCurrentSkill() const;
    bool willActEnd() const;
    void endActNow();
    /// If the skill has a flying effect, it hits when the effect lands.
    bool hasFlyEffect() const;
    void playAttackEffect();
    void playTargetEffect();
    void playEveryOtherEffect();
    void playEveryOwnEffect();
    void playEffectsOfSide(const std::vector<std::string>& effects, bool isOwn);
    void playFlyEffect();
    void showBlinkEffect(const char* eid, const engine::Vector3& point) const;
    void showHideBlockPlayer(bool show);

    // Hits, see AttackVOHits.cpp.
    void showAttackedEffect();
    void doShowHurt();
    void doHurtByHurtVo(const FightHurtListVo::HurtList& hurtList, bool isLastAtk);
    void checkTriggerBuff(bool isBefore);
    void checkUnitsDead();
    /// All hits from this step on. Here steps count from 0.
    FightHurtListVo::HurtList hurtsFrom(std::int32_t step) const;
    std::optional<FightHurtListVo::HurtList> dueHurts();
    FightHurtListVo::HurtList surplusHurts();
    void showTargetsAsHit();
    void showHurtEffects(const FightHurtListVo::HurtList& hurtList);
    void doShowHurtEfftct(std::int64_t target, const std::string& effStr, std::int32_t client);
    void touch(const Unit& unit);

    // The large skills, see AttackVOUltra.cpp.
    void playWithoutCamera(const std::string& url);
    void awaitOriginalEffect(float deltaTime);
    bool hasStage() const;
    bool isInUltraCam() const;
    void releaseCamera();
    /// Shows the targets again that are hit on the stage.
    void showUltraTargets();

    std::int64_t _attackerId = 0;
    Unit _attackPlayer;
    engine::script::Table attackerTable;  ///< called at the end, even if the attacker has been removed
    std::int32_t _skillId = 0;
    mutable std::shared_ptr<SkillConfigData> _skillConfigData;
    std::int64_t _guardId = 0, _guardTargetId = 0;
    std::int32_t _guardSkillId = 0;

    bool _isStart = false;
    bool _isPause = false;
    bool wasDisposed = false;
    List<PauseTimeRecording> _pauseTimeRecordList;
    Waits waits;

    std::int32_t _skillActPlayStep = 0;   ///< the step of the acts, from 1 on
    std::int32_t _skillShowHurtStep = 0;  ///< the step of the hits, from 1 on
    double _startPlaySkillTime = -1;      ///< real time at which the first act began
    bool _bActComplete = false;           ///< all acts are over, and everybody is back at his own place
    bool _bEffComplete = false;           ///< the skill's time is over
    bool isActing = false;                ///< the attacker plays the action of the present step
    bool flies = false;                   ///< the skill's flying effect hasn't landed yet
    bool hasHit = false;                  ///< somebody has been shown as hit
    bool hasLived = false;                ///< the attacker was alive at some time during the skill
    std::int32_t _camShakeStep = -1;      ///< -1: the skill doesn't shake the camera now

    // The actors that move for the skill. _movePlayerNum counts down while they get into position, and up
    // again while they return.
    std::int32_t _movePlayerNum = 1, _maxMovePlayerNum = 1;
    List<AnimalPlayer> _otherMovePlayerList;  ///< besides the attacker
    bool _isMoveBack = false;
    std::shared_ptr<ArriveActionVo>
        arriveAction;  ///< runs when the attacker arrives; null while he doesn't walk

    List<AnimalPlayer> hurtPlayerList;  ///< whom the skill has affected in any way, each once
    std::vector<std::int64_t> blockPlayerIdList;
    std::optional<engine::Vector3> _camMoveToPoint;
    std::int32_t _hurtTimes = -1, _flyEffNum = -1;  ///< -1 until they are known

    // The stage of a large skill.
    enum class Ultra { none, loadsCamera, loadsEffect, on, over };
    Ultra ultra = Ultra::none;
    std::shared_ptr<SkillConfigData> ultraSkill;
    std::string controllerPath;          ///< of the file that moves the camera
    std::weak_ptr<void> originalEffect;  ///< expires if the effect can't be loaded
};

}  // namespace client
