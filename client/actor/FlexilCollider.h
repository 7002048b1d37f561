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

    /// Moves a place in the world to where it may be. The radius is that of what is there, in the world, too.
    virtual void Collide(engine::Vector3& particlePosition, float particleRadius) const = 0;

protected:
    /// Content may say anything.
    int axis() const { return std::clamp<std::int32_t>(m_Direction, X, Z); }
};

/// A sphere, or a capsule if it is higher than wide.
class FlexilCollider final : public FlexilColliderBase {
public:
    float m_Radius = 0.5f;
    float m_Height = 0;  ///< with both ends, along its direction

    void Collide(engine::Vector3& particlePosition, float particleRadius) const override;
};

/// The side of a plane to which its direction points, or the other one if they shall stay inside.
class FlexilPlaneCollider final : public FlexilColliderBase {
public:
    void Collide(engine::Vector3& particlePosition, float particleRadius) const override;
};

}  // namespace client
