#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <algorithm>
#include <cstdint>

namespace client {

/// A shape that the swinging bones of a Flexil can't enter, like the back below a cape, or can't leave.
class FlexilColliderBase : public engine::Component {
public:
    enum Direction : std::int32_t { X, Y, Z };
    enum Bound : std::int32_t { Outside, Inside };

    Direction m_Direction = Y;   ///< the capsule's long axis, or the plane's normal
    engine::Vector3 m_Center{};  ///< relative to the collider's object
    Bound m_Bound = Outside;     ///< whether the bones stay outside or inside of the shape

    /// Moves a bone's point out of the shape, or back into it. Point and radius are in units of the world.
    virtual void Collide(engine::Vector3& particlePosition, float particleRadius) const = 0;

protected:
    /// m_Direction as an index, limited to 0 to 2, because the file of a model may contain any number.
    int axis() const { return std::clamp<std::int32_t>(m_Direction, X, Z); }
};

/// A sphere, or a capsule if it is higher than wide.
class FlexilCollider final : public FlexilColliderBase {
public:
    float m_Radius = 0.5f;
    float m_Height = 0;  ///< length of the capsule along m_Direction, including its round ends

    void Collide(engine::Vector3& particlePosition, float particleRadius) const override;
};

/// A plane. Bones stay on the side to which m_Direction points, or with `Inside` on the other one.
class FlexilPlaneCollider final : public FlexilColliderBase {
public:
    void Collide(engine::Vector3& particlePosition, float particleRadius) const override;
};

}  // namespace client
