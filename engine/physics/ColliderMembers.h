#pragma once

#include "engine/core/Members.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/KeptParts.h"

namespace engine {

consteval auto colliderMembers() {
    return Members<Collider>().field<&Collider::trigger>("trigger");
}

consteval auto boxColliderMembers() {
    return Members<BoxCollider>()
        .property<Vector3, &BoxCollider::centre, &BoxCollider::centre>("centre")
        .property<Vector3, &BoxCollider::size, &BoxCollider::size>("size");
}

consteval auto keptColliderMembers() {
    return Members<KeptCollider>().field<&KeptCollider::centre>("centre").field<&KeptCollider::radius>(
        "radius");
}

consteval auto physicsBodyMembers() {
    return Members<PhysicsBody>()
        .field<&PhysicsBody::kinematic>("kinematic")
        .field<&PhysicsBody::gravity>("gravity")
        .field<&PhysicsBody::mass>("mass")
        .field<&PhysicsBody::drag>("drag")
        .field<&PhysicsBody::angularDrag>("angularDrag");
}

}  // namespace engine
