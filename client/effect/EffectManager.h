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
    engine::Vector3 pos;  ///< in hundredths of a world unit
    /// The priority. Requests with 1 are played first: they belong to a fight in the shown scene. 2 is for
    /// all others in that scene, 3 for other scenes.
    std::int32_t sortType;
    std::int32_t skillStep;
    std::int32_t disposeType;
    std::shared_ptr<ThingPlayer> self, target;
    LoadCallback callback;
};

/// One effect that is to be played, maybe after a delay. If the effect's row in the table "tb_effect" has a
/// delay and asks for several copies, one request creates several objects of this type.
struct DelayEffect {
    std::string eid;
    engine::Vector3 pos{};         ///< in hundredths of a world unit
    engine::Vector3 moveTarget{};  ///< where the effect flies to, in the same unit
    engine::Vector3 rotOffset{};   ///< in degrees; if all are 0, the effect has its default rotation
    float time = 0;                ///< the delay in seconds, at speed 1
    std::int32_t skillStep = 0;
    std::int32_t disposeType = -1;
    std::shared_ptr<ThingPlayer> player, target;
    LoadCallback loadedCB;
    double startTime = 0;  ///< real time at which the delay began
    PauseTimer pauseTimer = {};
};

/// Plays all effects of the game. A caller names the actor, the effect's row in "tb_effect", and the target:
///
///     EffectManager::getInstance().playActionEffect(hero, "fly_ember", {}, target);
///
/// The row tells where the effect begins, where it flies to and how many copies there are. Callbacks may call
/// all functions of this class, also disposeAllEffect(). Main thread only.
class EffectManager : public engine::Permanent {
public:
    using Thing = std::shared_ptr<ThingPlayer>;

    static EffectManager& getInstance();

    static constexpr std::int32_t DISPOSE_TYPE_AUTO = -1;  ///< the effect is removed when its time is over
    // Effects of any other type don't end by themselves, see disposeEffectByDisposeType().
    static constexpr std::int32_t DISPOSE_TYPE_GUARD = 0;

    /// Starts the effect in the next fixed step, or after the delay in its row in "tb_effect", at the
    /// position that the row describes. If there is no such position, for example because `target` is null,
    /// the effect starts at `pos`, in hundredths of a world unit.
    void playActionEffect(const Thing& self, const std::string& eid, const engine::Vector3& pos,
                          const Thing& target, std::int32_t skillStep = 0,
                          std::int32_t disposeType = DISPOSE_TYPE_AUTO, const LoadCallback& loadedCB = {});
    /// Starts the effects that have been requested. Called once per fixed step.
    void playCollectedEffect();

    /// Disposes the effects that are attached to this actor.
    void checkDisposeEffectByPlayer(const ThingPlayer& actor);
    void disposeEffectByDisposeType(std::int32_t disposeType);
    /// Disposes all effects, and cancels those that haven't begun yet.
    void disposeAllEffect();

    /// To be called when the speed of the fight has changed.
    void updateAllEffectSpeed();
    /// Pauses or continues all effects, including those that are added during the pause.
    void updateGamePause(bool isPause);

    const std::vector<std::shared_ptr<BaseEffect>>& showingEffects() const { return showingList; }
    /// True if an effect with this id is playing or waiting to be played.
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
    void removeDisposedEffects();
    template <class Condition>
    void disposeEffectsIf(const Condition& shouldDispose);

    std::vector<DelayEffect> delayList;
    std::deque<EffectCollectData> collectList;
    std::vector<std::shared_ptr<BaseEffect>> showingList;  ///< in the order in which they were created
    PauseTimer pauseTimer;
    double pauseTimeAtLastStep = 0;
};

}  // namespace client
