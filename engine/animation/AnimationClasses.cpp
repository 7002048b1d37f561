#include "engine/animation/AnimationClasses.h"

#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/assets/AssetKind.h"
#include "engine/core/Class.h"

namespace engine {

void registerAnimationClasses() {
    AssetKind::add({.name = "animation", .fileExtensions = ".animation.json", .read = &AnimationClip::read});
    AssetKind::add(
        {.name = "controller", .fileExtensions = ".controller.json", .read = &AnimatorController::read});

    describe<ClipTargets::Left>("LeftByClips").field<&ClipTargets::Left::transform>("transform");
    describe<Animator, Component>("Animator")
        .property<Handle<AnimatorController>, &Animator::controller, &Animator::controller>("controller")
        .field<&Animator::speed>("speed")
        .field<&Animator::keepsState>("keepsState")
        .property<std::vector<ClipTargets::Left>, &Animator::left, &Animator::left>("left");
    describe<ClipPlaying::State>("ClipState")
        .field<&ClipPlaying::State::clip>("clip")
        .field<&ClipPlaying::State::speed>("speed")
        .field<&ClipPlaying::State::loops>("loops");
    describe<ClipPlaying, Component>("ClipPlaying")
        .field<&ClipPlaying::states>("states")
        .field<&ClipPlaying::playsOnAwake>("playsOnAwake");
    describe<ClipPlayer, ClipPlaying>("ClipPlayer");
    describe<FlatFigure, ClipPlaying>("FlatFigure");
}

}  // namespace engine
