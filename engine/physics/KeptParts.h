#pragma once

#include "engine/physics/Collider.h"

namespace engine {

// Scenes and scripts set the values of these components. The values are kept, but have no effect: rays don't
// hit these colliders, and there is no physics simulation.

class KeptCollider : public Collider {
public:
    Vector3 centre;
    float radius = 0.5f;

protected:
    Bounds bounds() const override { return {}; }
    std::optional<float> hit(const Ray&, const Vector3&, float) const override { return {}; }
};

class SphereCollider final : public KeptCollider {};

class CapsuleCollider final : public KeptCollider {
public:
    float height = 2;
};

class CharacterController final : public KeptCollider {
public:
    float height = 2;
};

class PhysicsBody final : public Component {
public:
    bool kinematic = false;
    bool gravity = true;
    float mass = 1;
    float drag = 0;
    float angularDrag = 0.05f;
};

}  // namespace engine
