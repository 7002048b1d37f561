#pragma once

#include "engine/core/Callback.h"
#include "engine/core/Shared.h"
#include "engine/math/Colour.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

namespace client {

/// A counter that several calls of EffectUitl::resetPanelDepth() share.
struct CountData : engine::Shared {
    std::int32_t count = 0;
};

/// The shaders that the materials of a model had before EffectUitl::setShader() replaced them.
struct ReplacedShaders : engine::Shared {
    struct ShaderPair {
        engine::Handle<engine::Shader> original;
        engine::Handle<engine::Shader> replacement;  ///< the shader that setShader() has set last
    };
    /// For each renderer, one entry per material.
    std::unordered_map<engine::Handle<engine::Renderer>, std::vector<ShaderPair>> shaders;
};

/// Changes a scene object together with all its descendants. Used for effects, actors and windows. Main
/// thread only.
class EffectUitl {
public:
    using Object = engine::Handle<engine::SceneObject>;
    using MaterialCallback = engine::Callback<void(const engine::Handle<engine::Material>&)>;

    static constexpr const char* GUI_TICK = "GUI";
    static constexpr const char* FIGHT_TICK = "FIGHT";

    /// Puts the object on this layer, and all its descendants with a renderer, also hidden ones.
    static void transLayer(const Object& root, std::int32_t layer);
    /// Gives the panels of this tree the depths `depth`, `depth + offset` and so on, parents before their
    /// children. If several calls get the same `sharedCounter`, each continues where the previous one has
    /// stopped.
    static void resetPanelDepth(const Object& root, std::int32_t depth, std::int32_t offset,
                                const std::shared_ptr<CountData>& sharedCounter = nullptr);

    /// Gives all materials another shader, or their original ones if `shader` is null, and then calls
    /// `callBack` for each material. Particle systems get `particleShader`; without it, `showsParticles`
    /// shows or hides them. An object with a NeverChangeShader stays as it is, with all its descendants.
    static void setShader(const Object& root, const std::shared_ptr<ReplacedShaders>& replacedShaders,
                          const engine::Handle<engine::Shader>& shader, const MaterialCallback& callBack = {},
                          bool showsParticles = true,
                          const engine::Handle<engine::Shader>& particleShader = nullptr);
    /// Calls `callBack` for each material, except those of particle systems.
    static void setShaderParam(const Object& root, const MaterialCallback& callBack);

    // These two functions change only the descendants of `root`, not `root` itself.

    /// Sets the colour of each renderer's first material. With hidesParticles, particle systems are hidden,
    /// otherwise shown.
    static void setColor(const Object& root, const engine::Colour& color, bool hidesParticles);
    static void resetAddDepth(const Object& root, std::int32_t renderQueue);

    /// Shows or hides `object` if it is a particle system.
    static void setParticleState(const Object& object, bool isShown);

    // These two functions skip hidden objects.

    /// With isUI, the scales of all parent objects apply to the particles, and the scale of their own object
    /// becomes 1. Otherwise only the scale of their own object applies.
    static void setParticleScaleMode(const Object& root, bool isUI);
    /// Stops all animations and particles of the object and its descendants, or continues them. The
    /// animations then play at defaultSpeed.
    static void updateAvatarPause(const Object& avatar, bool isPause, float defaultSpeed);
};

/// Marks an object that EffectUitl::setShader() skips.
class NeverChangeShader final : public engine::Component {};

}  // namespace client
