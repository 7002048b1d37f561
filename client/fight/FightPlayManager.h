#pragma once

#include "client/data/FightActionRecords.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace engine::script {
class Function;
class Table;
}  // namespace engine::script

namespace client {

class AnimalPlayer;
class AttackVO;
class ThingPlayer;

/// Plays fights that the game server has computed. The scripts pass the server's results to this class, and
/// it controls the actors, effects, sounds and the camera. A unit is an actor of the current scene. Functions
/// with a unit's id do nothing if the scene has no such unit, or if it can't fight. Main thread only.
class FightPlayManager : public engine::Permanent {
public:
    static FightPlayManager& instance();

    // Skills.
    /// Starts a skill now, or at the end of the current pause. Other skills that are playing continue.
    bool playAction(const std::shared_ptr<AttackVO>& skill);
    /// The skill that was started last, even if it is already over.
    const std::shared_ptr<AttackVO>& curAttackVo() const { return _curAttackVo; }
    /// Ends the skill that was started last.
    void cleanAttackVo();
    /// Ends all skills, effects and sounds of a fight. If the fight is paused, ends the pause, too.
    void exitFight();
    /// Calls exitFight(), and resets the camera and the state of the fight.
    void resetAtLogout();

    // Speed and pauses.
    /// Sets the speed of this fight and of all later ones: 2 is twice as fast as normal. 0 and negative
    /// values are ignored.
    void setFightPlaySpeed(float speed);
    float curShowFightPlaySpeed() const { return _curShowFightPlaySpeed; }
    /// Pauses or resumes the time of the game.
    void updateGamePause(bool isPause);

    // Actions and effects of a unit that don't belong to a skill.
    /// The action types are in FightConst, from FIGHT_ACTION_TYPE_2 on.
    bool playAction(std::int64_t uid, std::int32_t actionType, std::int64_t value, std::int32_t flag,
                    std::int64_t changeHp);
    void playHurtVo(const FightHurtVo& hurtVo);
    void playActionEffect(std::int64_t uid, const std::string& effectId);
    /// Plays the action DEBUT, with which a unit enters the fight, and the effect `effectId` unless that is
    /// empty. At the end, callback(table, uid) is called.
    void playEnterAction(std::int64_t uid, const std::string& effectId, const engine::script::Table& table,
                         const engine::script::Function& callback);
    /// Adds a buff to a unit (state 0) or removes it (state 1). Any other state adds the buff if the unit
    /// doesn't have it yet. This is a variable, so that tests can replace the function.
    static std::function<void(std::int64_t roleId, std::int32_t buffId, std::int32_t state,
                              std::int32_t buffUid)>
        updateBuff;

    // During an ultra skill, a 3D stage replaces the scene. These functions may be called in any order, and
    // more than once.
    using Unit = std::shared_ptr<AnimalPlayer>;
    using HurtListPointer = std::shared_ptr<FightHurtListVo::HurtList>;
    void showHideUltraSpace(bool isShown);
    /// If the scene were hidden before the stage is loaded, the player would see only an empty sky.
    void hideSceneWhenStageLoaded();
    /// Hides all living units except the attacker and the targets in `hurtList`, which may be null. If
    /// another skill has hidden the attacker or a target, it becomes visible again.
    void hideAllUnitExceptSelf(const Unit& attacker, const HurtListPointer& hurtList);
    /// Like hideAllUnitExceptSelf(), but the targets of earlier calls stay visible, too, until
    /// revertHideUnit() is called.
    void hideOtherTargetUnits(const Unit& attacker, const HurtListPointer& hurtList);
    void revertHideUnit();
    /// Ends the animation that moves the camera during an ultra skill.
    void exitUltraCam();
    void exitUltraSpace();

    // State of the fight, which other classes use.
    bool isInFight = false;
    /// True while the player arranges his team. CameraControl::setGyroEnable() doesn't switch the gyroscope
    /// on then.
    bool onSettingTeam() const { return _onSettingTeam; }
    void setOnSettingTeam(bool isOn) { _onSettingTeam = isOn; }
    /// True in a fight that the scripts show as part of a story.
    bool isCartoon() const { return _isCartoon; }
    void setIsCartoon(bool isOn) { _isCartoon = isOn; }
    /// How the camera shows the fight. 0: normal. 1: the camera swings from side to side around the fight.
    std::int32_t fightViewType() const { return _fightViewType; }
    void setFightViewType(std::int32_t type, std::int32_t sceneId);

    /// The id of the recorded fight that is playing. Always 0, because the scripts pass the skills of a fight
    /// one by one and never a whole recorded fight.
    std::int32_t curShowRecordId() const { return 0; }

private:
    FightPlayManager() = default;

    void endSkills(const std::vector<std::shared_ptr<AttackVO>>& skills);
    void updateCameraAnimationSpeed() const;
    void hideUnitsExcept(const Unit& attacker, const std::set<std::int64_t>& targetIds);
    void checkUltraStageLoaded(float deltaTime);

    std::shared_ptr<AttackVO> _curAttackVo;
    std::vector<std::shared_ptr<AttackVO>>
        playingSkills;  ///< skills in the order of their start; some may be over
    float _curShowFightPlaySpeed = 1;

    std::shared_ptr<ThingPlayer> ultraStage;
    std::vector<Unit> hiddenUnits;      ///< units that an ultra skill has hidden
    std::set<std::int64_t> hurtListId;  ///< ids of the targets that hideOtherTargetUnits() keeps visible

    std::int32_t _fightViewType = 0;
    bool _onSettingTeam = false;
    bool _isCartoon = false;
};

}  // namespace client
