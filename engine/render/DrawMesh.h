#pragma once

#include "engine/math/Matrix.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

#include <vector>

namespace engine {

/// Draws a mesh in this frame only, with every camera that shows the layer. This is for things without a
/// scene object, like the after-images of a running actor.
void drawMesh(const Handle<Mesh>& mesh, const Matrix& toWorld, const Handle<Material>& material, int layer);

/// A mesh that was given to drawMesh() in this frame. Only for engine/render and tests.
struct QueuedMesh {
    Handle<Mesh> mesh;
    Matrix toWorld;
    Handle<Material> material;
    int layer;
};
const std::vector<QueuedMesh>& queuedMeshes();

}  // namespace engine
