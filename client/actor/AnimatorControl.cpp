#include "client/actor/AnimatorControl.h"

#include "client/actor/ThingPlayer.h"
#include "client/data/AnConst.h"
#include "client/data/ThingData.h"

#include <algorithm>

namespace client {

AnimatorControl::AnimatorControl(const engine::Handle<engine::SceneObject>& model, const ThingPlayer& player)
    : _playerAnimator(model ? model->get<engine::Animator>() : nullptr), _p(player) {
    if (_playerAnimator) _playerAnimator->keepsState = true;
}

void AnimatorControl::SetAction(std::int32_t action, bool isForce) {
    const auto& record = _p.data();
    const std::int32_t buffAction = record && record->isFightData ? record->checkBuffAction() : -1;
    if (buffAction != -1 && action != AnConst::DEATH) {
        isForce = buffAction != _curAction;
        if (isForce) SetActionState(AnConst::STAND);
        action = buffAction;
    }
    _curAction = action;
    if (!isForce && action == roleAction) return;
    roleAction = action;
    SetActionState(action);
}

void AnimatorControl::SetActionState(std::int32_t actionState) {
    if (!_playerAnimator || _playerAnimator->parameterCount() == 0) return;
    // Lets the animator react to the previous value of "action" before it is overwritten.
    _playerAnimator->advance(0);
    _playerAnimator->integerParameter("action", actionState);
    _playerAnimator->speed = _speed;
}

bool AnimatorControl::iaActionEnd() const {
    return !_playerAnimator || _playerAnimator->parameterCount() == 0 ||
           _playerAnimator->progress().normalizedTime >= 1;
}

bool AnimatorControl::willReportActionEnd() const {
    if (!_playerAnimator || !_playerAnimator->isLive() || _playerAnimator->parameterCount() == 0)
        return false;
    if (_curAction != _p.curAction()) return false;  // a buff has replaced the action
    using engine::AnimatorController;
    const auto [normalizedTime, pathHash] = _playerAnimator->progress();
    const auto& states = _playerAnimator->controller()->layers.front().states;
    const auto currentState = std::ranges::find(states, pathHash, &AnimatorController::State::pathHash);
    return currentState != states.end() && currentState->clip && currentState->speed > 0 &&
           (normalizedTime < 1 || currentState->loops) &&
           std::ranges::find(currentState->clip->events, "OnExitAnimation",
                             &engine::AnimationClip::Event::function) != currentState->clip->events.end();
}

void AnimatorControl::setAniSpeed(float speed) {
    if (speed == _speed) return;
    _speed = speed;
    if (_playerAnimator && !(_p.data() && _p.data()->isDead())) _playerAnimator->speed = speed;
}

void AnimatorControl::dispose() {
    if (_playerAnimator) _playerAnimator->integerParameter("action", 0);
}

}  // namespace client
