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

/// On the main camera: gives one model a sharp shadow, which fills the whole shadow map while this component
/// is enabled. Without a model the map stays fitted to the last one. Before the first model, and with one
/// that draws nothing, the whole scene has its ordinary shadows.
class HighQualityShadowControl final : public engine::Component {
public:
    /// The model, with all objects below it.
    const engine::Handle<engine::Transform>& shadowCaster() const { return _shadowCaster; }
    void shadowCaster(const engine::Handle<engine::Transform>& caster);
    /// Must be called when parts of the model were added or removed, or the map stays fitted to the old ones.
    void CheckRender();

    engine::Handle<engine::Light> mainLight;
    /// How far behind the model the shadow may fall, in the model's own scale.
    float shadowClipDistance = 10;

    // How the shadow map was last fitted to the model.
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
    std::optional<engine::Bounds> bounds;  ///< in the world; none before the first model
};

}  // namespace client
