#include "client/actor/AnConst.h"
#include "client/actor/AnimatorControl.h"
#include "client/actor/ThingPlayer.h"
#include "client/data/ThingData.h"
#include "engine/core/Log.h"

#include <utility>

namespace client {

// What a thing does, and what comes after it.

void ThingPlayer::setAction(std::int32_t action, const std::string& /*actName*/, std::int32_t playTime,
                            std::int32_t endAction, const std::string& endActName) {
    if (!_animationControl) return;
    ++begunActions;
    _curAction = action;
    _playTime = playTime;
    _endAction = endAction;
    _endActName = endActName;
    _animationControl->SetAction(action, true);
}

void ThingPlayer::forceUpdate(std::int32_t action, bool isForce, std::int32_t playTime,
                              std::int32_t endAction, bool ignoreDead) {
    const bool isForTheDead = action == AnConst::HIT || action == AnConst::DEATH || ignoreDead;
    if (!_animationControl || (_data && _data->isDead() && !isForTheDead)) return;
    ++begunActions;
    _curAction = action;
    _playTime = playTime;
    _endAction = endAction;
    _endActName.clear();
    _animationControl->SetAction(action, isForce);
}

void ThingPlayer::OnExitAnimation() {
    if (_playTime == -1) return;
    if (--_playTime == 0) actionEnd();
}

void ThingPlayer::actionEnd() {
    const std::uint32_t before = begunActions;
    const ActionEndCallback ended = actionEndCBFun;  // which may drop itself
    ended(_curAction);
    if (_curAction == AnConst::DEBUT) enterActionCallBack({}, {});
    if (begunActions != before) return;  // whoever heard of it knew what comes next
    if (!_endActName.empty())
        setAction(_endAction, std::exchange(_endActName, {}));
    else if (_curAction != AnConst::WALKBACK)
        forceUpdate(_endAction);
}

void ThingPlayer::enterActionCallBack(const engine::script::Table& table,
                                      const engine::script::Function& fun) {
    // Whoever waits for the one before hears that it is over.
    const auto tableBefore = std::exchange(enterTable, table);
    if (const auto before = std::exchange(enterFun, fun))
        engine::guarded("the end of an entrance",
                        [&] { before.call(tableBefore, _data ? _data->roleId : 0); });
}

void ThingPlayer::setAniSpeed(float speed) {
    if (!_data || !(speed > 0) || speed == _data->aniSpeed) return;
    _data->aniSpeed = speed;
    if (_animationControl) _animationControl->setAniSpeed(speed);
}

}  // namespace client
