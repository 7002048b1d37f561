#include "engine/animation/DescribeAnimation.h"

#include "engine/animation/Animator.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/assets/AssetKind.h"
#include "engine/core/Class.h"

namespace engine {

void describeAnimationClasses() {
    AssetKind::add({.name = "animation", .endings = ".animation.json", .read = &AnimationClip::read});
    AssetKind::add({.name = "controller", .endings = ".controller.json", .read = &AnimatorController::read});

    describe<Animator, Component>("Animator")
        .property<Handle<AnimatorController>, &Animator::controller, &Animator::controller>("controller")
        .field<&Animator::speed>("speed")
        .field<&Animator::keepsState>("keepsState");
    describe<ClipPlayer::State>("ClipPlayerState")
        .field<&ClipPlayer::State::clip>("clip")
        .field<&ClipPlayer::State::speed>("speed")
        .field<&ClipPlayer::State::loops>("loops");
    describe<ClipPlayer, Component>("ClipPlayer")
        .field<&ClipPlayer::states>("states")
        .field<&ClipPlayer::playsOnAwake>("playsOnAwake");
}

}  // namespace engine
