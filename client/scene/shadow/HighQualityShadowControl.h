#pragma once

#include "engine/math/Bounds.h"
#include "engine/math/Matrix.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <array>
#include <optional>
#include <vector>

namespace engine {
class Light;
class Renderer;
}  // namespace engine

namespace client {

/// A component of the main camera that gives one model a sharp shadow. While it is enabled, the whole shadow
/// map is used for this model. If the model is removed, the shadow map still covers its last position. Before
/// the first model is set, or if the model has nothing to draw, the whole scene has its ordinary shadows.
class HighQualityShadowControl final : public engine::Component {
public:
    /// The model that gets the sharp shadow, with all its descendants.
    const engine::Handle<engine::Transform>& shadowCaster() const { return _shadowCaster; }
    void shadowCaster(const engine::Handle<engine::Transform>& caster);
    /// Must be called when parts of the model were added or removed. Otherwise, the shadow map still fits the
    /// old parts.
    void CheckRender();

    engine::Handle<engine::Light> mainLight;
    /// How far behind the model its shadow may fall, in the model's own scale.
    float shadowClipDistance = 10;

    // These matrices say which part of the world the shadow map covers.
    engine::Matrix viewMatrix{0};
    engine::Matrix projMatrix{0};

protected:
    void onEnabled() override;
    void onDisabled() override;
    void onStarted() override { CheckRender(); }
    void onLateUpdate() override;

private:
    void UpdateAABB();
    void FitToScene();

    engine::Handle<engine::Transform> _shadowCaster;
    std::vector<engine::Handle<engine::Renderer>> renderers;
    std::optional<engine::Bounds> bounds;  ///< of the model, in world space; empty until a model is set
};

}  // namespace client
