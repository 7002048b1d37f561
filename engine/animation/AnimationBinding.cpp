#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace engine {
namespace {

/// A clip of a ClipPlayer, as scripts use it.
struct PlayedClip : Shared {
    PlayedClip(const Handle<ClipPlayer>& player, Handle<AnimationClip> clip) : player(player), clip(clip) {}

    /// Null if the ClipPlayer was destroyed, or doesn't have this clip any more.
    ClipPlayerBase::State* state() const {
        if (!player) return nullptr;
        const auto found = std::ranges::find(player->states, clip, &ClipPlayerBase::State::clip);
        return found == player->states.end() ? nullptr : &*found;
    }
    float speed() const { return state() ? state()->speed : 0; }
    void speed(float speed) {
        if (state()) state()->speed = speed;
    }
    ClipPlayerBase::WrapMode wrapMode() const {
        return state() && state()->loops ? ClipPlayerBase::WrapMode::loop : ClipPlayerBase::WrapMode::once;
    }
    void wrapMode(ClipPlayerBase::WrapMode wrap) {
        if (state()) state()->loops = wrap == ClipPlayerBase::WrapMode::loop;
    }

    Handle<ClipPlayer> player;
    Handle<AnimationClip> clip;
};

std::shared_ptr<PlayedClip> findClip(ClipPlayer& player, const std::string& name) {
    for (const ClipPlayerBase::State& state : player.states)
        if (state.clip && state.clip->name() == name) return make<PlayedClip>(player, state.clip);
    return nullptr;
}

// Scripts may pass these values, but they have no effect: a new clip always replaces the current one at once.
enum class ClipBlendMode : std::int32_t { blend, add };
enum class ClipQueueMode : std::int32_t { afterOthers, now };
enum class ClipStopMode : std::int32_t { sameLayer, all };

}  // namespace

void bindAnimator(const script::Module& module) {
    module.bindClass<Animator, Component>("Animator")
        .field<&Animator::speed>("speed")
        .field<&Animator::keepsState>("keepsState")
        .getter<&Animator::parameterCount>("parameterCount")
        .method<static_cast<std::int32_t (Animator::*)(std::string_view) const>(&Animator::integerParameter)>(
            "getInteger")
        .method<static_cast<void (Animator::*)(std::string_view, std::int32_t)>(&Animator::integerParameter)>(
            "setInteger")
        .method<&Animator::trigger>("trigger")
        .method<&Animator::advance>("advance")
        .method<[](Animator& animator, const std::string& state, std::optional<std::int32_t> layer,
                   std::optional<float> time) {
            animator.play(state, layer.value_or(-1), time.value_or(0));
        }>("play")
        .method<&Animator::restart>("restart")
        // These values never change: an Animator is always initialised, also animates objects that no camera
        // sees, and has no root motion.
        .getter<[](const Animator&) { return true; }>("isInitialised")
        .getter<[](const Animator&) { return true; }>("animatesUnseen")
        .accessors<[](const Animator&) { return false; }, [](Animator&, bool) {}>("rootMotion")
        .getter<[](Animator& animator) { return animator.progress().normalizedTime; }>("time")
        .getter<[](Animator& animator) { return animator.progress().pathHash; }>("path");
}

void bindOldAnimation(const script::Module& module) {
    module.bindClass<ClipPlayer, Component>("OldAnimation")
        .method<[](ClipPlayer& player, const std::string& clip, std::optional<std::int32_t>) {
            return player.play(clip);
        }>("play")
        .method<&findClip>("state")
        .method<[](ClipPlayer& player) { player.stop(); }>("stop")
        .getter<[](const ClipPlayer& player) { return player.isPlaying(); }>("isPlaying")
        .setter<[](ClipPlayer& player, float speed) {
            for (ClipPlayerBase::State& state : player.states) state.speed = speed;
        }>("speed");
}

void bindAnimationClip(const script::Module& module) {
    module.bindClass<AnimationClip, Tracked>("AnimationClip")
        .getter<[](const AnimationClip& clip) { return clip.name(); }>("name")
        .getter<[](const AnimationClip& clip) { return clip.length; }>("length");
}

void bindAnimationState(const script::Module& module) {
    module.bindClass<PlayedClip>("AnimationState")
        .getter<[](const PlayedClip& played) { return played.clip; }>("clip")
        .property<float, &PlayedClip::speed, &PlayedClip::speed>("speed")
        .property<ClipPlayerBase::WrapMode, &PlayedClip::wrapMode, &PlayedClip::wrapMode>("wrapMode");
}

void bindWrapMode(const script::Module& module) {
    module.bindEnumeration<ClipPlayerBase::WrapMode>("WrapMode")
        .value("once", ClipPlayerBase::WrapMode::once)
        .value("loop", ClipPlayerBase::WrapMode::loop);
}

void bindAnimationBlend(const script::Module& module) {
    module.bindEnumeration<ClipBlendMode>("AnimationBlend")
        .value("blend", ClipBlendMode::blend)
        .value("add", ClipBlendMode::add);
}

void bindQueueMode(const script::Module& module) {
    module.bindEnumeration<ClipQueueMode>("QueueMode")
        .value("afterOthers", ClipQueueMode::afterOthers)
        .value("now", ClipQueueMode::now);
}

void bindPlayMode(const script::Module& module) {
    module.bindEnumeration<ClipStopMode>("PlayMode")
        .value("sameLayer", ClipStopMode::sameLayer)
        .value("all", ClipStopMode::all);
}

}  // namespace engine
