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
    /// Only kept: nothing moves by itself here, and rays hit triggers, too.
    bool trigger = false;

protected:
    void onEnabled() override;
    void onDisabled() override;

    /// What holds the whole shape, in the object's own space.
    virtual Bounds bounds() const = 0;
    /// A subclass calls this when its bounds() change.
    void shapeChanged();

    /// How far the ray runs to the front of the shape, if that is not more than `longest`. The ray comes in
    /// the object's own space, where `extent` is 1, or 0 along an axis whose scale is 0: there the shape is
    /// flat.
    virtual std::optional<float> hit(const Ray& ray, const Vector3& extent, float longest) const = 0;

private:
    friend std::optional<RayHit> castRay(const Ray& ray, float longest, std::uint32_t layers);
    friend std::vector<RayHit> castRayThrough(const Ray& ray, float longest, std::uint32_t layers);

    /// `found` gets each hit, in no order, and answers how far the ray still goes.
    template <class Found>
    static void cast(const Ray& ray, float longest, std::uint32_t layers, const Found& found);

    /// Most rays pass most colliders far away, and most colliders stand still. So all that a ray needs to see
    /// that lies side by side, and stays until the transform has changed.
    struct Live {
        Collider* collider;
        const Transform* transform;
        std::optional<std::uint32_t> version;  ///< of the transform; none after a change of the shape
        Vector3 centre;                        ///< of a ball in the world that holds it
        float radius;
    };
    static std::vector<Live> live;

    std::optional<float> hitFromWorld(const Ray& ray, float longest) const;

    std::size_t place = 0;  ///< among the live ones
};

}  // namespace engine
