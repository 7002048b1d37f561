#pragma once

#include "engine/math/Ray.h"
#include "engine/physics/Collider.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>
#include <limits>
#include <optional>
#include <vector>

namespace engine {

struct RayHit {
    Handle<SceneObject> object;
    Handle<Collider> collider;
    Vector3 point;
    float distance;  ///< in units of the world
};

inline constexpr std::uint32_t allLayers = ~std::uint32_t{0};

/// Finds the nearest collider that the ray hits. One in which the ray starts isn't hit. Main thread only.
///
///     if (const auto hit = castRay({above, -axis::up}, 25, layer::mask(layer::ground))) stand(hit->point);
std::optional<RayHit> castRay(const Ray& ray, float maxDistance = std::numeric_limits<float>::infinity(),
                              std::uint32_t layers = allLayers);

/// Finds all colliders that the ray hits, even if they are behind others. The nearest comes first.
std::vector<RayHit> findAllRayHits(const Ray& ray, float maxDistance = std::numeric_limits<float>::infinity(),
                                   std::uint32_t layers = allLayers);

/// Registers the classes of engine/physics, so that scenes, templates and scripts can use them.
void registerPhysicsClasses();

}  // namespace engine
