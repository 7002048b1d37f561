#pragma once

#include "engine/math/Vector.h"

namespace engine {

/// A rotation in space, as a quaternion whose four numbers are kept as they were written. They need not have
/// length 1: they are normalized whenever the rotation acts, and four zeros turn nothing. All angles are in
/// degrees; +90 about y turns forward to right, a positive angle about x turns it down.
struct Rotation {
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 1;

    bool operator==(const Rotation&) const = default;

    /// Turns about the parent's z axis first, then x, then y. Angles of any size will do.
    static Rotation fromEuler(const Vector3& degrees);

    static Rotation aboutAxis(const Vector3& axis, float degrees);

    /// Turns forward to this direction and keeps the up axis as close to `up` as possible. The direction may
    /// also be straight up or down; one without length turns nothing.
    static Rotation lookingAlong(const Vector3& direction, const Vector3& up = axis::up);

    /// The shortest turn that takes one direction to the other; none when one has no length.
    static Rotation between(const Vector3& from, const Vector3& to);

    /// The angles for fromEuler(), each from 0 up to but not including 360. They may differ from those that
    /// were given to it, but mean the same turn.
    Vector3 euler() const;

    Rotation normalized() const;
    Rotation inverse() const;
};

/// Turns by the right one first, then by the left one, as for matrices: parent * child.
Rotation operator*(const Rotation& left, const Rotation& right);
Vector3 operator*(const Rotation& rotation, const Vector3& vector);

/// Where `point` lies after a turn around `centre`.
Vector3 turnedAround(const Vector3& point, const Vector3& centre, const Rotation& turn);

}  // namespace engine
