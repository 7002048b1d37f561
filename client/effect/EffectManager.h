#pragma once

#include "client/effect/BaseEffect.h"

#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// A request to play an effect.
struct EffectCollectData {
    std::string eid;
    engine::Vector3 pos;  ///< in hundredths of a unit of the scene
    /// The order of playing: 1 in a fight of the shown scene, 2 elsewhere in that scene, 3 in other scenes.
    std::int32_t sortType;
    std::int32_t skillStep;
    std::int32_t disposeType;
    std::shared_ptr<ThingPlayer> self, target;
    LoadCallback callback;
};

/// One effect of a request. Its row of "tb_effect" may ask for several copies, and for a delay.
struct DelayEffect {
    std::string eid;
    engine::Vector3 pos{};         ///< in hundredths of a unit of the scene
    engine::Vector3 moveTarget{};  ///< likewise
    engine::Vector3 rotOffset{};   ///< degrees; all 0 is the usual rotation
    float time = 0;                ///< seconds that it waits, at speed 1
    std::int32_t skillStep = 0;
    std::int32_t disposeType = -1;
    std::shared_ptr<ThingPlayer> player, target;
    LoadCallback loadedCB;
    double startTime = 0;  ///< since then it has waited
    PausedTime pauses = {};
};

/// Plays all effects of the game. A caller names the actor, the effect's row of "tb_effect", and the target:
///
///     EffectManager::getInstance().playActionEffect(hero, "fly_ember", {}, target);
///
/// The row tells where the effect begins, where it flies to and how many copies there are. Callbacks may call
/// all functions of this class, also disposeAllEffect(). Main thread only.
class EffectManager : public engine::Permanent {
public:
    using Thing = std::shared_ptr<ThingPlayer>;

    static EffectManager& getInstance();

    static constexpr std::int32_t DISPOSE_TYPE_AUTO = -1;  ///< it goes when its time is over
    // All others stay until somebody disposes them by this number.
    static constexpr std::int32_t DISPOSE_TYPE_GUARD = 0;

    /// The effect begins in the next fixed step, where its row wants it. `pos`, in hundredths of a unit of
    /// the scene, is used when that can't be found out, for instance without a target.
    void playActionEffect(const Thing& self, const std::string& eid, const engine::Vector3& pos,
                          const Thing& target, std::int32_t step = 0,
                          std::int32_t disposeType = DISPOSE_TYPE_AUTO, const LoadCallback& loadedCB = {});
    /// Once per fixed step.
    void playCollectedEffect();

    /// Disposes the effects that hang on this thing.
    void checkDisposeEffectByPlayer(const ThingPlayer& s);
    void disposeEffectByDisposeType(std::int32_t disposeType);
    /// Also cancels the effects that haven't begun yet.
    void disposeAllEffect();

    /// To be called when the speed of the fight has changed.
    void updateAllEffectSpeed();
    /// Also pauses the effects that are added during the pause.
    void updateGamePause(bool isPause);

    const std::vector<std::shared_ptr<BaseEffect>>& showing() const { return showingList; }
    /// Whether an effect with this id is playing or still to come.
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
