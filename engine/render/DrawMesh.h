#pragma once

#include "engine/math/Matrix.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

#include <vector>

namespace engine {

/// Draws a mesh in this frame only, for every camera that sees the layer. It serves things without an object
/// of their own, like the after-images of a running actor. All parts of the mesh get this material.
void drawMesh(const Handle<Mesh>& mesh, const Matrix& toWorld, const Handle<Material>& material, int layer);

/// What was given to drawMesh() in this frame. Inside this folder only.
struct MeshOfFrame {
    Handle<Mesh> mesh;
    Matrix toWorld;
    Handle<Material> material;
    int layer;
};
const std::vector<MeshOfFrame>& meshesOfFrame();

}  // namespace engine
