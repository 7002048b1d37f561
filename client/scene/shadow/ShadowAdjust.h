#pragma once

#include "engine/scene/SceneObject.h"

namespace client {

/// Helps developers to find a good angle: places its object on a sphere around the parent's origin.
class ShadowAdjust final : public engine::Component {
public:
    float r = 10;
    float angle1 = 201;                          ///< around the sphere, in degrees
    float angle2 = 59;                           ///< above its equator
    engine::Handle<engine::SceneObject> target;  ///< what the object then looks at
    /// Set it to place the object once. The event "SHADOW_CAREAM_POS_UPDATE" has the new position.
    bool canAdjust = false;

protected:
    void onUpdate() override;
};

}  // namespace client
