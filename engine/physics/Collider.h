#pragma once

#include "engine/math/Ray.h"
#include "engine/scene/Component.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

namespace engine {

struct RayHit;

/// Base class of the shapes that rays can hit. Rays ignore a collider that is disabled, or whose object is
/// hidden. All changes take effect with the next ray.
class Collider : public Component {
public:
    /// This value has no effect: there is no physics simulation, and rays hit triggers like other colliders.
    bool isTrigger = false;

protected:
    void onEnabled() override;
    void onDisabled() override;

    /// A box around the whole shape, in the object's own space.
    virtual Bounds bounds() const = 0;
    /// A subclass calls this when its bounds() change.
    void invalidateBounds();

    /// The distance along the ray to the front of the shape. Empty if the ray misses the shape, or if the
    /// distance is longer than `maxDistance`. The ray is given in the object's own space. `axisMask` is 1
    /// along each axis, except for an axis whose scale is 0: there it is 0, because the shape is flat.
    virtual std::optional<float> hitDistance(const Ray& ray, const Vector3& axisMask,
                                             float maxDistance) const = 0;

private:
    friend std::optional<RayHit> castRay(const Ray& ray, float maxDistance, std::uint32_t layers);
    friend std::vector<RayHit> findAllRayHits(const Ray& ray, float maxDistance, std::uint32_t layers);

    /// Calls `onHit` for each hit, in no particular order. `onHit` returns the new value of `maxDistance`.
    template <class HitCallback>
    static void forEachHit(const Ray& ray, float maxDistance, std::uint32_t layers, const HitCallback& onHit);

    /// A sphere around a collider. Most rays miss most colliders, and a test against the sphere shows that
    /// quickly, also because the spheres lie side by side in memory.
    struct BoundingSphere {
        Collider* collider;
        const Transform* transform;
        /// The transform's version() when the sphere was last calculated; empty after a change of the shape.
        std::optional<std::uint32_t> version;
        Vector3 centre;  ///< the centre of the sphere, in the world
        float radius;
    };
    static std::vector<BoundingSphere> boundingSpheres;

    std::optional<float> hitDistanceInWorldSpace(const Ray& ray, float maxDistance) const;

    std::size_t sphereIndex = 0;  ///< index of this collider's sphere in `boundingSpheres`
};

}  // namespace engine
