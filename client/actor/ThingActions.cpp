#include "client/actor/AnimatorControl.h"
#include "client/actor/ThingPlayer.h"
#include "client/data/AnConst.h"
#include "client/data/ThingData.h"
#include "engine/core/Log.h"

#include <utility>

namespace client {

// How the actions of a thing begin and end.

void ThingPlayer::setAction(std::int32_t action, const std::string& /*actName*/, std::int32_t playTime,
                            std::int32_t endAction, const std::string& endActName) {
    begin(action, playTime, endAction, endActName);
    if (playTime > 0) isActing = true;  // a skill may play HIT, for which begin() doesn't set isActing
    if (_animationControl) _animationControl->SetAction(action, true);
}

void ThingPlayer::forceUpdate(std::int32_t action, bool isForce, std::int32_t playTime,
                              std::int32_t endAction, bool ignoreDead) {
    const bool isAllowedWhenDead = action == AnConst::HIT || action == AnConst::DEATH || ignoreDead;
    if (_data && _data->isDead() && !isAllowedWhenDead) return;
    begin(action, playTime, endAction, "");
    if (_animationControl) _animationControl->SetAction(action, isForce);
}

/// Without a model, an action that isn't endless is over at once, and endAction follows.
void ThingPlayer::begin(std::int32_t action, std::int32_t playTime, std::int32_t endAction,
                        const std::string& endActName) {
    const bool endsImmediately = !_animationControl && playTime > 0;
    ++startedActionCount;
    // HIT may interrupt a skill's action. The skill must still be notified that this action is over, so HIT
    // doesn't change isActing and hasHitTarget.
    if (playTime > 0 && action != AnConst::HIT) {
        isActing = true;
        hasHitTarget = false;
    }
    _curAction = endsImmediately ? endAction : action;
    _playTime = endsImmediately ? -1 : playTime;
    _endAction = endAction;
    _endActName = endActName;
}

void ThingPlayer::OnExitAnimation() {
    if (_playTime == -1) return;
    if (--_playTime == 0) actionEnd();
}

void ThingPlayer::actionEnd() {
    const std::uint32_t previousActionCount = startedActionCount;
    const ActionEndCallback endCallback = actionEndCBFun;  // a copy: the call may replace the member
    endCallback(_curAction);
    if (_curAction == AnConst::DEBUT) enterActionCallBack({}, {});
    if (startedActionCount != previousActionCount) return;  // a callback has begun another action
    if (!_endActName.empty())
        setAction(_endAction, std::exchange(_endActName, {}));
    else if (_curAction != AnConst::WALKBACK)
        forceUpdate(_endAction);
}

void ThingPlayer::enterActionCallBack(const engine::script::Table& table,
                                      const engine::script::Function& function) {
    // Calls the previous function now, even if the action DEBUT hasn't ended yet, because `function` replaces
    // it.
    const auto previousTable = std::exchange(enterFunTable, table);
    if (const auto previousFunction = std::exchange(enterFun, function))
        engine::runGuarded("the end of an entrance",
                           [&] { previousFunction.call(previousTable, _data ? _data->roleId : 0); });
}

void ThingPlayer::setAniSpeed(float speed) {
    if (!_data || !(speed > 0) || speed == _data->aniSpeed) return;
    _data->aniSpeed = speed;
    if (_animationControl) _animationControl->setAniSpeed(speed);
}

}  // namespace client
