#include "client/actor/FlexilCollider.h"

#include "engine/scene/Transform.h"

#include <glm/geometric.hpp>

#include <algorithm>

namespace client {

using engine::Vector3;

void FlexilCollider::Collide(Vector3& particlePosition, float particleRadius) const {
    const float radius = m_Radius * glm::length(Vector3(transform().localToWorldMatrix()[0]));
    const float allowed =
        m_Bound == Outside ? radius + particleRadius : std::max(radius - particleRadius, 0.0f);

    // Finds the point on the capsule's centre line that is nearest to the particle.
    const float half = std::max(m_Height * 0.5f - m_Radius, 0.0f);
    Vector3 lower = m_Center, upper = m_Center;
    lower[axis()] -= half;
    upper[axis()] += half;
    Vector3 nearest = transform().pointToWorld(lower);
    if (half > 0) {
        const Vector3 line = transform().pointToWorld(upper) - nearest;
        const float squaredLength = glm::dot(line, line);
        const float along = glm::dot(particlePosition - nearest, line);
        if (squaredLength > 0) nearest += line * std::clamp(along / squaredLength, 0.0f, 1.0f);
    }

    const Vector3 away = particlePosition - nearest;
    const float distance = glm::length(away);
    if (distance > 0 && (m_Bound == Outside ? distance < allowed : distance > allowed))
        particlePosition = nearest + away * (allowed / distance);
}

void FlexilPlaneCollider::Collide(Vector3& particlePosition, float /*particleRadius*/) const {
    const Vector3 normal = engine::normalized(Vector3(transform().localToWorldMatrix()[axis()]));
    const float height = glm::dot(normal, particlePosition - transform().pointToWorld(m_Center));
    if (m_Bound == Outside ? height < 0 : height > 0) particlePosition -= normal * height;
}

}  // namespace client
