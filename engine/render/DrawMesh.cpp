#include "engine/render/DrawMesh.h"

#include "engine/scene/Frame.h"

#include <vector>

namespace engine {
namespace {

std::vector<MeshOfFrame>& meshList() {
    static std::vector<MeshOfFrame>& instance = *new std::vector<MeshOfFrame>;
    return instance;
}

void forgetMeshes() {
    meshList().clear();
}

}  // namespace

void drawMesh(const Handle<Mesh>& mesh, const Matrix& toWorld, const Handle<Material>& material, int layer) {
    // From the first call on, the list is cleared at the end of each frame, even if nothing was drawn.
    [[maybe_unused]] static const bool isCleared =
        (Frame::getInstance().at(Moment::end, &forgetMeshes), true);
    meshList().push_back({mesh, toWorld, material, layer});
}

const std::vector<MeshOfFrame>& meshesOfFrame() {
    return meshList();
}

}  // namespace engine
