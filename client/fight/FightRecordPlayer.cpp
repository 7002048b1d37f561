#include "client/fight/FightRecordPlayer.h"

#include "client/actor/ThingPlayer.h"
#include "client/actor/ThingUtil.h"
#include "client/config/views/SceneConfigData.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/MsgUtil.h"
#include "client/scene/Scene3DManager.h"
#include "client/ui/windows/OperateAlert.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"

#include <utility>

namespace client {

FightRecordPlayer::FightRecordPlayer(const engine::Handle<engine::SceneObject>& parent)
    : lastTickTime(engine::Clock::getInstance().gameSeconds()),
      _root(engine::SceneObject::make("FightRecord", parent ? parent : ContainerUtil::getConainer("Thing"))) {
}

void FightRecordPlayer::onConstructed() {
    FrameTimerManager::getInstance().add("frameScript", 0.01f, {this, &FightRecordPlayer::tick});
    MsgUtil::addEventListener(EventsDefine::RESET_ISRETURNLOGIN, {this, &FightRecordPlayer::onReturnToLogin});
}

void FightRecordPlayer::onReturnToLogin(const engine::Value& /*argument*/) {
    dispose();
}

void FightRecordPlayer::dispose() {
    if (std::exchange(wasDisposed, true)) return;
    MsgUtil::removeEventListener(EventsDefine::RESET_ISRETURNLOGIN,
                                 {this, &FightRecordPlayer::onReturnToLogin});
    FrameTimerManager::getInstance().removeCallback({this, &FightRecordPlayer::tick});
    constexpr std::int32_t bothSides = -1;
    ThingUtil::instance().removeThingsByFormationType(bothSides, showSceneId());
    engine::destroy(std::exchange(_root, nullptr));
    _playSpeed = 1;
    MsgUtil::callFunc(EventsDefine::FIGHTPLAY_PLAY_COMPLETE, fightRecordId());
}

// Loading the scene.

std::shared_ptr<Scene3DCreater> FightRecordPlayer::scene3DCreater() const {
    return Scene3DManager::instance().getSceneBySceneId(showSceneId());
}

void FightRecordPlayer::loadFightScene() {
    sceneState = Scene::loading;
    Scene3DManager::instance().OpenSceneBySceneId(
        showSceneId(), {this, &FightRecordPlayer::onFightSceneLoadComplete}, false, fightRecordId());
}

void FightRecordPlayer::onFightSceneLoadComplete(std::int32_t errId) {
    if (wasDisposed) return;
    if (errId > 0) {
        dispose();
        constexpr const char* problem = "fight scene init fail,check scene resource please";
        engine::log::error(problem);
        return OperateAlert::show(problem);
    }
    sceneState = Scene::loaded;
    const auto sceneConfig = SceneConfigData::getConfigDataBySceneId(showSceneId());
    const engine::Vector3 lookPosition = sceneConfig->defaultLookPos();
    setPosPoint(lookPosition.x, lookPosition.y, lookPosition.z);
    setPanAngle(sceneConfig->defaultPanAngle());
    MsgUtil::callFunc(EventsDefine::FIGHTPLAY_PLAY_SCENELOADED, fightRecordId());
}

// Time and speed.

/// Measures game time instead of real time, because game time stops during a pause.
void FightRecordPlayer::tick(float /*elapsedRealSeconds*/) {
    const double now = engine::Clock::getInstance().gameSeconds();
    frameScript(static_cast<float>(now - std::exchange(lastTickTime, now)));
}

void FightRecordPlayer::frameScript(float deltaTime) {
    if (wasDisposed) return;
    // If the loading of the scene was cancelled, there is no callback. Then the scene is opened again.
    if (sceneState == Scene::notLoaded || (sceneState == Scene::loading && !scene3DCreater()))
        loadFightScene();
    if (sceneState != Scene::loaded) return;
    const auto advanceCountdown = [deltaTime](float& countdown) {
        if (countdown <= 0) return false;
        countdown -= deltaTime;
        return countdown <= 0;
    };
    advanceCountdown(rotationControllTime);
    advanceCountdown(roundControllTime);
    if (advanceCountdown(endRemoveTime)) playEnd();
}

void FightRecordPlayer::playEnd() {
    if (loopTime != -1 && --loopTime < 1) return dispose();
    endRemoveTime = rotationControllTime = 0;
}

void FightRecordPlayer::playSpeed(float speed) {
    if (!(speed > 0) || speed == _playSpeed) return;
    const float durationFactor = std::exchange(_playSpeed, speed) / speed;
    endRemoveTime *= durationFactor;
    rotationControllTime *= durationFactor;
    for (const auto& thing : ThingUtil::instance().getAllSceneThings(showSceneId()))
        thing->setAniSpeed(speed);
}

// The root object.

void FightRecordPlayer::setPosPoint(float px, float py, float pz) {
    if (_root) _root->transform().localPosition({px, py, pz});
}

void FightRecordPlayer::setPanAngle(float angle) {
    if (_root) _root->transform().localEuler({0, angle, 0});
}

}  // namespace client
