#pragma once

#include "engine/math/Matrix.h"

namespace engine {

/// Draws the shadow map of the main light as somebody else has fitted it, sharper than the ordinary fit
/// could: for one model that fills the picture. What casts shadows is still chosen by the ordinary fit. Main
/// thread only.
struct HQMainLightShadowCasterPass {
    /// Chooses between the two. While the matrices are of no use, as before the first fit, the ordinary one
    /// counts.
    static inline bool HighQualityShadow = false;

    static inline Matrix viewMatrix{0};  ///< from the world to the light, which looks down -z
    static inline Matrix projMatrix{0};  ///< from there into the cube from -1 to 1
};

}  // namespace engine
