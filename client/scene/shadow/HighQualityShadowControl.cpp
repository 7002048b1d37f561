#include "client/scene/shadow/HighQualityShadowControl.h"

#include "engine/render/Renderer.h"
#include "engine/render/light/HQMainLightShadowCasterPass.h"
#include "engine/render/light/Light.h"

#include <glm/ext/matrix_clip_space.hpp>

namespace client {

using engine::Bounds;
using engine::Matrix;
using ShadowPass = engine::HQMainLightShadowCasterPass;

void HighQualityShadowControl::onEnabled() {
    ShadowPass::HighQualityShadow = true;
}
void HighQualityShadowControl::onDisabled() {
    ShadowPass::HighQualityShadow = false;
}

void HighQualityShadowControl::shadowCaster(const engine::Handle<engine::Transform>& caster) {
    _shadowCaster = caster;
    renderers.clear();
    CheckRender();
}

void HighQualityShadowControl::CheckRender() {
    if (!_shadowCaster) return;
    renderers.clear();
    for (engine::Renderer& renderer : _shadowCaster->object().collect<engine::Renderer>())
        renderers.emplace_back(renderer);
    if (renderers.empty()) bounds.reset();
    UpdateAABB();
}

void HighQualityShadowControl::onLateUpdate() {
    UpdateAABB();
    FitToScene();
}

void HighQualityShadowControl::UpdateAABB() {
    std::optional<Bounds> modelBounds;
    for (const auto& renderer : renderers) {
        if (!renderer) return;  // the model is being loaded again
        const Bounds rendererBounds = renderer->bounds();
        modelBounds ? modelBounds->grow(rendererBounds) : void(modelBounds = rendererBounds);
    }
    if (modelBounds) bounds = modelBounds;
}

void HighQualityShadowControl::FitToScene() {
    if (!_shadowCaster || !mainLight) return;
    const Matrix worldToLight = mainLight->transform().worldToLocalMatrix();
    // Without bounds, the matrices are invalid, and the engine then draws the ordinary shadows of the scene.
    const Bounds lightSpaceBounds = bounds.value_or(Bounds{}).transformed(worldToLight);
    const float farPlane = lightSpaceBounds.max.z + shadowClipDistance * _shadowCaster->localScale().x;
    projMatrix = glm::orthoRH_NO(lightSpaceBounds.min.x, lightSpaceBounds.max.x, lightSpaceBounds.min.y,
                                 lightSpaceBounds.max.y, lightSpaceBounds.min.z, farPlane);
    viewMatrix = worldToLight;
    // The engine expects a view along the negative z axis.
    for (int column = 0; column < 4; ++column) viewMatrix[column][2] *= -1;
    ShadowPass::viewMatrix = viewMatrix;
    ShadowPass::projMatrix = projMatrix;
}

}  // namespace client
