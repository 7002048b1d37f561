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

void CameraViewHandle::updateDefault(float panAngle, float tiltAngle, float dis, float minDis, float maxDis,
                                     bool force) {
    this->minDis = minDis;
    this->maxDis = maxDis;
    rotCamTo(panAngle, tiltAngle, 8);
    hc.distance = dis;
    update(force);
}

void CameraViewHandle::rotCamTo(float panAngle, float tiltAngle, std::int32_t steps) {
    hc.panAngle(panAngle);
    hc.tiltAngle(tiltAngle);
    hc.steps(steps);
}

bool CameraViewHandle::isEnlarge(const engine::Vector2& oP1, const engine::Vector2& oP2,
                                 const engine::Vector2& nP1, const engine::Vector2& nP2) {
    return glm::distance(nP1, nP2) > glm::distance(oP1, oP2);
}

void CameraViewHandle::ChangeFielofView(bool isMagnify) {
    hc.distance = std::max(std::min(hc.distance + (isMagnify ? 0.1f : -0.1f), maxDis), minDis);
    update(true);
}

}  // namespace client
