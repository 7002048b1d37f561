#pragma once

#include "engine/animation/Animator.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>

namespace client {

class ThingPlayer;

/// Makes a model play the actions of AnConst, by the parameter "action" of its animator. In a fight, the
/// action of a buff replaces all others except DEATH. Owned by the ThingPlayer that the model belongs to.
class AnimatorControl {
public:
    /// If `model` has no animator, the model doesn't move.
    AnimatorControl(const engine::Handle<engine::SceneObject>& model, const ThingPlayer& player);

    /// Plays an action. If the model is playing it already, the action continues and isn't restarted. With
    /// isForce, the animator's parameter is written even if the action hasn't changed.
    void SetAction(std::int32_t action, bool isForce = false);
    /// If the ThingPlayer is dead, the new speed takes effect with the next action.
    void setAniSpeed(float speed);
    /// The action that was passed to SetAction() last, or the action of a buff that has replaced it.
    std::int32_t curAction() const { return _curAction; }
    const engine::Handle<engine::Animator>& playerAnimator() const { return _playerAnimator; }
    /// Whether the current clip has been played to its end. Always true without an animator.
    bool iaActionEnd() const;
    /// Whether the current clip will still call OnExitAnimation() for the ThingPlayer's current action.
    bool willReportActionEnd() const;
    /// Makes the model stand still.
    void dispose();

private:
    void SetActionState(std::int32_t actionState);

    engine::Handle<engine::Animator> _playerAnimator;
    const ThingPlayer& _p;
    std::int32_t _curAction = 0;
    /// The same as _curAction after each SetAction(). Before the first one, it is -1, so that the first
    /// action always reaches the animator.
    std::int32_t roleAction = -1;
    float _speed = 1;
};

}  // namespace client
