#pragma once

#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Component.h"

#include <vector>

namespace client {

/// Lets a model leave pictures of itself behind while it moves. So far it only knows which; drawing them is
/// still to come.
class AboutVFXGhostTrail final : public engine::Component {
public:
    bool openGhostTrail = false;
    engine::Handle<engine::Material> ghostMaterial;
    std::vector<engine::Handle<engine::SkinnedMeshRenderer>> skinnedMesh;
};

}  // namespace client
