#include "engine/render/DrawMesh.h"

#include "engine/scene/Frame.h"

#include <vector>

namespace engine {
namespace {

std::vector<QueuedMesh>& queuedMeshList() {
    static std::vector<QueuedMesh>& instance = *new std::vector<QueuedMesh>;
    return instance;
}

void clearQueuedMeshes() {
    queuedMeshList().clear();
}

}  // namespace

void drawMesh(const Handle<Mesh>& mesh, const Matrix& toWorld, const Handle<Material>& material, int layer) {
    // The first call registers clearQueuedMeshes(), which clears the list at the end of each frame.
    [[maybe_unused]] static const bool isRegistered =
        (Frame::getInstance().addCallback(FrameMoment::end, &clearQueuedMeshes), true);
    queuedMeshList().push_back({mesh, toWorld, material, layer});
}

const std::vector<QueuedMesh>& queuedMeshes() {
    return queuedMeshList();
}

}  // namespace engine
