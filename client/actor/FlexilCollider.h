#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <algorithm>
#include <cstdint>

namespace client {

/// A shape that swinging bones stay out of, like the back below a cape, or inside of. See Flexil.
class FlexilColliderBase : public engine::Component {
public:
    enum Direction : std::int32_t { X, Y, Z };
    enum Bound : std::int32_t { Outside, Inside };

    Direction m_Direction = Y;   ///< an axis of its object
    engine::Vector3 m_Center{};  ///< as seen from its object
    Bound m_Bound = Outside;     ///< where the bones may be

    /// Moves a point of a bone to where it may be. The point and its radius are in units of the world.
    virtual void Collide(engine::Vector3& particlePosition, float particleRadius) const = 0;

protected:
    /// The content may give m_Direction any value.
    int axis() const { return std::clamp<std::int32_t>(m_Direction, X, Z); }
};

/// A sphere, or a capsule if it is higher than wide.
class FlexilCollider final : public FlexilColliderBase {
public:
    float m_Radius = 0.5f;
    float m_Height = 0;  ///< along m_Direction, with both round ends

    void Collide(engine::Vector3& particlePosition, float particleRadius) const override;
};

/// A plane. Bones stay on the side to which m_Direction points, or with `Inside` on the other one.
class FlexilPlaneCollider final : public FlexilColliderBase {
public:
    void Collide(engine::Vector3& particlePosition, float particleRadius) const override;
};

}  // namespace client
