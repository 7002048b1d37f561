#include "client/camera/CameraViewHandle.h"

#include "client/actor/ThingUtil.h"
#include "client/effect/TextTweenDelay.h"
#include "client/scene/GameWorld.h"
#include "engine/render/Camera.h"

#include <glm/geometric.hpp>

#include <algorithm>

namespace client {

void CameraViewHandle::enterFrame() {
    if (camera) return update(false);
    if (!GameWorld::main_camera) return;
    camera = GameWorld::main_camera->transform();
    update(true);
}

void CameraViewHandle::update(bool force) {
    if (!camera || !hc.update(force)) return;
    camera->localPosition(hc.position());
    if (const auto rig = camera->object().parent()) camera->lookAt(rig->transform().position());
    ThingUtil::instance().updateFaceTitle(0);
    TextTweenDelay::getInstance().updateFaceCam();
}

void CameraViewHandle::updateDefault(float panAngle, float tiltAngle, float newDistance, float minDis,
                                     float maxDis, bool force) {
    this->minDis = minDis;
    this->maxDis = maxDis;
    rotCamTo(panAngle, tiltAngle, 8);
    hc.distance = newDistance;
    update(force);
}

void CameraViewHandle::rotCamTo(float panAngle, float tiltAngle, std::int32_t steps) {
    hc.panAngle(panAngle);
    hc.tiltAngle(tiltAngle);
    hc.steps(steps);
}

bool CameraViewHandle::isEnlarge(const engine::Vector2& oldPosition1, const engine::Vector2& oldPosition2,
                                 const engine::Vector2& newPosition1, const engine::Vector2& newPosition2) {
    return glm::distance(newPosition1, newPosition2) > glm::distance(oldPosition1, oldPosition2);
}

void CameraViewHandle::ChangeFielofView(bool isMagnify) {
    hc.distance = std::max(std::min(hc.distance + (isMagnify ? 0.1f : -0.1f), maxDis), minDis);
    update(true);
}

}  // namespace client
