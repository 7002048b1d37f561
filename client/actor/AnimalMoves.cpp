#include "client/actor/AnimalPlayer.h"
#include "client/core/Direction2D.h"
#include "client/data/AnConst.h"
#include "client/data/AnData.h"
#include "engine/app/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/tween/Tween.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <utility>

namespace client {

// How an actor walks and flies.

using engine::Vector3;

namespace {

constexpr float minFlightSeconds = 0.4f;
constexpr double flightRiseSeconds = 0.2;  // the way down takes the same time as the way up

}  // namespace

void AnimalPlayer::walking(const Path& path, const std::shared_ptr<ArriveActionVo>& actionVo,
                           std::int32_t walkAction, float useTime) {
    if (path.empty() || isDisposed() || !data()) return;
    // An earlier walk ends without running its ArriveActionVo.
    if (const auto previousWalk = std::exchange(straightWalk, nullptr)) previousWalk->stop();
    _actionVo = actionVo;
    targetPoint = path.front();
    walkingPath.clear();  // otherwise animalMove() would end this walk
    _currentShowPoint = targetPoint * Direction2D::MAP_RATE;
    ac->setActionState(ActionControl::STATE_MOVE, {});
    // The animation WALKBACK only fits a walk of 0.5 seconds.
    if (walkAction == AnConst::WALKBACK && useTime != 0.5f)
        forceUpdate(AnConst::STAND, true);
    else
        forceUpdate(walkAction, true, 1);
    isActing = false;  // forceUpdate() has set this, but no skill waits for the end of a walk's animation
    if (isDisposed()) return;
    const float speed = data()->aniSpeed > 0 ? data()->aniSpeed : 1;  // with 0, the walk would never end
    straightWalk = engine::Tween::move(*root(), _currentShowPoint, useTime / speed);
    straightWalk->onEnd = {this, &AnimalPlayer::arriveTarget};
}

/// Ends a walk in a straight line. Only root() has moved during the walk, so currentPoint() is updated here.
void AnimalPlayer::stopStraightWalk() {
    const auto previousWalk = std::exchange(straightWalk, nullptr);
    if (!previousWalk) return;
    previousWalk->stop();
    if (root())
        setCurrentPoint(root()->transform().localPosition() * static_cast<float>(Direction2D::MAP_RATE_MUL));
}

void AnimalPlayer::cancelWalk() {
    const auto previousWalk = std::exchange(straightWalk, nullptr);
    if (previousWalk) previousWalk->stop();
    clearAction();
    AnimalPlayer::stopMove(true);
    if (previousWalk) forceUpdate(AnConst::STAND);
}

void AnimalPlayer::stopMove(bool /*isNow*/, bool /*resetStopTime*/, bool /*resetAct*/) {
    ac->disableActionState(ActionControl::STATE_MOVE);
    walkingPath.clear();
}

bool AnimalPlayer::checkArriveTarget(const Path& path, const MapPoint& checkPoint) const {
    return _actionVo && !path.empty() &&
           glm::length(withoutHeight(path.back() - checkPoint)) <= _actionVo->range;
}

void AnimalPlayer::animalMove(float deltaTime) {
    const auto record = anData();
    if (!record || record->isDead()) return;
    if (!ac->isDoingAction(ActionControl::STATE_MOVE)) return;
    stopStraightWalk();  // the path replaces a walk in a straight line

    auto remainingDistance = static_cast<float>(record->actSpeed()) * deltaTime;
    while (remainingDistance > 0 && !checkArriveTarget(walkingPath, currentPoint())) {
        const MapPoint nextPoint = walkingPath.front();
        if (curAction() != AnConst::WALK && ac->getCanDoAction(ActionState::CAN_ACTION_CHANGE))
            forceUpdate(AnConst::WALK);
        actionCountAtLastStep = startedActionCount;
        const Vector3 toNextPoint = withoutHeight(nextPoint - currentPoint());
        const float distance = glm::length(toNextPoint);
        if (distance >= remainingDistance) {
            const MapPoint point = currentPoint() + toNextPoint * (remainingDistance / distance);
            return setCurrentPoint(point);
        }
        walkingPath.erase(walkingPath.begin());
        remainingDistance -= distance;
        setCurrentPoint(nextPoint);
        if (walkingPath.empty()) break;
    }
    if (remainingDistance <= 0) return;
    stopMove(true, false);
    actionCountAtLastStep = 0;
    arriveTarget();
}

void AnimalPlayer::arriveTarget() {
    const auto record = anData();
    if (!record) return;
    if (const auto previousWalk = std::exchange(straightWalk, nullptr)) {
        previousWalk->stop();
        setCurrentPoint(targetPoint);
        // If there is also a path, the actor continues along it.
        if (walkingPath.empty()) ac->disableActionState(ActionControl::STATE_MOVE);
    }
    const auto action = std::exchange(_actionVo, nullptr);
    if (!action || action->resetToStandAction) forceUpdate(AnConst::STAND);
    if (currentPoint() == record->orginPos()) resetDefaultFace(false);
    runArriveAction(action);
}

void AnimalPlayer::runArriveAction(const std::shared_ptr<ArriveActionVo>& action) {
    if (action) action->exce(*this);
}

void AnimalPlayer::resetDefaultFace(bool force) {
    if (const auto record = anData()) faceTarget(record->defaultFacePos, false, force);
}

// Flying, after a hit has thrown the actor into the air.

void AnimalPlayer::blowFly(float flyTime, std::int32_t action, float flyHeight) {
    if (!(flyTime >= minFlightSeconds) || !avatar() || data()->isDead()) return;
    const double now = engine::Clock::getInstance().realSeconds();
    if (_flyStartTime == -1) _flyStartTime = now;
    _flyEndTime = std::max(_flyEndTime, now + flyTime);
    _flyHeight = flyHeight;
    if (action != -1) forceUpdate(action);
    ac->setActionState(ActionControl::STATE_FLY, {.canMove = false,
                                                  .canFight = false,
                                                  .canRush = false,
                                                  .canJump = false,
                                                  .canChangeAction = false,
                                                  .canJoyMove = false});
}

void AnimalPlayer::animalFly() {
    const double now = engine::Clock::getInstance().realSeconds();
    if (!avatar() || now >= _flyEndTime) return endFlight();
    const double flownSeconds = now - _flyStartTime;
    const double remainingSeconds = _flyEndTime - now;
    double height = _flyHeight;
    if (flownSeconds < flightRiseSeconds)
        height *= flownSeconds / flightRiseSeconds;
    else if (remainingSeconds < flightRiseSeconds)
        height *= remainingSeconds / flightRiseSeconds;
    else
        height += std::sin(5 * flownSeconds) * 0.1;
    avatar()->transform().localPosition(data()->position() + Vector3(0, height, 0));
}

void AnimalPlayer::endFlight() {
    _flyStartTime = -1;
    if (avatar()) avatar()->transform().localPosition(data()->position());
    ac->disableActionState(ActionControl::STATE_FLY);
}

void AnimalPlayer::cancelFlyAndRushActions() {
    ac->disableActionState(ActionControl::STATE_RUSH);
    if (ac->isDoingAction(ActionControl::STATE_FLY)) endFlight();
}

}  // namespace client
