#pragma once

#include "engine/math/Matrix.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <cstdint>

namespace engine {

/// The position, rotation and scale of an object. Every object has exactly one Transform, which is destroyed
/// with it. "local" values are relative to the parent, all others to the world. Scales of 0 and below are
/// allowed. Changing a value is cheap: world values are only computed when they are read.
class Transform final : public Component {
public:
    const Vector3& localPosition() const { return ownPosition; }
    void localPosition(const Vector3& position);
    /// The rotation exactly as it was set, not normalised.
    const Rotation& localRotation() const { return ownRotation; }
    void localRotation(const Rotation& rotation);
    /// The rotation as three angles in degrees: first about the parent's z axis, then x, then y. When read,
    /// they are from 0 to 360.
    Vector3 localEuler() const { return ownRotation.euler(); }
    void localEuler(const Vector3& degrees) { localRotation(Rotation::fromEuler(degrees)); }
    const Vector3& localScale() const { return ownScale; }
    void localScale(const Vector3& scale);

    Vector3 position() const { return Vector3(localToWorldMatrix()[3]); }
    void position(const Vector3& position);
    Rotation rotation() const;
    void rotation(const Rotation& rotation);
    Vector3 euler() const { return rotation().euler(); }
    void euler(const Vector3& degrees) { rotation(Rotation::fromEuler(degrees)); }
    /// The scale in the world. It is inexact if an object is rotated below a parent whose three scales
    /// differ, because three numbers can't express the result.
    Vector3 scale() const;

    Vector3 right() const { return rotation() * axis::right; }
    Vector3 up() const { return rotation() * axis::up; }
    Vector3 forward() const { return rotation() * axis::forward; }

    /// Turns the object so that its forward axis points to `point`. If the object is at this point, it
    /// doesn't turn.
    void lookAt(const Vector3& point, const Vector3& up = axis::up);
    /// Moves and turns the object around an axis through `centre`. Both are in world coordinates.
    void turnAround(const Vector3& centre, const Vector3& axis, float degrees);

    const Matrix& localToWorldMatrix() const {
        if (isWorldMatrixDirty) updateWorldMatrix();
        return worldMatrix;
    }
    /// The inverse of localToWorldMatrix(). Along an axis whose scale is 0, it turns every value into 0.
    Matrix worldToLocalMatrix() const;

    Vector3 pointToWorld(const Vector3& point) const { return transformPoint(localToWorldMatrix(), point); }
    Vector3 pointToLocal(const Vector3& point) const { return transformPoint(worldToLocalMatrix(), point); }
    /// A direction is only turned and keeps its length; a vector is turned and scaled.
    Vector3 directionToWorld(const Vector3& direction) const { return rotation() * direction; }
    Vector3 directionToLocal(const Vector3& direction) const { return rotation().inverse() * direction; }
    Vector3 vectorToWorld(const Vector3& vector) const {
        return transformVector(localToWorldMatrix(), vector);
    }
    Vector3 vectorToLocal(const Vector3& vector) const {
        return transformVector(worldToLocalMatrix(), vector);
    }

    /// A number that changes whenever the world values may have changed, for code that caches something
    /// computed from them.
    std::uint32_t version() const {
        if (isWorldMatrixDirty) updateWorldMatrix();
        return ownVersion;
    }

private:
    friend class SceneObject;

    const Transform* parentTransform() const;
    Rotation rotationToLocal(const Rotation& rotation) const;
    void setWorldTransform(const Matrix& world, const Rotation& worldRotation);
    void markWorldMatrixDirty();
    void updateWorldMatrix() const;

    Vector3 ownPosition{0, 0, 0};
    Rotation ownRotation;
    Vector3 ownScale{1, 1, 1};

    // If true, the same holds for all objects below, so markWorldMatrixDirty() needn't mark them again.
    mutable bool isWorldMatrixDirty = true;
    mutable std::uint32_t ownVersion = 0;
    mutable Matrix worldMatrix{1};
};

}  // namespace engine
