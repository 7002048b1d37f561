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
    place = scene->fightPosCenter() + offset;
}

void FightCameraLoopMove::updatePause(bool b) {
    if (b == std::exchange(_isPause, b) || b) return;
    startTime = engine::Clock::getInstance().realSeconds();
}

void FightCameraLoopMove::enterFrame(engine::Transform& rig) {
    if (_isPause) return;
    const double now = engine::Clock::getInstance().realSeconds();
    moveTime += static_cast<float>(now - std::exchange(startTime, now));
    constexpr float moveUseTime = 18;
    if (moveTime < moveUseTime) {
        rig.localPosition(place);
        rig.localRotation(engine::blend(startRot, endRot, moveTime / moveUseTime));
    } else {
        moveTime = 0;
        std::swap(startRot, endRot);
    }
}

}  // namespace client
