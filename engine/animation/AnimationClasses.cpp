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

    describe<ClipTargets::MovedObject>("LeftByClips")
        .field<&ClipTargets::MovedObject::transform>("transform");
    describe<Animator, Component>("Animator")
        .property<Handle<AnimatorController>, &Animator::controller, &Animator::controller>("controller")
        .field<&Animator::speed>("speed")
        .field<&Animator::keepsState>("keepsState")
        .property<std::vector<ClipTargets::MovedObject>, &Animator::movedObjects, &Animator::movedObjects>(
            "left");
    describe<ClipPlayerBase::State>("ClipState")
        .field<&ClipPlayerBase::State::clip>("clip")
        .field<&ClipPlayerBase::State::speed>("speed")
        .field<&ClipPlayerBase::State::loops>("loops");
    describe<ClipPlayerBase, Component>("ClipPlaying")
        .field<&ClipPlayerBase::states>("states")
        .field<&ClipPlayerBase::playsOnAwake>("playsOnAwake");
    describe<ClipPlayer, ClipPlayerBase>("ClipPlayer");
    describe<FlatFigure, ClipPlayerBase>("FlatFigure");
}

}  // namespace engine
