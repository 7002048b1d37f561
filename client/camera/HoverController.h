#pragma once

#include "engine/math/Vector.h"

#include <cstdint>

namespace client {

/// The position of a camera on a sphere: its pan and tilt angles in degrees, and its distance from the
/// centre. When the angles are changed, each update turns the camera by a fixed number of degrees towards the
/// new angles.
class HoverController {
public:
    HoverController(float panAngle, float tiltAngle, float distance)
        : distance(distance), targetAngles{panAngle, tiltAngle}, currentAngles(targetAngles) {}

    float distance;
    float panAngle() const { return targetAngles.pan; }
    /// `degrees` is clamped to -1000 ... 1000.
    void panAngle(float degrees);
    float tiltAngle() const { return targetAngles.tilt; }
    void tiltAngle(float degrees) { targetAngles.tilt = degrees; }
    /// Sets by how many degrees each update turns the camera: 1 / (value + 1). Before the first call, it is
    /// one degree. If the first call has the value 8, that doesn't change, because _steps is already 8.
    void steps(std::int32_t value);

    /// Turns the camera one step towards the angles that were set. With `force`, the camera gets these angles
    /// at once. Without `force`, returns false if nothing had to be turned.
    bool update(bool force);
    /// The camera's position relative to the centre of the sphere.
    engine::Vector3 position() const;

private:
    struct Angles {
        float pan;
        float tilt;

        bool operator==(const Angles&) const = default;
    };

    Angles targetAngles;
    Angles currentAngles;
    std::int32_t _steps = 8;
    float _stepRate = 1;
};

}  // namespace client
