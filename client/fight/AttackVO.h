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

/// One use of a skill in a fight that is played back. The scripts make it, tell it who hits whom and what
/// comes of that, and hand it to FightPlayManager::playAction(). From then on it plays itself: the attacker
/// goes where the skill wants him and acts step by step, the hits come at their times, everybody goes home,
/// and the attacker's table hears "completeFightAct". The scripts wait for that, so it always comes, whoever
/// is missing, dies or can't be seen.
///
/// After dispose() every call does nothing: units, effects and loads may still answer then.
///
/// Places are those of the fight stage, a hundred to a unit of the scene. The skill's times are frames, 30 in
/// a second, at the speed at which fights are shown. Main thread only.
class AttackVO : public engine::Shared {
public:
    using Unit = std::shared_ptr<AnimalPlayer>;
    template <class T>
    using List = std::vector<std::shared_ptr<T>>;

    // What the scripts tell it, the scene first: that is where it looks for everybody.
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
    List<FightBuffVo> beforeTriggerBuffVoList;  ///< that come before the skill
    List<FightBuffVo> triggerBuffVoList;        ///< and after its hits
    List<FightEnergyVo> energyVoList;
    /// Somebody steps in for one of the targets, see FightHurtVo::setGuardData().
    void setGuardData(std::int64_t guardId, std::int64_t guardTargetId, std::int32_t guardSkillId);

    /// In a pause it starts when that is over, by another call.
    virtual void start();
    virtual void updateGamePause(bool isPause);
    virtual void dispose();
    bool isDisposed() const { return hasGone; }

    // What its actors and effects tell it.
    virtual void onActAttack();      ///< the moment of the action that counts
    virtual void onActEnd();         ///< the action is over
    virtual void onActEffMoveEnd();  ///< the flying effect has landed
    void onActEffEnd();              ///< all effects have had their time
    void playerMoveToEndCallBcak();  ///< somebody is where the skill wants him, or at home again

    // What others ask.
    virtual std::shared_ptr<SkillConfigData> skillConfigData() const;
    std::int64_t guardId() const { return _guardId; }
    std::int64_t guardTargetId() const { return _guardTargetId; }
    std::int32_t guardSkillId() const { return _guardSkillId; }
    Unit targetPlayer() const;       ///< the main target; null when there is none
    Unit guardTargetPlayer() const;  ///< who is guarded
    /// Where the attacker goes for this target in the present step.
    engine::Vector3 getTargetPoint(const Unit& targetPlayer) const;
    engine::Vector3 targetPoint() const { return getTargetPoint(targetPlayer()); }
    /// Where the camera could look, in units of the scene. It stays as it was when it was first asked for.
    engine::Vector3 camMoveToPoint();
    /// Seconds from one real time to another without the pauses that are over.
    double getDeltaTime(double nowTime, double startTime) const;
    /// How many times it hits, each in a step of its own.
    std::int32_t hurtTimes();
    /// The attacker still acts, and goes home after it.
    bool bringsHome() const { return !_bActComplete; }

    /// The next step of the skill; behind the last one everybody goes home.
    void playSkillAct();
    /// Whoever stands between the camera and the only target fades until the skill is over. Once.
    void castRayToHideBlockUnit();
    bool isCastRayEnd = false;

    // The large skills have a stage and a camera of their own, see AttackVOUltra.cpp.
    virtual void playUltraSkill();
    virtual void exitUltraCam();
    virtual void exitUltraSpace();
    /// Whichever has the camera gives it back: another one begins, or another scene has come.
    static void takeCameraBack();

protected:
    /// Of the step that is shown next; null when there are none.
    virtual std::shared_ptr<FightHurtListVo::HurtList> nextHurts() const;
    virtual bool isPause() const { return _isPause; }

    // One after the other. Each may answer late or more than once.
    virtual void animaControllerLoaded(LoadRequest& request, const engine::Value& param);
    virtual void animaControllerLoadError(LoadRequest& request);
    virtual void playOriginalEffect();
    virtual void OriginalLoadedCallback();
    virtual void handleCamAnimator(const engine::Handle<engine::AnimatorController>& controller);
    /// The stage is there, and the skill begins on it.
    virtual void beginOnUltraStage();
    /// Undoes what is left of all that, also of what is still loading. Harmless otherwise.
    void leaveUltra();

