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

/// The nearest live collider that a ray meets. One in which the ray begins isn't hit. Main thread only.
///
///     if (const auto hit = castRay({above, -axis::up}, 25, layer::mask(layer::ground))) stand(hit->point);
std::optional<RayHit> castRay(const Ray& ray, float longest = std::numeric_limits<float>::infinity(),
                              std::uint32_t layers = allLayers);

/// All live colliders that the ray meets, also behind each other. The nearest comes first.
std::vector<RayHit> castRayThrough(const Ray& ray, float longest = std::numeric_limits<float>::infinity(),
                                   std::uint32_t layers = allLayers);

/// Lets scenes, templates and scripts name the classes of this folder. The program calls it at its start.
void describePhysicsClasses();

}  // namespace engine
