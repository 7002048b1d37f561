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

/// A sharp shadow for one model, which fills the whole shadow map while this is live. It is on the main
/// camera. Without a model the map stays fitted to the last one; before the first, and for one that shows
/// nothing, the whole scene has its ordinary shadows.
class HighQualityShadowControl final : public engine::Component {
public:
    /// Whose shadow it is, with all below it.
    const engine::Handle<engine::Transform>& shadowCaster() const { return _shadowCaster; }
    void shadowCaster(const engine::Handle<engine::Transform>& caster);
    /// After parts of the model came or went: until then it counts as it was.
    void CheckRender();

    engine::Handle<engine::Light> mainLight;
    /// How far behind the model the shadow may fall, in the model's own scale.
    float shadowClipDistance = 10;

    // The latest fit.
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
