#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

#include <optional>

namespace engine {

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
        .readOnlyBy<[](Animator& animator) { return animator.progress().time; }>("time")
        .readOnlyBy<[](Animator& animator) { return animator.progress().path; }>("path");
}

void bindOldAnimation(const script::Module& module) {
    module.bindClass<ClipPlayer, Component>("OldAnimation")
        .method<[](ClipPlayer& player, const std::string& clip) { return player.play(clip); }>("play")
        .method<[](ClipPlayer& player) { player.stop(); }>("stop")
        .readOnlyBy<[](const ClipPlayer& player) { return player.isPlaying(); }>("isPlaying")
        // Of all its clips.
        .writeOnlyBy<[](ClipPlayer& player, float speed) {
            for (ClipPlaying::State& state : player.states) state.speed = speed;
        }>("speed");
}

void bindAnimationClip(const script::Module& module) {
    module.bindClass<AnimationClip, Tracked>("AnimationClip")
        .readOnlyBy<[](const AnimationClip& clip) { return clip.name(); }>("name")
        .readOnlyBy<[](const AnimationClip& clip) { return clip.length; }>("length");
}

}  // namespace engine
