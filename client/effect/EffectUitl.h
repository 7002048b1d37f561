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

/// A counter that several calls share.
struct CountData : engine::Shared {
    std::int32_t count = 0;
};

/// The shaders that the materials of a model had before EffectUitl::setShader() replaced them.
struct ShaderDic : engine::Shared {
    struct Swapped {
        engine::Handle<engine::Shader> own;
        engine::Handle<engine::Shader> given;  ///< its replacement, to notice when others change the shader
    };
    /// Of each renderer, one for each of its materials.
    std::unordered_map<engine::Handle<engine::Renderer>, std::vector<Swapped>> shaders;
};

/// Changes an object with all that lies below it, for effects, actors and windows. Main thread only.
class EffectUitl {
public:
    using Object = engine::Handle<engine::SceneObject>;
    using MaterialCallback = engine::Callback<void(const engine::Handle<engine::Material>&)>;

    static constexpr const char* GUI_TICK = "GUI";
    static constexpr const char* FIGHT_TICK = "FIGHT";

    /// Puts the object and all renderers below it on this layer, also hidden ones.
    static void transLayer(const Object& go, std::int32_t layer);
    /// Gives the panels the depths `depth`, `depth + offset` and so on, parents before their children.
    /// Several trees can share a counter.
    static void resetPanelDepth(const Object& t, std::int32_t depth, std::int32_t offset,
                                const std::shared_ptr<CountData>& cdata = nullptr);

    /// Gives all materials another shader, or with none their own ones back, then hands each to the callback.
    /// Particles are shown or hidden, or get a shader of their own. What lies below a NeverChangeShader stays
    /// as it is.
    static void setShader(const Object& t, const std::shared_ptr<ShaderDic>& shaderDic,
                          const engine::Handle<engine::Shader>& shader, const MaterialCallback& callBack = {},
                          bool showPar = true, const engine::Handle<engine::Shader>& parShader = nullptr);
    /// Calls back for each material, except those of particles.
    static void setShaderParam(const Object& t, const MaterialCallback& callBack);

    // These leave out the object itself.

    /// With isAlpha the particles are hidden, else shown.
    static void setColor(const Object& t, const engine::Colour& color, bool isAlpha);
    static void resetAddDepth(const Object& t, std::int32_t addDepth);

    /// Shows or hides the object when it has particles itself.
    static void setParticleState(const Object& go, bool val);
    /// With isUI the particles follow the scale of all objects above them, otherwise only their own.
    static void setParticleScaleMode(const Object& go, bool isUI);
    /// Stops all animations and particles below the object, or continues them, animations at defaultSpeed.
    static void updateAvatarPause(const Object& avatar, bool isPause, float defaultSpeed);
};

/// Keeps its object and all below it out of EffectUitl::setShader().
class NeverChangeShader final : public engine::Component {};

}  // namespace client
