#include "client/world/SceneBehaviours.h"

#include "engine/app/Clock.h"
#include "engine/core/Random.h"
#include "engine/math/Blend.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

namespace client {

void BillBoard::onUpdate() {
    if (!faceMain) return transform().lookAt({tx, ty, tz});
    if (const auto camera = engine::Camera::main()) transform().rotation(camera->transform().rotation());
}

void ModelRandomPos::onEnabled() {
    lists.clear();
    for (engine::Transform& trans : object().collect<engine::Transform>(engine::SearchScope::liveAndHidden)) {
        if (&trans == &transform()) continue;
        lists.push_back({&trans, trans.position().y, engine::random::real(speed, mspeed),
                         engine::random::real(min, max)});
    }
}

void ModelRandomPos::onUpdate() {
    // This uses the length of the frame on purpose, not the time since the start. So the objects stay near
    // their lowest point and tremble with the frame rate. Existing scenes were designed for this.
    const float frameTime = engine::Clock::getInstance().frameTime();
    for (const TranList& each : lists) {
        if (!each.trans) continue;
        engine::Vector3 position = each.trans->position();
        position.y = each.transY + (engine::pingPong(frameTime * each.speed, 2) - 1) * each.max;
        each.trans->position(position);
    }
}

}  // namespace client
