#pragma once

#include "client/data/FightActionRecords.h"
#include "client/resource/holders/ControllerLoadParam.h"
#include "client/resource/loader/HeldFile.h"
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

/// Plays one use of a skill in a fight that the game server has computed. The scripts create an AttackVO, set
/// who is hit and what the hits do, and pass it to FightPlayManager::playAction(). Then the attacker moves to
/// the position that the skill requires and plays its actions, the hits follow at their times, and all actors
/// return to their own positions. At the end, the function "completeFightAct" of the attacker's Lua table is
/// called. The scripts wait for that call, so it is made even if a target is missing, or if an actor dies or
/// can't be seen. A skill whose attacker was missing from the start ends without it.
///
/// Actors, effects and the loader may still call back after dispose(). Then nothing happens.
///
/// Positions are in hundredths of a world unit. The times of a skill are in frames: 30 frames are one second
/// at fight speed 1. Main thread only.
class AttackVO : public engine::Shared {
public:
    using Unit = std::shared_ptr<AnimalPlayer>;
    template <class T>
    using List = std::vector<std::shared_ptr<T>>;

    // Set by the scripts. sceneId must be set first, because all actors are looked up in that scene.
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
    List<FightBuffVo> triggerBuffVoList;        ///< applied after the last hit
    List<FightEnergyVo> energyVoList;
    /// The actor `guardId` protects the target `guardTargetId` with the skill `guardSkillId`.
    void setGuardData(std::int64_t guardId, std::int64_t guardTargetId, std::int32_t guardSkillId);

    /// Does nothing during a pause. FightPlayManager calls start() again after the pause.
    virtual void start();
    virtual void updateGamePause(bool isPause);
    virtual void dispose();
    bool isDisposed() const { return wasDisposed; }

    // Called by the actors, effects and timers of the skill.
    virtual void onActAttack();      ///< the attacker strikes
    virtual void onActEnd();         ///< the attacker's action has ended
    virtual void onActEffMoveEnd();  ///< the flying effect has landed
    void onActEffEnd();              ///< the duration of the skill is over
    /// An actor has reached its attack position, or has returned to its own position.
    void playerMoveToEndCallBcak();

    virtual std::shared_ptr<SkillConfigData> skillConfigData() const;
    std::int64_t guardId() const { return _guardId; }
    std::int64_t guardTargetId() const { return _guardTargetId; }
    std::int32_t guardSkillId() const { return _guardSkillId; }
    Unit targetPlayer() const;       ///< the main target; null if there is none
    Unit guardTargetPlayer() const;  ///< the target that is protected, or null
    /// The position from which the attacker attacks this target in the current step of the skill.
    engine::Vector3 getTargetPoint(const Unit& target) const;
    engine::Vector3 targetPoint() const { return getTargetPoint(targetPlayer()); }
    /// A point for the camera to look at, in world units. It is computed by the first call and then fixed.
    engine::Vector3 camMoveToPoint();
    /// Real seconds from startTime to nowTime, without the finished pauses between them.
    double getDeltaTime(double nowTime, double startTime) const;
    /// The number of steps in which the skill hits its targets.
    std::int32_t hurtTimes();
    /// True until the skill has brought the attacker back to his own position.
    bool willMoveBack() const { return !_bActComplete; }

    /// Plays the next step of the skill. After the last step, all actors return to their own positions.
    void playSkillAct();
    /// If an actor hides the target from the camera, makes that actor transparent until the attacker walks
    /// back. Does nothing if the skill has several targets, or if this was called before.
    void castRayToHideBlockUnit();
    bool isCastRayEnd = false;

    // During an ultra skill, a 3D stage replaces the scene, and an animation moves the camera. See
    // AttackVOUltra.cpp.
    virtual void playUltraSkill();
    virtual void exitUltraCam();
    virtual void exitUltraSpace();
    /// Ends the camera animation of the ultra skill that controls the camera. Called when another ultra skill
    /// begins, or when another scene is shown.
    static void exitCurrentUltraCam();

protected:
    /// The hits of the current step; null if it has none.
    virtual std::shared_ptr<FightHurtListVo::HurtList> currentStepHits() const;
    virtual bool isPause() const { return _isPause; }

    // Callbacks for the loading of an ultra skill's camera animation and effect. They may be called late, or
    // more than once.
    virtual void animaControllerLoaded(LoadRequest& request, const engine::Value& param);
    virtual void animaControllerLoadError(LoadRequest& request);
    virtual void playOriginalEffect();
    virtual void OriginalLoadedCallback();
    virtual void handleCamAnimator(const engine::Handle<engine::AnimatorController>& controller);
    /// Starts the timers of an ultra skill. Called when its files are loaded, or have failed to load.
    virtual void onUltraStageReady();
    /// Removes the 3D stage of an ultra skill and ends its camera animation, or cancels their loading. Does
    /// nothing for other skills.
    void endUltraSkill();

    HeldFile<ControllerLoadParam> res;

private:
    /// A timer for one event of the skill.
    struct EventTimer {
        double startTime = -1;    ///< real time; -1 while the timer doesn't run
        double delaySeconds = 0;  ///< seconds at fight speed 1
    };
    struct SkillTimers {
        EventTimer shout, nextAction, hitEffect, damage, playEnd, moveBack;
        EventTimer showUltraTargets, exitUltraCam, exitUltraSpace;
    };
    static void begin(EventTimer& timer, float frames);

