#include "client/effect/AboutVFXGhostTrail.h"

#include "engine/app/Clock.h"
#include "engine/render/DrawMesh.h"
#include "engine/scene/SceneObject.h"

#include <utility>

namespace client {

void AboutVFXGhostTrail::AboutVFXGhostItem::dispose() const {
    engine::destroy(mesh);
    engine::destroy(mat);
}

void AboutVFXGhostTrail::onLateUpdate() {
    const float frameTime = engine::Clock::getInstance().frameTime();
    if (openGhostTrail && (updateTime += frameTime) >= intervalTime) {
        updateTime = 0;
        CreateGhostItem();
    }
    FadeGhostItem(frameTime);
    DrawGhostItem(frameTime);
}

void AboutVFXGhostTrail::CreateGhostItem() {
    if (!ghostMaterial) return;  // the downloaded content hasn't set it
    for (const auto& renderer : skinnedMesh)
        if (renderer)
            ghostList.push_back(
                {renderer->bake(), renderer->transform().localToWorldMatrix(), ghostMaterial->copy()});
}

void AboutVFXGhostTrail::FadeGhostItem(float frameTime) {
    static const engine::ShaderInputName opacity("_Opacity");
    std::erase_if(ghostList, [&](AboutVFXGhostItem& item) {
        if (item.age <= lifeTime) return false;
        item.fadeProgress += frameTime / fadeTime;
        if (item.fadeProgress > 1) {
            item.dispose();
            return true;
        }
        item.mat->set(opacity, 1 - item.fadeProgress);
        return false;
    });
}

void AboutVFXGhostTrail::DrawGhostItem(float frameTime) {
    for (AboutVFXGhostItem& item : ghostList) {
        item.age += frameTime;
        engine::drawMesh(item.mesh, item.matrix, item.mat, object().layer());
    }
}

void AboutVFXGhostTrail::onDestroyed() {
    for (const AboutVFXGhostItem& item : std::exchange(ghostList, {})) item.dispose();
}

}  // namespace client
