#include "client/actor/FlexilCollider.h"

#include "engine/scene/Transform.h"

#include <glm/geometric.hpp>

#include <algorithm>

namespace client {

using engine::Vector3;

void FlexilCollider::Collide(Vector3& particlePosition, float particleRadius) const {
    const float radius = m_Radius * glm::length(Vector3(transform().localToWorldMatrix()[0]));
    const float allowedDistance =
        m_Bound == Outside ? radius + particleRadius : std::max(radius - particleRadius, 0.0f);

    // Finds the point on the capsule's centre line that is nearest to the particle.
    const float halfLength = std::max(m_Height * 0.5f - m_Radius, 0.0f);
    Vector3 lower = m_Center, upper = m_Center;
    lower[axis()] -= halfLength;
    upper[axis()] += halfLength;
    Vector3 nearestPoint = transform().pointToWorld(lower);
    if (halfLength > 0) {
        const Vector3 centreLine = transform().pointToWorld(upper) - nearestPoint;
        const float squaredLength = glm::dot(centreLine, centreLine);
        const float projection = glm::dot(particlePosition - nearestPoint, centreLine);
        if (squaredLength > 0)
            nearestPoint += centreLine * std::clamp(projection / squaredLength, 0.0f, 1.0f);
    }

    const Vector3 fromNearestPoint = particlePosition - nearestPoint;
    const float distance = glm::length(fromNearestPoint);
    if (distance > 0 && (m_Bound == Outside ? distance < allowedDistance : distance > allowedDistance))
        particlePosition = nearestPoint + fromNearestPoint * (allowedDistance / distance);
}

void FlexilPlaneCollider::Collide(Vector3& particlePosition, float /*particleRadius*/) const {
    const Vector3 normal = engine::normalized(Vector3(transform().localToWorldMatrix()[axis()]));
    const float height = glm::dot(normal, particlePosition - transform().pointToWorld(m_Center));
    if (m_Bound == Outside ? height < 0 : height > 0) particlePosition -= normal * height;
}

}  // namespace client
