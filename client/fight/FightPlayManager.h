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

/// Plays the fights. The scripts pass it what the game server has computed, and it controls the actors,
/// effects, sounds and the camera. A unit is an actor of the current scene, named by its id. Calls for a unit
/// that isn't there or can't fight do nothing. Main thread only.
class FightPlayManager : public engine::Permanent {
public:
    static FightPlayManager& instance();

    // Skills.
    /// Begins a skill now, or at the end of a pause. Other skills that are playing go on.
    bool playAction(const std::shared_ptr<AttackVO>& avo);
    /// The latest skill, also when it is over.
    const std::shared_ptr<AttackVO>& curAttackVo() const { return _curAttackVo; }
    /// Ends the latest skill.
    void cleanAttackVo();
    /// Ends all skills, effects and sounds of a fight, and also a pause.
    void exitFight();
    /// Called at the logout. Calls exitFight(), and resets the camera and the state of the fight.
    void leaveGame();

    // Time.
    /// 2 is twice as fast as usual. The speed stays for the next fights. 0 and below change nothing.
    void setFightPlaySpeed(float speed);
    float curShowFightPlaySpeed() const { return _curShowFightPlaySpeed; }
    /// Stops the time of the game, or lets it go on.
    void updateGamePause(bool isPause);

    // What happens to a unit outside a skill.
    /// The action types are in FightConst, from FIGHT_ACTION_TYPE_2 on.
    bool playAction(std::int64_t uid, std::int32_t actionType, std::int64_t value, std::int32_t flag,
                    std::int64_t changeHp);
    void playHurtVo(const FightHurtVo& hurtVo);
    void playActionEffect(std::int64_t uid, const std::string& eid);
    /// Plays the entrance of a unit, with the effect `eid` unless that is empty. At the end, fun(table, uid)
    /// is called.
    void playEnterAction(std::int64_t uid, const std::string& eid, const engine::script::Table& table,
                         const engine::script::Function& fun);
    /// Adds (state 0) or removes (1) a buff of a unit. Any other state adds it unless the unit has it. Tests
    /// replace this function.
    static std::function<void(std::int64_t roleId, std::int32_t buffId, std::int32_t state,
                              std::int32_t buffUid)>
        updateBuff;

    // The stage of the large skills. These functions may be called in any order, and more than once.
    using Unit = std::shared_ptr<AnimalPlayer>;
    using Hurts = std::shared_ptr<FightHurtListVo::HurtList>;
    void showHideUltraSpace(bool show);
    /// Hides the scene once the space of the large skill is loaded. Before that, only an empty sky would
    /// remain.
    void hideScene();
    /// Hides all living units but the attacker and those who are hit. These are shown again if another skill
    /// has hidden them. `hurtList` may be null.
    void hideAllUnitExceptSelf(const Unit& attacker, const Hurts& hurtList);
    /// The same, but the units that earlier calls have named stay, too, until revertHideUnit().
    void hideOtherTargetUnits(const Unit& attacker, const Hurts& hurtList);
    void revertHideUnit();
    /// Ends the animation that moves the camera.
    void exitUltraCam();
    void exitUltraSpace();

    // The state of the fight, for other code.
    bool isInFight = false;
    /// True while the player arranges his team. The gyroscope doesn't move the camera then.
    bool onSettingTeam() const { return _onSettingTeam; }
    void setOnSettingTeam(bool on) { _onSettingTeam = on; }
    /// True in a fight that the scripts show as part of a story.
    bool isCartoon() const { return _isCartoon; }
    void setIsCartoon(bool on) { _isCartoon = on; }
    /// 1: the camera swings to and fro around the fight.
    std::int32_t fightViewType() const { return _fightViewType; }
    void setFightViewType(std::int32_t type, std::int32_t sceneId);

    /// The id of the fight record that is shown. Always 0, because skills are played one by one, never as a
    /// whole record.
    std::int32_t curShowRecordId() const { return 0; }

private:
    FightPlayManager() = default;

    void endAll(const std::vector<std::shared_ptr<AttackVO>>& skills);
    void setCameraSpeed() const;
    void showOnly(const Unit& attacker, const std::set<std::int64_t>& targets);
    void awaitUltraSpace(float deltaTime);

    std::shared_ptr<AttackVO> _curAttackVo;
    std::vector<std::shared_ptr<AttackVO>> playing;  ///< skills in the order of their start; some may be over
    float _curShowFightPlaySpeed = 1;

    std::shared_ptr<ThingPlayer> ultraSpace;
    std::vector<Unit> hidden;           ///< by a large skill
    std::set<std::int64_t> hurtListId;  ///< who is hit on the stage of a large skill

    std::int32_t _fightViewType = 0;
    bool _onSettingTeam = false;
    bool _isCartoon = false;
};

}  // namespace client
