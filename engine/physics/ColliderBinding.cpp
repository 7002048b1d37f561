#include "engine/physics/BoxCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/script/BoundClass.h"
#include "engine/script/EngineBindings.h"

namespace engine {

void bindCollider(const script::Module& module) {
    module.bindClass<Collider, Component>("Collider").field<&Collider::trigger>("trigger");
}

void bindBoxCollider(const script::Module& module) {
    module.bindClass<BoxCollider, Collider>("BoxCollider")
        .property<Vector3, &BoxCollider::centre, &BoxCollider::centre>("centre")
        .property<Vector3, &BoxCollider::size, &BoxCollider::size>("size");
}

void bindMeshCollider(const script::Module& module) {
    module.bindClass<MeshCollider, Collider>("MeshCollider");
}

}  // namespace engine
