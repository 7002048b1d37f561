#include "engine/physics/MeshCollider.h"

#include <utility>

namespace engine {

void MeshCollider::mesh(std::shared_ptr<const CollisionMesh> mesh) {
    ownMesh = std::move(mesh);
    invalidateBounds();
}

}  // namespace engine
