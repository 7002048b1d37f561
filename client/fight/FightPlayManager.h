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

/// The director of the fights: the scripts hand it what the game server has decided, and it tells actors,
/// effects, sounds and camera. Units are known by their ids in the shown scene; one who isn't there or can't
/// fight is passed over. Main thread only.
class FightPlayManager : public engine::Permanent {
public:
    static FightPlayManager& instance();

    // Skills.
    /// Plays it from now on, or from the end of a pause on. Others that still play go on.
    bool playAction(const std::shared_ptr<AttackVO>& avo);
    /// The latest one, also when it is over.
    const std::shared_ptr<AttackVO>& curAttackVo() const { return _curAttackVo; }
    /// Ends that one.
    void cleanAttackVo();
    /// Nothing of a fight goes on, not even a pause.
    void exitFight();
    /// The player leaves the game, and the next one finds no trace of a fight.
    void leaveGame();

    // Time.
    /// Times as fast as usual. It stays from one fight to the next; 0 and below change nothing.
    void setFightPlaySpeed(float speed);
    float curShowFightPlaySpeed() const { return _curShowFightPlaySpeed; }
    /// Stops the time of the game.
    void updateGamePause(bool isPause);

    // What else happens to somebody.
    /// See FightConst::FIGHT_ACTION_TYPE_2.
    bool playAction(std::int64_t uid, std::int32_t actionType, std::int64_t value, std::int32_t flag,
                    std::int64_t changeHp);
    void playHurtVo(const FightHurtVo& hurtVo);
    void playActionEffect(std::int64_t uid, const std::string& eid);
    /// He comes into the fight, perhaps with an effect; at the end the function is called with its table.
    void playEnterAction(std::int64_t uid, const std::string& eid, const engine::script::Table& table,
                         const engine::script::Function& fun);
    /// Adds (state 0) or removes (1) a buff of somebody in the scene; any other state adds it unless he has
    /// it. Tests put themselves in its place.
    static std::function<void(std::int64_t roleId, std::int32_t buffId, std::int32_t state,
                              std::int32_t buffUid)>
        updateBuff;

    // The stage of the large skills. All of this may come in any order, and more than once.
    using Unit = std::shared_ptr<AnimalPlayer>;
    using Hurts = std::shared_ptr<FightHurtListVo::HurtList>;
    void showHideUltraSpace(bool show);
    /// As soon as that space is there, or one would see an empty sky.
    void hideScene();
    /// Whoever lives, but the attacker and those who are hit, who come back if another skill has hidden them.
    /// There may be none.
    void hideAllUnitExceptSelf(const Unit& attacker, const Hurts& hurtList);
    /// The same, and those who are hit stay until revertHideUnit(), also the dead.
    void hideOtherTargetUnits(const Unit& attacker, const Hurts& hurtList);
    void revertHideUnit();
    /// The camera is free again.
    void exitUltraCam();
    void exitUltraSpace();

    // What many ask.
    bool isInFight = false;
    /// The player places his team, and the device's movements leave the camera alone.
    bool onSettingTeam() const { return _onSettingTeam; }
    void setOnSettingTeam(bool on) { _onSettingTeam = on; }
    /// A fight of a story, which the scripts stage.
    bool isCartoon() const { return _isCartoon; }
    void setIsCartoon(bool on) { _isCartoon = on; }
    /// 1: the camera swings to and fro around it.
    std::int32_t fightViewType() const { return _fightViewType; }
    void setFightViewType(std::int32_t type, std::int32_t sceneId);

    /// Fights are played as they come, never as a whole record. So the number of the shown one is 0.
    std::int32_t curShowRecordId() const { return 0; }

private:
    FightPlayManager() = default;

    void endAll(const std::vector<std::shared_ptr<AttackVO>>& skills);
    void setCameraSpeed() const;
    void showOnly(const Unit& attacker, const std::set<std::int64_t>& targets);
    void awaitUltraSpace(float deltaTime);

    std::shared_ptr<AttackVO> _curAttackVo;
    std::vector<std::shared_ptr<AttackVO>> playing;  ///< in their order, and some that are over
    float _curShowFightPlaySpeed = 1;

    std::shared_ptr<ThingPlayer> ultraSpace;
    std::vector<Unit> hidden;           ///< by a large skill
    std::set<std::int64_t> hurtListId;  ///< who is hit on its stage

    std::int32_t _fightViewType = 0;
    bool _onSettingTeam = false;
    bool _isCartoon = false;
};

}  // namespace client
