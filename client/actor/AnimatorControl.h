#pragma once

#include "engine/animation/Animator.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>

namespace client {

class ThingPlayer;

/// Drives the animator of a model by its number "action". In a fight a buff may want another action than
/// everybody else. Belongs to the model's thing.
class AnimatorControl {
public:
    /// Without an animator the model just stands there.
    AnimatorControl(const engine::Handle<engine::SceneObject>& obj, const ThingPlayer& p);

    /// An action that plays already goes on, unless it is forced to begin anew.
    void SetAction(std::int32_t action, bool isForce = false);
    /// The dead take a new speed with their next action.
    void setAniSpeed(float speed);
    /// The one that was asked for last, or that the buff wants.
    std::int32_t curAction() const { return _curAction; }
    const engine::Handle<engine::Animator>& playerAnimator() const { return _playerAnimator; }
    /// It has been played to its end. Without an animator that is always so.
    bool iaActionEnd() const;
    /// Its clip will tell when it has been played once. One that is missing or can't move on doesn't.
    bool tellsEnd() const;
    /// It stands again.
    void dispose();

private:
    void SetActionState(std::int32_t actionState);

    engine::Handle<engine::Animator> _playerAnimator;
    const ThingPlayer& _p;
    std::int32_t _curAction = 0;
    std::int32_t roleAction = -1;  ///< that the animator was told last
    float _speed = 1;
};

}  // namespace client
