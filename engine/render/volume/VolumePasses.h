#pragma once

#include "engine/math/Matrix.h"
#include "engine/render/Material.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/volume/VolumeProfile.h"

#include <array>
#include <optional>

namespace engine {

class GlDevice;

/// Applies the effects of all live volumes to the 3D picture of a frame. A phone pays for each pass over a
/// large picture, so blurs are drawn at a reduced size, and the rest while the picture goes to the screen.
class VolumePasses {
public:
    VolumePasses();

    /// Collects the effects of all volumes. False when they change nothing now.
    bool findEffects();

    /// Whether the driver has compiled all that the present effects need. The second form stores the answer.
    bool areKnown() const { return known == shown(); }
    bool areKnown(bool now) {
        known = now ? shown() : -1;
        return now;
    }

    /// Whether prepare() reads the depth of the picture.
    bool needDepth() const { return of(Kind::depthOfField) != nullptr; }

    /// Draws the smaller pictures that cover() needs. Call it between finish() and begin() of the device.
    void prepare(GlDevice& device, const RenderTexture& picture, const Matrix& projection);
    /// Draws the changed picture over all that the device draws to, scaled to its size.
    void cover(GlDevice& device, const RenderTexture& picture);

private:
    using Kind = VolumeEffect::Kind;

    /// Null while it would change nothing.
    const VolumeEffect* of(Kind kind) const;
    /// All kinds that change something now, one bit for each.
    int shown() const;
    /// Returns a blurred copy, in which each point spreads by about `reach` pixels. Only points as bright as
    /// `least` count in full, and clearly darker ones not at all.
    RenderTexture& spread(GlDevice& device, const RenderTexture& picture, Vector2 reach, float least = 0);

    std::array<std::optional<VolumeEffect>, 4> effects;  ///< by kind
    int known = -1;
    Shader reducing, spreading, finishing;
    Material reduced, spreadOut, finished;
    Handle<RenderTexture> soft, glow;
    Texture depth;
};

}  // namespace engine
