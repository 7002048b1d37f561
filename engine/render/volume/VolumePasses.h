#pragma once

#include "engine/math/Matrix.h"
#include "engine/render/Material.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/volume/VolumeProfile.h"

#include <array>
#include <optional>

namespace engine {

class GlDevice;

/// Applies the effects of all live volumes to the 3D picture of a frame. On a phone, each pass over a large
/// picture takes time. So blurs are drawn at a reduced size, and all other effects are applied while the
/// picture is copied to the screen.
class VolumePasses {
public:
    VolumePasses();

    /// Collects the effects of all volumes. Returns false if they change nothing now.
    bool collectEffects();

    /// Whether the driver has compiled all shaders that the current effects need. The second function stores
    /// `areCompiled` as the answer, and returns it.
    bool areShadersCompiled() const { return compiledKinds == activeKinds(); }
    bool areShadersCompiled(bool areCompiled) {
        compiledKinds = areCompiled ? activeKinds() : -1;
        return areCompiled;
    }

    /// Whether prepareEffects() reads the depth of the picture.
    bool needsDepth() const { return activeEffect(Kind::depthOfField) != nullptr; }

    /// Draws the smaller pictures that drawWithEffects() needs. Call it between finish() and begin() of the
    /// device.
    void prepareEffects(GlDevice& device, const RenderTexture& picture, const Matrix& projection);
    /// Draws the picture with all effects to the device's current target, scaled to the size of that target.
    void drawWithEffects(GlDevice& device, const RenderTexture& picture);

private:
    using Kind = VolumeEffect::Kind;

    /// The effect of this kind, or null if it would change nothing now.
    const VolumeEffect* activeEffect(Kind kind) const;
    /// All kinds of effects that change something now, one bit for each.
    int activeKinds() const;
    /// Returns a copy that is blurred by about `blurRadius` pixels. If `minBrightness` is given, pixels below
    /// this brightness become black, or only darker if they are just below it.
    RenderTexture& blurredCopy(GlDevice& device, const RenderTexture& picture, Vector2 blurRadius,
                               float minBrightness = 0);

    std::array<std::optional<VolumeEffect>, 4> effects;  ///< one for each Kind
    /// The effects whose shaders are compiled, one bit for each. -1 if some shaders aren't compiled yet.
    int compiledKinds = -1;
    Shader downscaleShader, blurShader, effectsShader;
    Material downscaleMaterial, blurMaterial, effectsMaterial;
    Handle<RenderTexture> blurredPicture,
        glowPicture;       ///< blurred copies of the picture; null after drawWithEffects()
    Texture depthTexture;  ///< of the picture, for depth of field
};

}  // namespace engine
