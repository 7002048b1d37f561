#pragma once

#include "engine/math/Matrix.h"
#include "engine/math/Rotation.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <cstdint>

namespace engine {

/// Where an object stands, how it is turned and scaled. Every object has exactly one, which goes with it.
/// "local" is as seen from the parent, everything else in the world. Scales of 0 and below are used.
/// Writing is cheap however much lies below: world values are worked out when somebody reads them.
class Transform final : public Component {
public:
    const Vector3& localPosition() const { return ownPosition; }
    void localPosition(const Vector3& position);
    /// Kept as it was written.
    const Rotation& localRotation() const { return ownRotation; }
    void localRotation(const Rotation& rotation);
    /// Turns about the parent's z, then x, then y axis, in degrees. Reads back as 0 to 360.
    Vector3 localEuler() const { return ownRotation.euler(); }
    void localEuler(const Vector3& degrees) { localRotation(Rotation::fromEuler(degrees)); }
    const Vector3& localScale() const { return ownScale; }
    void localScale(const Vector3& scale);

    Vector3 position() const { return Vector3(toWorld()[3]); }
    void position(const Vector3& position);
    Rotation rotation() const;
    void rotation(const Rotation& rotation);
    Vector3 euler() const { return rotation().euler(); }
    void euler(const Vector3& degrees) { rotation(Rotation::fromEuler(degrees)); }
    /// As near as three numbers can tell it when turned objects lie below unevenly scaled ones.
    Vector3 scale() const;

    Vector3 right() const { return rotation() * axis::right; }
    Vector3 up() const { return rotation() * axis::up; }
    Vector3 forward() const { return rotation() * axis::forward; }

    /// Turns forward to a point. Towards its own place nothing turns.
    void lookAt(const Vector3& point, const Vector3& up = axis::up);
    /// Around an axis through a point of the world.
    void turnAround(const Vector3& centre, const Vector3& axis, float degrees);

    const Matrix& toWorld() const {
        if (isStale) refresh();
        return worldMatrix;
    }
    /// Where a scale is 0, it gives 0 in that direction.
    Matrix toLocal() const;

    Vector3 pointToWorld(const Vector3& point) const { return transformPoint(toWorld(), point); }
    Vector3 pointToLocal(const Vector3& point) const { return transformPoint(toLocal(), point); }
    /// A direction is only turned and keeps its length; a vector is turned and scaled.
    Vector3 directionToWorld(const Vector3& direction) const { return rotation() * direction; }
    Vector3 directionToLocal(const Vector3& direction) const { return rotation().inverse() * direction; }
    Vector3 vectorToWorld(const Vector3& vector) const { return transformVector(toWorld(), vector); }
    Vector3 vectorToLocal(const Vector3& vector) const { return transformVector(toLocal(), vector); }

    /// Another number whenever the world values may have changed, for those who keep something made from
    /// them.
    std::uint32_t version() const {
        if (isStale) refresh();
        return changes;
    }

private:
    friend class SceneObject;

    const Transform* above() const;
    Rotation rotationToLocal(const Rotation& rotation) const;
    /// Stands in the world as this tells.
    void placeAs(const Matrix& world, const Rotation& worldRotation);
    void markStale();
    void refresh() const;

    Vector3 ownPosition{0, 0, 0};
    Rotation ownRotation;
    Vector3 ownScale{1, 1, 1};

    // What is stale has only stale ones below it, so a second change needs no walk.
    mutable bool isStale = true;
    mutable std::uint32_t changes = 0;
    mutable Matrix worldMatrix{1};
};

}  // namespace engine
