#pragma once

#include "engine/math/Vector.h"

#include <cstdint>

namespace client {

/// Where on a sphere a camera stands: by pan and tilt, in degrees, and by its distance from the middle. The
/// angles that are shown follow those that are wanted, in every update by the same part of a turn.
class HoverController {
public:
    HoverController(float panAngle, float tiltAngle, float distance)
        : distance(distance), wanted{panAngle, tiltAngle}, shown(wanted) {}

    float distance;
    float panAngle() const { return wanted.pan; }
    /// Held between -1000 and 1000.
    void panAngle(float degrees);
    float tiltAngle() const { return wanted.tilt; }
    void tiltAngle(float degrees) { wanted.tilt = degrees; }
    /// A change makes an update move by 1 / (value + 1) degrees. Until the first one it is a whole degree,
    /// also for the 8 steps that it starts with.
    void steps(std::int32_t value);

    /// Forced, it is there at once. False when nothing was left to do.
    bool update(bool force);
    /// As seen from the middle.
    engine::Vector3 position() const;

private:
    struct Angles {
        float pan;
        float tilt;

        bool operator==(const Angles&) const = default;
    };

    Angles wanted;
    Angles shown;
    std::int32_t _steps = 8;
    float _stepRate = 1;
};

}  // namespace client
