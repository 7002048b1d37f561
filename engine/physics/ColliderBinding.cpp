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

}  // namespace engine
