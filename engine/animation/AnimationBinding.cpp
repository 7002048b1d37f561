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

    /// Null if the player was destroyed, or doesn't have this clip any more.
    ClipPlaying::State* state() const {
        if (!player) return nullptr;
        const auto found = std::ranges::find(player->states, clip, &ClipPlaying::State::clip);
        return found == player->states.end() ? nullptr : &*found;
    }
    float speed() const { return state() ? state()->speed : 0; }
    void speed(float speed) {
        if (state()) state()->speed = speed;
    }
    ClipPlaying::Wrap wrapMode() const {
        return state() && state()->loops ? ClipPlaying::Wrap::loop : ClipPlaying::Wrap::once;
    }
    void wrapMode(ClipPlaying::Wrap wrap) {
        if (state()) state()->loops = wrap == ClipPlaying::Wrap::loop;
    }

    Handle<ClipPlayer> player;
    Handle<AnimationClip> clip;
};

std::shared_ptr<PlayedClip> clipOf(ClipPlayer& player, const std::string& name) {
    for (const ClipPlaying::State& state : player.states)
        if (state.clip && state.clip->name() == name) return make<PlayedClip>(player, state.clip);
    return nullptr;
}

// Scripts may pass these values, but they have no effect: a new clip always replaces the current one at once.
enum class ClipBlend : std::int32_t { blend, add };
enum class ClipQueue : std::int32_t { afterOthers, now };
enum class ClipStop : std::int32_t { sameLayer, all };

}  // namespace

void bindAnimator(const script::Module& module) {
    module.bindClass<Animator, Component>("Animator")
        .field<&Animator::speed>("speed")
        .field<&Animator::keepsState>("keepsState")
        .readOnlyBy<&Animator::parameterCount>("parameterCount")
        .method<static_cast<std::int32_t (Animator::*)(std::string_view) const>(&Animator::integer)>(
            "getInteger")
        .method<static_cast<void (Animator::*)(std::string_view, std::int32_t)>(&Animator::integer)>(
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
        .readOnlyBy<[](const Animator&) { return true; }>("isInitialised")
        .readOnlyBy<[](const Animator&) { return true; }>("animatesUnseen")
        .propertyBy<[](const Animator&) { return false; }, [](Animator&, bool) {}>("rootMotion")
        .readOnlyBy<[](Animator& animator) { return animator.progress().time; }>("time")
        .readOnlyBy<[](Animator& animator) { return animator.progress().path; }>("path");
}

void bindOldAnimation(const script::Module& module) {
    module.bindClass<ClipPlayer, Component>("OldAnimation")
        .method<[](ClipPlayer& player, const std::string& clip, std::optional<std::int32_t>) {
            return player.play(clip);
        }>("play")
        .method<&clipOf>("state")
        .method<[](ClipPlayer& player) { player.stop(); }>("stop")
        .readOnlyBy<[](const ClipPlayer& player) { return player.isPlaying(); }>("isPlaying")
        // Sets the speed of all clips of the player.
        .writeOnlyBy<[](ClipPlayer& player, float speed) {
            for (ClipPlaying::State& state : player.states) state.speed = speed;
        }>("speed");
}

void bindAnimationClip(const script::Module& module) {
    module.bindClass<AnimationClip, Tracked>("AnimationClip")
        .readOnlyBy<[](const AnimationClip& clip) { return clip.name(); }>("name")
        .readOnlyBy<[](const AnimationClip& clip) { return clip.length; }>("length");
}

void bindAnimationState(const script::Module& module) {
    module.bindClass<PlayedClip>("AnimationState")
        .readOnlyBy<[](const PlayedClip& played) { return played.clip; }>("clip")
        .property<float, &PlayedClip::speed, &PlayedClip::speed>("speed")
        .property<ClipPlaying::Wrap, &PlayedClip::wrapMode, &PlayedClip::wrapMode>("wrapMode");
}

void bindWrapMode(const script::Module& module) {
    module.bindEnumeration<ClipPlaying::Wrap>("WrapMode")
        .value("once", ClipPlaying::Wrap::once)
        .value("loop", ClipPlaying::Wrap::loop);
}

void bindAnimationBlend(const script::Module& module) {
    module.bindEnumeration<ClipBlend>("AnimationBlend")
        .value("blend", ClipBlend::blend)
        .value("add", ClipBlend::add);
}

void bindQueueMode(const script::Module& module) {
    module.bindEnumeration<ClipQueue>("QueueMode")
        .value("afterOthers", ClipQueue::afterOthers)
        .value("now", ClipQueue::now);
}

void bindPlayMode(const script::Module& module) {
    module.bindEnumeration<ClipStop>("PlayMode")
        .value("sameLayer", ClipStop::sameLayer)
        .value("all", ClipStop::all);
}

}  // namespace engine
