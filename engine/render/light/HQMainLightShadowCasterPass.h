#pragma once

#include "engine/math/Matrix.h"

namespace engine {

/// Lets other code decide which part of the world the shadow map of the main light shows. This gives sharper
/// shadows for one model that fills the picture. It has no effect on which models cast shadows. Main thread
/// only.
struct HQMainLightShadowCasterPass {
    /// If true, the two matrices below are used. They have no effect until both are set.
    static inline bool HighQualityShadow = false;

    static inline Matrix viewMatrix{0};  ///< from the world to the light's space, where it shines along -z
    static inline Matrix projMatrix{0};  ///< from the light's space to clip space
};

}  // namespace engine
