#pragma once

#include "engine/math/Matrix.h"

namespace engine {

/// Lets other code decide which part of the world the shadow map of the main light shows. This gives sharper
/// shadows for one model that fills the picture. Lighting still decides which models cast shadows. Main
/// thread only.
struct HQMainLightShadowCasterPass {
    /// Switches this on. It has no effect while the matrices can't be used, for example before they are first
    /// set.
    static inline bool HighQualityShadow = false;

    static inline Matrix viewMatrix{0};  ///< from the world to the light, which looks down -z
    static inline Matrix projMatrix{0};  ///< from there into the cube from -1 to 1
};

}  // namespace engine
