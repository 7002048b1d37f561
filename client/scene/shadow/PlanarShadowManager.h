#pragma once

namespace client {

/// The shadows of actors in a fight: cheaper than a shadow map, but only on flat ground. Main thread only.
class PlanarShadowManager {
public:
    static void SetRenderEnable(bool enabled);
    /// The height of the shadows in the scene. They must lie a little above the ground, or the two flicker.
    static void SetGroundHeight(float height);
};

}  // namespace client
