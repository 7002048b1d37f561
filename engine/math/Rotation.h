#pragma once

#include "engine/math/Vector.h"

namespace engine {

/// A rotation in space, as a quaternion. Its four numbers stay as they were set, and need not have length 1:
/// every function normalizes them first, and four zeros mean no rotation. All angles are in degrees. +90
/// about the y axis turns "forward" to "right", and a positive angle about the x axis turns "forward" down.
struct Rotation {
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 1;

    bool operator==(const Rotation&) const = default;

    /// Rotates about the parent's z axis first, then about x, then about y. The angles may have any size.
    static Rotation fromEuler(const Vector3& degrees);

    static Rotation aboutAxis(const Vector3& axis, float degrees);

    /// The rotation that turns the forward axis to this direction, and keeps the up axis as close to `up` as
    /// possible. The direction may also be straight up or down. If its length is 0, the result is the
    /// identity.
    static Rotation lookingAlong(const Vector3& direction, const Vector3& up = axis::up);

    /// The shortest rotation from one direction to the other, or the identity if one of them has length 0.
    static Rotation between(const Vector3& from, const Vector3& to);

    /// The angles for fromEuler(), each from 0 up to but not including 360. They may differ from the angles
    /// with which the rotation was made, but mean the same rotation.
    Vector3 euler() const;

    Rotation normalized() const;
    Rotation inverse() const;
};

/// Applies the right rotation first and then the left one, as with matrices: parent * child.
Rotation operator*(const Rotation& left, const Rotation& right);
Vector3 operator*(const Rotation& rotation, const Vector3& vector);

Vector3 rotatedAround(const Vector3& point, const Vector3& centre, const Rotation& rotation);

}  // namespace engine
