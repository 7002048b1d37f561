#pragma once

#include "client/effect/BaseEffect.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// Somebody wants to see an effect.
struct EffectCollectData {
    std::string eid;
    engine::Vector3 pos;  ///< in hundredths of a unit of the scene
    /// What the player sees comes first: 1 in the shown scene and in a fight, 2 in the shown scene, 3
    /// elsewhere.
    std::int32_t sortType;
    std::int32_t skillStep;
    std::int32_t disposeType;
    std::shared_ptr<ThingPlayer> self, target;
    LoadCallback callback;
};

/// What a row makes of such a wish: one or several, which may have to wait.
struct DelayEffect {
    std::string eid;
    engine::Vector3 pos{};         ///< in hundredths of a unit of the scene
    engine::Vector3 moveTarget{};  ///< likewise
    engine::Vector3 rotOffset{};   ///< degrees; none is the usual rotation
    float time = 0;                ///< seconds that it waits, at speed 1
    std::int32_t skillStep = 0;
    std::int32_t disposeType = -1;
    std::shared_ptr<ThingPlayer> player, target;
    LoadCallback loadedCB;
    double startTime = 0;  ///< since then it has waited
    PausedTime pauses = {};
};

/// Plays every effect of the game. Whoever wants one tells its row of "tb_effect", by whom and for whom:
///
///     EffectManager::getInstance().playActionEffect(hero, "fly_ember", {}, target);
///
/// The row tells where it begins, where it flies to and how many copies there are. Callbacks may use all of
/// this, also to leave the fight. Main thread only.
class EffectManager : public engine::Permanent {
public:
    using Thing = std::shared_ptr<ThingPlayer>;

    static EffectManager& getInstance();

    static constexpr std::int32_t DISPOSE_TYPE_AUTO = -1;  ///< it goes when its time is over
    // All others stay until somebody disposes them by this number.
    static constexpr std::int32_t DISPOSE_TYPE_GUARD = 0;

    /// It comes in the next fixed step. A place in hundredths counts only where the row knows no other.
    void playActionEffect(const Thing& self, const std::string& eid, const engine::Vector3& pos,
                          const Thing& target, std::int32_t step = 0,
                          std::int32_t disposeType = DISPOSE_TYPE_AUTO, const LoadCallback& loadedCB = {});
    /// Once per fixed step.
    void playCollectedEffect();

    /// Those that hang on this thing go with it.
    void checkDisposeEffectByPlayer(const ThingPlayer& s);
    void disposeEffectByDisposeType(std::int32_t disposeType);
    /// With those that are still to come.
    void disposeAllEffect();

    /// The fight has another speed.
    void updateAllEffectSpeed();
    /// Also for all that come during the pause.
    void updateGamePause(bool isPause);

    const std::vector<std::shared_ptr<BaseEffect>>& showing() const { return showingList; }
    /// One with this id shows, or is still to come.
    bool hasEffect(const std::string& eid) const;

private:
    EffectManager() = default;

    void play(const EffectCollectData& request);
    void _showActionEffect(const DelayEffect& effect);
    static std::shared_ptr<BaseEffect> createSkillEffect(const EffectConfigData& row, const std::string& eId);
    void addShowingEffect(const std::shared_ptr<BaseEffect>& effect);
    void addDelayEffect(DelayEffect effect);
    void onCheckEffectDispose(float deltaTime);
    void onDelayEffect(float deltaTime);
    void forgetDisposed();
    template <class Condition>
    void disposeIf(const Condition& goes);

    std::vector<DelayEffect> delayList;
    std::deque<EffectCollectData> collectList;
    std::vector<std::shared_ptr<BaseEffect>> showingList;  ///< in the order in which they were made
    PausedTime pauses;
    double pausedAtLastStep = 0;
};

}  // namespace client
