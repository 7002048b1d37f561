#pragma once

#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"

#include <cstdint>

namespace engine {
class Transform;
}

namespace client {

/// Turns the object "camRoot", to which the main camera is attached, slowly back and forth at the centre of a
/// fight. Each direction takes 18 seconds of real time. The movement is paused at first, and continues after
/// a pause where it stopped.
class FightCameraLoopMove {
public:
    /// `offset` is the vector from the centre of the fights in that scene to camRoot.
    FightCameraLoopMove(std::int32_t sceneId, const engine::Vector3& offset);

    void updatePause(bool isPaused);
    bool isPause() const { return _isPause; }
    void enterFrame(engine::Transform& rig);

private:
    engine::Vector3 rigPosition;
    engine::Rotation startRot = engine::Rotation::fromEuler({0, 325, 0});
    engine::Rotation endRot;
    double startTime = 0;  ///< real time of the previous enterFrame(), or of the end of the pause
    float moveTime = 0;
    bool _isPause = true;
};

}  // namespace client
