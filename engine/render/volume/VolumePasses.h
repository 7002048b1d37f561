#pragma once

#include "engine/math/Matrix.h"
#include "engine/render/Material.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/volume/VolumeProfile.h"

#include <array>
#include <optional>

namespace engine {

class GlDevice;

/// What all live volumes together do to the 3D picture of a frame. A phone pays for each pass over a large
/// picture: what spreads is drawn at a reduced size, and the rest while the picture goes to the screen.
class VolumePasses {
public:
    VolumePasses();

    /// Asks the volumes. False when they change nothing now.
    bool findEffects();

    /// Whether the effects that show now have been shown before, or could be.
    bool areKnown() const { return known == shown(); }
    bool areKnown(bool now) {
        known = now ? shown() : -1;
        return now;
    }

    /// Whether prepare() asks how far away everything is.
    bool needDepth() const { return of(Kind::depthOfField) != nullptr; }

    /// Draws what cover() needs, beside the picture and before anything else.
    void prepare(GlDevice& device, const RenderTexture& picture, const Matrix& projection);
    /// Covers what the device draws to with the changed picture, scaled to its size.
    void cover(GlDevice& device, const RenderTexture& picture);

private:
    using Kind = VolumeEffect::Kind;

    /// Null while it would change nothing.
    const VolumeEffect* of(Kind kind) const;
    /// One bit for each kind.
    int shown() const;
    /// Each point spreads by this many pixels and some more. `least` is the brightness that counts in full;
    /// what is darker is left out.
    RenderTexture& spread(GlDevice& device, const RenderTexture& picture, Vector2 reach, float least = 0);

    std::array<std::optional<VolumeEffect>, 4> effects;  ///< by kind
    int known = -1;
    Shader reducing, spreading, finishing;
    Material reduced, spreadOut, finished;
    Handle<RenderTexture> soft, glow;
    Texture depth;
};

}  // namespace engine
