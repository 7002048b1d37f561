#include "client/camera/FightCameraLoopMove.h"

#include "client/config/views/SceneConfigData.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/math/Blend.h"
#include "engine/scene/Transform.h"

#include <utility>

namespace client {

FightCameraLoopMove::FightCameraLoopMove(std::int32_t sceneId, const engine::Vector3& offset) {
    const auto scene = SceneConfigData::getConfigDataBySceneId(sceneId);
    if (scene->isFightScene() != 1)
        engine::log::error("FightCameraLoopRecord init 当前场景非战斗场景 {}", sceneId);
    rigPosition = scene->fightPosCenter() + offset;
}

void FightCameraLoopMove::updatePause(bool isPaused) {
    if (isPaused == std::exchange(_isPause, isPaused) || isPaused) return;
    startTime = engine::Clock::getInstance().realSeconds();
}

void FightCameraLoopMove::enterFrame(engine::Transform& rig) {
    if (_isPause) return;
    const double now = engine::Clock::getInstance().realSeconds();
    moveTime += static_cast<float>(now - std::exchange(startTime, now));
    constexpr float moveDuration = 18;
    if (moveTime < moveDuration) {
        rig.localPosition(rigPosition);
        rig.localRotation(engine::blend(startRot, endRot, moveTime / moveDuration));
    } else {
        moveTime = 0;
        std::swap(startRot, endRot);
    }
}

}  // namespace client
