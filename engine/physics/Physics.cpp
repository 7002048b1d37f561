#include "engine/physics/Physics.h"

#include "engine/core/Class.h"
#include "engine/physics/ColliderMembers.h"
#include "engine/physics/MeshCollider.h"

#include <glm/geometric.hpp>

#include <algorithm>

namespace engine {

template <class HitCallback>
void Collider::forEachHit(const Ray& ray, float maxDistance, std::uint32_t layers, const HitCallback& onHit) {
    const Ray normalizedRay{ray.origin, normalized(ray.direction)};
    if (normalizedRay.direction == Vector3()) return;
    for (BoundingSphere& candidate : boundingSpheres) {
        if (const std::uint32_t version = candidate.transform->version(); candidate.version != version) {
            const Bounds bounds =
                candidate.collider->bounds().transformed(candidate.transform->localToWorldMatrix());
            candidate.centre = bounds.centre();
            // Half the diagonal, and a little more because of rounding.
            candidate.radius = glm::length(bounds.size()) * 0.501f;
            candidate.version = version;
        }
        const Vector3 toCentre = candidate.centre - normalizedRay.origin;
        const Vector3 offsetFromRay = glm::cross(toCentre, normalizedRay.direction);
        if (glm::dot(offsetFromRay, offsetFromRay) > candidate.radius * candidate.radius) continue;
        const float distanceAlongRay = glm::dot(toCentre, normalizedRay.direction);
        if (distanceAlongRay < -candidate.radius || distanceAlongRay > maxDistance + candidate.radius)
            continue;
        // A destroyed collider stays in the list until the end of the frame.
        Collider& collider = *candidate.collider;
        if (!(layers & layer::bit(collider.object().layer())) || collider.isDestroyed()) continue;
        if (const auto distance = collider.hitDistanceInWorldSpace(normalizedRay, maxDistance))
            maxDistance = onHit(RayHit{collider.object(), collider, normalizedRay.at(*distance), *distance});
    }
}

std::optional<RayHit> castRay(const Ray& ray, float maxDistance, std::uint32_t layers) {
    std::optional<RayHit> nearest;
    Collider::forEachHit(ray, maxDistance, layers, [&](const RayHit& hit) {
        nearest = hit;
        return hit.distance;
    });
    return nearest;
}

std::vector<RayHit> findAllRayHits(const Ray& ray, float maxDistance, std::uint32_t layers) {
    std::vector<RayHit> hits;
    Collider::forEachHit(ray, maxDistance, layers, [&](const RayHit& hit) {
        hits.push_back(hit);
        return maxDistance;
    });
    std::ranges::sort(hits, {}, &RayHit::distance);
    return hits;
}

void registerPhysicsClasses() {
    describe<Collider, Component>("Collider").members(colliderMembers());
    describe<BoxCollider, Collider>("BoxCollider").members(boxColliderMembers());
    describe<CollisionMesh::IndexedTriangles>("CollisionMesh")
        .field<&CollisionMesh::IndexedTriangles::points>("points")
        .field<&CollisionMesh::IndexedTriangles::triangles>("triangles");
    describe<MeshCollider, Collider>("MeshCollider")
        .property<std::shared_ptr<const CollisionMesh>, &MeshCollider::mesh, &MeshCollider::mesh>("mesh");
    describe<InertCollider, Collider>("KeptCollider").members(inertColliderMembers());
    describe<SphereCollider, InertCollider>("SphereCollider");
    describe<CapsuleCollider, InertCollider>("CapsuleCollider").field<&CapsuleCollider::height>("height");
    describe<CharacterController, InertCollider>("CharacterController")
        .field<&CharacterController::height>("height");
    describe<PhysicsBody, Component>("PhysicsBody").members(physicsBodyMembers());
}

}  // namespace engine