    /// True if the skill has begun and its attacker still exists.
    bool isPlaying() const;
    void playSkillFrameScript(float deltaTime);
    void runDueTimers();
    void shakeCamera(double now, float speed);
    void stopCameraShake();
    void playShoutSound();
    void handleMissingCallbacks();
    bool hasPendingEvents() const;
    void checkComplete();
    void applyRemainingHits();
    /// Ends the skill at once, and applies the remaining hits and buffs.
    void completeSkillNow();
    Unit findUnit(std::int64_t id) const;

    // Movements of all actors, actions of the attacker, and effects. See AttackVOActs.cpp.
    void skillPlayPreInfo();
    void otherMovePoint();
    void otherMoveBackPoint();
    void moveToDefaultPos();
    void beginFirstAction();
    void playAtkAction();
    bool isAttackersCurrentSkill() const;
    bool willReportActionEnd() const;
    void endActionNow();
    /// True if the skill has a flying effect, like an arrow. Such a skill hits when the effect lands.
    bool hasFlyingEffect() const;
    void playAttackEffect();
    void playTargetEffect();
    void playEveryOtherEffect();
    void playEveryOwnEffect();
    void playEffectsOnSide(const std::vector<std::string>& effectIds, bool isOwnSide);
    void playFlyEffect();
    void showBlinkEffect(const char* effectId, const engine::Vector3& point) const;
    void showHideBlockPlayer(bool isShown);

    // Hits, see AttackVOHits.cpp.
    void showAttackedEffect();
    void doShowHurt();
    void doHurtByHurtVo(const FightHurtListVo::HurtList& hurtList, bool isLastAtk);
    void checkTriggerBuff(bool isBeforeSkill);
    void checkUnitsDead();
    /// All hits from `step` on. The first step is 0.
    FightHurtListVo::HurtList hitsFromStepToEnd(std::int32_t step) const;
    std::optional<FightHurtListVo::HurtList> hitsToShow();
    FightHurtListVo::HurtList hitsBeyondLastStep();
    void showTargetsAsHit();
    void showHitEffects(const FightHurtListVo::HurtList& hurtList);
    void doShowHurtEfftct(std::int64_t targetId, const std::string& effectId, std::int32_t effectFlag);
    void addAffectedActor(const Unit& unit);

    // Ultra skills, see AttackVOUltra.cpp.
    void playWithoutCameraAnimation(const std::string& url);
    void checkOriginalEffectFailed(float deltaTime);
    bool isOnUltraStage() const;
    bool hasUltraCam() const;
    void releaseCamera();
    /// Shows the targets on the 3D stage, where only the attacker was visible before.
    void showUltraTargets();

    std::int64_t _attackerId = 0;
    Unit _attackPlayer;
    /// Stored, because the attacker may be removed before the skill calls "completeFightAct" of this table.
    engine::script::Table attackerLuaTable;
    std::int32_t _skillId = 0;
    mutable std::shared_ptr<SkillConfigData> _skillConfigData;
    // The ids of the actor who protects a target, and of this target. 0 if nobody is protected.
    std::int64_t _guardId = 0, _guardTargetId = 0;
    std::int32_t _guardSkillId = 0;

    bool _isStart = false;
    bool _isPause = false;
    bool wasDisposed = false;
    List<PauseTimeRecording> _pauseTimeRecordList;
    SkillTimers timers;

    std::int32_t _skillActPlayStep = 0;   ///< current step of the attacker's actions, from 1 on
    std::int32_t _skillShowHurtStep = 0;  ///< current step of the hits, from 1 on
    double _startPlaySkillTime = -1;      ///< real time at which the first action began
    /// True if all actions are over and all actors are back at their positions.
    bool _bActComplete = false;
    bool _bEffComplete = false;       ///< the duration of the skill is over
    bool isActing = false;            ///< the attacker plays the action of the current step
    bool isEffectFlying = false;      ///< the skill's flying effect hasn't landed yet
    bool hasShownHits = false;        ///< a target has been shown as hit
    bool attackerWasAlive = false;    ///< the attacker was alive at some time during the skill
    std::int32_t _camShakeStep = -1;  ///< number of the current camera shake; -1: none

    // How many actors move for the skill. _movePlayerNum counts down while they arrive at their attack
    // positions, and up again while they return.
    std::int32_t _movePlayerNum = 1, _maxMovePlayerNum = 1;
    List<AnimalPlayer> _otherMovePlayerList;  ///< all actors that move, except the attacker
    bool _isMoveBack = false;
    std::shared_ptr<ArriveActionVo> arriveAction;  ///< null while the attacker doesn't walk

    List<AnimalPlayer> affectedActors;  ///< all actors that the skill has affected, each once
    std::vector<std::int64_t> blockPlayerIdList;
    std::optional<engine::Vector3> _camMoveToPoint;
    /// -1 until they are known. Without a flying effect, _flyEffNum stays -1.
    std::int32_t _hurtTimes = -1, _flyEffNum = -1;

    // State of an ultra skill.
    enum class UltraPhase { none, loadingCamera, loadingEffect, playing, over };
    UltraPhase ultraPhase = UltraPhase::none;
    std::shared_ptr<SkillConfigData> ultraSkillConfig;
    std::string cameraAnimationPath;     ///< path of the file with the camera animation
    std::weak_ptr<void> originalEffect;  ///< expires if the effect can't be loaded, see playOriginalEffect()
};

}  // namespace client