    Held<ControllerLoadParam> res;

private:
    /// Something that comes so many frames after it was asked for.
    struct Wait {
        double startTime = -1;  ///< real time; -1 is never
        double time = 0;        ///< seconds at speed 1
    };
    struct Waits {
        Wait shout, act, hit, hurt, playEnd, moveBack;
        Wait showUltraTargets, exitUltraCam, exitUltraSpace;
    };
    static void begin(Wait& wait, float frames);

    /// It has an attacker who can act.
    bool isPlaying() const;
    void playSkillFrameScript(float deltaTime);
    void playWhatIsDue();
    void shakeCamera(double now, float speed);
    void stopShaking();
    void shout();
    void checkWaitsInVain();
    bool isWaiting() const;
    void checkComplete();
    void playWhatIsLeft();
    /// Nothing more will come by itself, so all that is left comes now.
    void completeNow();
    Unit unitOf(std::int64_t id) const;

    // Movement and acts, see AttackVOActs.cpp.
    void skillPlayPreInfo();
    void otherMovePoint();
    void otherMoveBackPoint();
    void moveToDefaultPos();
    void beginFirstAct();
    void playAtkAction();
    bool hearsOfItsActs() const;
    bool willActEnd() const;
    void endActNow();
    /// The skill hits when that lands.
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
    /// From a step on, counted from 0, to the last one.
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
    void freeCamera();
    /// Brings the targets back that are hit on the stage.
    void showUltraTargets();

    std::int64_t _attackerId = 0;
    Unit _attackPlayer;
    engine::script::Table attackerTable;  ///< hears of the end, also when he has been removed
    std::int32_t _skillId = 0;
    mutable std::shared_ptr<SkillConfigData> _skillConfigData;
    std::int64_t _guardId = 0, _guardTargetId = 0;
    std::int32_t _guardSkillId = 0;

    bool _isStart = false;
    bool _isPause = false;
    bool hasGone = false;
    List<PauseTimeRecording> _pauseTimeRecordList;
    Waits waits;

    std::int32_t _skillActPlayStep = 0;   ///< from 1 on
    std::int32_t _skillShowHurtStep = 0;  ///< likewise, of the hits
    double _startPlaySkillTime = -1;      ///< real time at which the first act began
    bool _bActComplete = false;           ///< all acts are over, and everybody is at home
    bool _bEffComplete = false;           ///< the skill's time is over
    bool isActing = false;                ///< the attacker does what the present step wants
    bool flies = false;                   ///< its flying effect hasn't landed yet
    bool hasHit = false;                  ///< somebody has been shown as hit
    bool hasLived = false;                ///< the attacker, who may have fallen since
    std::int32_t _camShakeStep = -1;      ///< -1: it wants no shake

    // Whoever moves: all count down until they are in place, and up until they are at home.
    std::int32_t _movePlayerNum = 1, _maxMovePlayerNum = 1;
    List<AnimalPlayer> _otherMovePlayerList;  ///< besides the attacker
    bool _isMoveBack = false;
    std::shared_ptr<ArriveActionVo> walksFor;  ///< the attacker, who is on his way

    List<AnimalPlayer> hurtPlayerList;  ///< whom it has touched in any way, each once
    std::vector<std::int64_t> blockPlayerIdList;
    std::optional<engine::Vector3> _camMoveToPoint;
    std::int32_t _hurtTimes = -1, _flyEffNum = -1;  ///< -1 until they are known

    // The stage of a large skill.
    enum class Ultra { none, loadsCamera, loadsEffect, on, over };
    Ultra ultra = Ultra::none;
    std::shared_ptr<SkillConfigData> ultraSkill;
    std::string controllerPath;          ///< of the file that moves the camera
    std::weak_ptr<void> originalEffect;  ///< gone when the effect is
};

}  // namespace client
