#pragma once

#include "engine/physics/Collider.h"

namespace engine {

// Scenes and scripts set the values of these components. The values are kept, but have no effect: rays don't
// hit these colliders, and there is no physics simulation.

class InertCollider : public Collider {
public:
    Vector3 centre;
    float radius = 0.5f;

protected:
    Bounds bounds() const override { return {}; }
    std::optional<float> hitDistance(const Ray&, const Vector3&, float) const override { return {}; }
};

class SphereCollider final : public InertCollider {};

class CapsuleCollider final : public InertCollider {
public:
    float height = 2;
};

class CharacterController final : public InertCollider {
public:
    float height = 2;
};

class PhysicsBody final : public Component {
public:
    bool isKinematic = false;
    bool usesGravity = true;
    float mass = 1;
    float drag = 0;
    float angularDrag = 0.05f;
};

}  // namespace engine
