#pragma once

#include "engine/math/Matrix.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Component.h"

#include <vector>

namespace client {

/// Lets a moving model leave copies of itself behind, called ghosts. A ghost stays where the model was, fades
/// out and is removed. Destroying this component removes all ghosts.
class AboutVFXGhostTrail final : public engine::Component {
public:
    bool openGhostTrail = false;  ///< new ghosts are created while this is set
    /// Each ghost is drawn with its own copy of this material, whose `_Opacity` fades it out.
    engine::Handle<engine::Material> ghostMaterial;
    // Times in seconds of game time.
    float intervalTime = 0.1f;  ///< from one ghost to the next
    float lifeTime = 0.5f;      ///< before a ghost begins to fade
    float fadeTime = 0.3f;      ///< how long a ghost fades
    std::vector<engine::Handle<engine::SkinnedMeshRenderer>> skinnedMesh;

protected:
    void onLateUpdate() override;
    void onDestroyed() override;

private:
    struct AboutVFXGhostItem {
        engine::Handle<engine::Mesh> mesh;
        engine::Matrix matrix;
        engine::Handle<engine::Material> mat;
        float age = 0;
        float fadeProgress = 0;

        void dispose() const;
    };
    void CreateGhostItem();
    void FadeGhostItem(float frameTime);
    void DrawGhostItem(float frameTime);

    float updateTime = 0;
    std::vector<AboutVFXGhostItem> ghostList;  ///< the oldest first
};

}  // namespace client
