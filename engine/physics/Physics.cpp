#include "engine/physics/Physics.h"

#include "engine/core/Class.h"
#include "engine/physics/ColliderMembers.h"
#include "engine/physics/MeshCollider.h"

#include <glm/geometric.hpp>

#include <algorithm>

namespace engine {

template <class Found>
void Collider::cast(const Ray& ray, float longest, std::uint32_t layers, const Found& found) {
    const Ray straight{ray.origin, normalized(ray.direction)};
    if (straight.direction == Vector3()) return;
    for (Live& candidate : live) {
        if (const std::uint32_t version = candidate.transform->version(); candidate.version != version) {
            const Bounds bounds =
                candidate.collider->bounds().transformed(candidate.transform->localToWorldMatrix());
            candidate.centre = bounds.centre();
            // Half the diagonal, and a little more because of rounding.
            candidate.radius = glm::length(bounds.size()) * 0.501f;
            candidate.version = version;
        }
        const Vector3 toCentre = candidate.centre - straight.origin;
        const Vector3 offsetFromRay = glm::cross(toCentre, straight.direction);
        if (glm::dot(offsetFromRay, offsetFromRay) > candidate.radius * candidate.radius) continue;
        const float along = glm::dot(toCentre, straight.direction);
        if (along < -candidate.radius || along > longest + candidate.radius) continue;
        // A destroyed collider stays in the list until the end of the frame.
        Collider& collider = *candidate.collider;
        if (!(layers & layer::bit(collider.object().layer())) || collider.isDestroyed()) continue;
        if (const auto distance = collider.hitInWorldSpace(straight, longest))
            longest = found(RayHit{collider.object(), collider, straight.at(*distance), *distance});
    }
}

std::optional<RayHit> castRay(const Ray& ray, float longest, std::uint32_t layers) {
    std::optional<RayHit> nearest;
    Collider::cast(ray, longest, layers, [&](const RayHit& hit) {
        nearest = hit;
        return hit.distance;
    });
    return nearest;
}

std::vector<RayHit> findAllRayHits(const Ray& ray, float longest, std::uint32_t layers) {
    std::vector<RayHit> hits;
    Collider::cast(ray, longest, layers, [&](const RayHit& hit) {
        hits.push_back(hit);
        return longest;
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
    describe<KeptCollider, Collider>("KeptCollider").members(keptColliderMembers());
    describe<SphereCollider, KeptCollider>("SphereCollider");
    describe<CapsuleCollider, KeptCollider>("CapsuleCollider").field<&CapsuleCollider::height>("height");
    describe<CharacterController, KeptCollider>("CharacterController")
        .field<&CharacterController::height>("height");
    describe<PhysicsBody, Component>("PhysicsBody").members(physicsBodyMembers());
}

}  // namespace engine
