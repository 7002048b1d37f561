#pragma once

#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"

#include <cstdint>

namespace engine {
class Transform;
}

namespace client {

/// Swings the rig of the camera slowly to and fro around the middle of a fight, each way in 18 seconds of
/// real time. It begins paused, and goes on after a pause from where it was.
class FightCameraLoopMove {
public:
    /// `offset` is from the middle of that scene's fights to the rig.
    FightCameraLoopMove(std::int32_t sceneId, const engine::Vector3& offset);

    void updatePause(bool b);
    bool isPause() const { return _isPause; }
    void enterFrame(engine::Transform& rig);

private:
    engine::Vector3 place;
    engine::Rotation startRot = engine::Rotation::fromEuler({0, 325, 0});
    engine::Rotation endRot;
    double startTime = 0;  ///< real time of the last step
    float moveTime = 0;
    bool _isPause = true;
};

}  // namespace client
