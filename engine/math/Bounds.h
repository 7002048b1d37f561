#pragma once

#include "engine/math/Matrix.h"
#include "engine/math/Vector.h"

namespace engine {

/// An axis-aligned box around something: a mesh, a collider, all widgets below an object.
struct Bounds {
    Vector3 min;
    Vector3 max;

    static Bounds around(const Vector3& centre, const Vector3& size);

    bool operator==(const Bounds&) const = default;

    Vector3 centre() const { return (min + max) * 0.5f; }
    Vector3 size() const { return max - min; }

    void grow(const Vector3& point);
    void grow(const Bounds& other);

    /// The axis-aligned box around this one after the matrix was applied to it.
    Bounds transformed(const Matrix& matrix) const;
};

}  // namespace engine
