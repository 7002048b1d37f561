#pragma once

#include "engine/core/Members.h"
#include "engine/physics/BoxCollider.h"

namespace engine {

consteval auto colliderMembers() {
    return Members<Collider>().field<&Collider::trigger>("trigger");
}

consteval auto boxColliderMembers() {
    return Members<BoxCollider>()
        .property<Vector3, &BoxCollider::centre, &BoxCollider::centre>("centre")
        .property<Vector3, &BoxCollider::size, &BoxCollider::size>("size");
}

}  // namespace engine
