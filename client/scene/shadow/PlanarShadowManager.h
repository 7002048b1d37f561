#pragma once

namespace client {

/// The planar shadows of actors in a fight. They are cheaper than a shadow map, but only fit flat ground.
/// Main thread only.
class PlanarShadowManager {
public:
    static void SetRenderEnable(bool enabled);
    /// Sets the height at which the shadows are drawn. It must be a little above the ground, or shadows and
    /// ground flicker.
    static void SetGroundHeight(float height);
};

}  // namespace client
