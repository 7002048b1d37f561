#pragma once

#include "engine/math/Matrix.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

#include <vector>

namespace engine {

/// Shows a mesh in this frame only, to every camera that sees the layer: for what is no object of its own,
/// like the after-images of somebody who runs. All its parts get the one material.
void drawMesh(const Handle<Mesh>& mesh, const Matrix& toWorld, const Handle<Material>& material, int layer);

/// What has come in this frame. Inside this folder only.
struct MeshOfFrame {
    Handle<Mesh> mesh;
    Matrix toWorld;
    Handle<Material> material;
    int layer;
};
const std::vector<MeshOfFrame>& meshesOfFrame();

}  // namespace engine
