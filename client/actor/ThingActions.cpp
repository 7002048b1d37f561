#include "client/actor/AnimatorControl.h"
#include "client/actor/ThingPlayer.h"
#include "client/data/AnConst.h"
#include "client/data/ThingData.h"
#include "engine/core/Log.h"

#include <utility>

namespace client {

// What a thing does, and what comes after it.

void ThingPlayer::setAction(std::int32_t action, const std::string& /*actName*/, std::int32_t playTime,
                            std::int32_t endAction, const std::string& endActName) {
    begin(action, playTime, endAction, endActName);
    if (playTime > 0) isActing = true;  // also a hit that is his own act
    if (_animationControl) _animationControl->SetAction(action, true);
}

void ThingPlayer::forceUpdate(std::int32_t action, bool isForce, std::int32_t playTime,
                              std::int32_t endAction, bool ignoreDead) {
    const bool isForTheDead = action == AnConst::HIT || action == AnConst::DEATH || ignoreDead;
    if (_data && _data->isDead() && !isForTheDead) return;
    begin(action, playTime, endAction, "");
    if (_animationControl) _animationControl->SetAction(action, isForce);
}

/// Out of sight he does it, too: his model comes back in what goes on for ever.
void ThingPlayer::begin(std::int32_t action, std::int32_t playTime, std::int32_t endAction,
                        const std::string& endActName) {
    const bool isOver = !_animationControl && playTime > 0;
    ++begunActions;
    if (playTime > 0 && action != AnConst::HIT) {  // a hit only comes in between
        isActing = true;
        hasStruck = false;
    }
    _curAction = isOver ? endAction : action;
    _playTime = isOver ? -1 : playTime;
    _endAction = endAction;
    _endActName = endActName;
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
