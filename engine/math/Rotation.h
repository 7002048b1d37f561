#pragma once

#include "engine/math/Vector.h"

namespace engine {

/// A turn in space, as four numbers that are kept as they were written. They need not have unit length: a
/// rotation is scaled to it whenever it acts, and four zeros turn nothing. All angles are in degrees; +90
/// about y takes forward to right, a positive angle about x looks down.
struct Rotation {
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 1;

    bool operator==(const Rotation&) const = default;

    /// Turns about the parent's z, then x, then y axis. Any numbers will do.
    static Rotation fromEuler(const Vector3& degrees);

    static Rotation aboutAxis(const Vector3& axis, float degrees);

    /// Takes forward to this direction and keeps `up` as far up as it can be, also when looking straight up
    /// or down. A direction without length turns nothing.
    static Rotation lookingAlong(const Vector3& direction, const Vector3& up = axis::up);

    /// The shortest turn that takes one direction to the other; none when one has no length.
    static Rotation between(const Vector3& from, const Vector3& to);

    /// Each from 0 up to but not including 360. Other angles than were written may come back, for the same
    /// turn.
    Vector3 euler() const;

    Rotation normalized() const;
    Rotation inverse() const;
};

/// First the right one, then the left one, as for matrices: parent * child.
Rotation operator*(const Rotation& left, const Rotation& right);
Vector3 operator*(const Rotation& rotation, const Vector3& vector);

/// Where a point comes to lie that is turned around another one.
Vector3 turnedAround(const Vector3& point, const Vector3& centre, const Rotation& turn);

}  // namespace engine
