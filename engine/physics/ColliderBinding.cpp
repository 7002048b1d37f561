#include "engine/physics/ColliderMembers.h"
#include "engine/physics/MeshCollider.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

namespace engine {

void bindCollider(const script::Module& module) {
    module.bindClass<Collider, Component>("Collider").members(colliderMembers());
}

void bindBoxCollider(const script::Module& module) {
    module.bindClass<BoxCollider, Collider>("BoxCollider").members(boxColliderMembers());
}

void bindMeshCollider(const script::Module& module) {
    module.bindClass<MeshCollider, Collider>("MeshCollider");
}

void bindSphereCollider(const script::Module& module) {
    module.bindClass<SphereCollider, Collider>("SphereCollider").members(inertColliderMembers());
}

void bindCapsuleCollider(const script::Module& module) {
    module.bindClass<CapsuleCollider, Collider>("CapsuleCollider")
        .members(inertColliderMembers())
        .field<&CapsuleCollider::height>("height");
}

void bindCharacterController(const script::Module& module) {
    module.bindClass<CharacterController, Collider>("CharacterController")
        .members(inertColliderMembers())
        .field<&CharacterController::height>("height");
}

void bindPhysicsBody(const script::Module& module) {
    module.bindClass<PhysicsBody, Component>("PhysicsBody").members(physicsBodyMembers());
}

}  // namespace engine
