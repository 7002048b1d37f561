#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <functional>

namespace client {

/// The director of the fights: the scripts tell it what to show, and it tells everybody else how. So far it
/// only knows the state of a fight; playing one is still to come. Main thread only.
class FightPlayManager : public engine::Permanent {
public:
    static FightPlayManager& instance();

    /// How fast fights are shown. It stays from one fight to the next.
    float curShowFightPlaySpeed() const { return _curShowFightPlaySpeed; }

    bool isInFight = false;
    /// The player places his team, and the device's movements leave the camera alone.
    bool onSettingTeam() const { return _onSettingTeam; }
    void setOnSettingTeam(bool on) { _onSettingTeam = on; }
    /// A fight of a story, which the scripts stage.
    bool isCartoon() const { return _isCartoon; }
    void setIsCartoon(bool on) { _isCartoon = on; }
    /// 1: the camera circles around it.
    std::int32_t fightViewType() const { return _fightViewType; }
    void setFightViewType(std::int32_t type, std::int32_t sceneId);

    /// Fights are played as they come, never as a whole record. So the number of the shown one is 0.
    std::int32_t curShowRecordId() const { return 0; }

    /// Adds (state 0) or removes (1) a buff of somebody in the scene; any other state adds it unless he has
    /// it. Tests put themselves in its place.
    static std::function<void(std::int64_t roleId, std::int32_t buffId, std::int32_t state,
                              std::int32_t buffUid)>
        updateBuff;

private:
    FightPlayManager() = default;

    float _curShowFightPlaySpeed = 1;
    std::int32_t _fightViewType = 0;
    bool _onSettingTeam = false;
    bool _isCartoon = false;
};

}  // namespace client
