#pragma once

#include "engine/core/Members.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/InertComponents.h"

namespace engine {

consteval auto colliderMembers() {
    return Members<Collider>().field<&Collider::isTrigger>("trigger");
}

consteval auto boxColliderMembers() {
    return Members<BoxCollider>()
        .property<Vector3, &BoxCollider::centre, &BoxCollider::centre>("centre")
        .property<Vector3, &BoxCollider::size, &BoxCollider::size>("size");
}

consteval auto inertColliderMembers() {
    return Members<InertCollider>().field<&InertCollider::centre>("centre").field<&InertCollider::radius>(
        "radius");
}

consteval auto physicsBodyMembers() {
    return Members<PhysicsBody>()
        .field<&PhysicsBody::isKinematic>("kinematic")
        .field<&PhysicsBody::usesGravity>("gravity")
        .field<&PhysicsBody::mass>("mass")
        .field<&PhysicsBody::drag>("drag")
        .field<&PhysicsBody::angularDrag>("angularDrag");
}

}  // namespace engine
