#pragma once

#include "engine/math/Ray.h"
#include "engine/scene/Component.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

namespace engine {

struct RayHit;

/// What rays can hit, while it is live. Every change counts from the next ray on.
class Collider : public Component {
public:
    /// Stored without effect: there is no physics simulation, and rays hit triggers like other colliders.
    bool trigger = false;

protected:
    void onEnabled() override;
    void onDisabled() override;

    /// A box around the whole shape, in the object's own space.
    virtual Bounds bounds() const = 0;
    /// A subclass calls this when its bounds() change.
    void shapeChanged();

    /// The distance along the ray to the front of the shape; none when it is longer than `longest`. The ray
    /// is given in the object's own space. `extent` is 1, but 0 along an axis whose scale is 0: there the
    /// shape is flat.
    virtual std::optional<float> hit(const Ray& ray, const Vector3& extent, float longest) const = 0;

private:
    friend std::optional<RayHit> castRay(const Ray& ray, float longest, std::uint32_t layers);
    friend std::vector<RayHit> castRayThrough(const Ray& ray, float longest, std::uint32_t layers);

    /// Calls `found` for each hit, in no particular order. `found` returns how far the ray still goes.
    template <class Found>
    static void cast(const Ray& ray, float longest, std::uint32_t layers, const Found& found);

    /// What a ray needs to rule out a collider that it passes far away, as most rays do. It is kept side by
    /// side in memory, and calculated anew only when the transform or the shape has changed.
    struct Live {
        Collider* collider;
        const Transform* transform;
        std::optional<std::uint32_t> version;  ///< of the transform; none after a change of the shape
        Vector3 centre;                        ///< of a sphere around the collider, in the world
        float radius;
    };
    static std::vector<Live> live;

    std::optional<float> hitFromWorld(const Ray& ray, float longest) const;

    std::size_t place = 0;  ///< its index in `live`
};

}  // namespace engine
