#pragma once

#include "engine/math/Matrix.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Component.h"

#include <vector>

namespace client {

/// Lets a model leave pictures of itself behind while it moves. Each stays where it was taken, fades, and
/// goes. Destroying this component removes them, too.
class AboutVFXGhostTrail final : public engine::Component {
public:
    bool openGhostTrail = false;  ///< whether new pictures are taken
    /// Each picture is drawn with its own copy of this material, and fades by its `_Opacity`.
    engine::Handle<engine::Material> ghostMaterial;
    // In seconds of game time.
    float intervalTime = 0.1f;
    float lifeTime = 0.5f;  ///< before it fades
    float fadeTime = 0.3f;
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
        float fadeLerp = 0;

        void dispose() const;
    };
    void CreateGhostItem();
    void FadeGhostItem(float frameTime);
    void DrawGhostItem(float frameTime);

    float updateTime = 0;
    std::vector<AboutVFXGhostItem> ghostList;  ///< the oldest first
};

}  // namespace client
