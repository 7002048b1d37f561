#pragma once

#include "engine/math/Vector.h"

#include <cstdint>

namespace client {

/// Where on a sphere a camera stands: by pan and tilt, in degrees, and by its distance from the middle. The
/// angles that are shown follow those that are wanted, by the same number of degrees in every update.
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
    /// From the first change on, an update moves the angles by 1 / (value + 1) degrees. Before that it is a
    /// whole degree, although the value is 8.
    void steps(std::int32_t value);

    /// Moves the shown angles on, with `force` to the end at once. False when nothing was left to do.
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
