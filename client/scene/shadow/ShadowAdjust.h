#pragma once

#include "engine/scene/SceneObject.h"

namespace client {

/// Helps developers to find a good angle for the shadows: moves its object around the parent object, on a
/// sphere with the radius `r`.
class ShadowAdjust final : public engine::Component {
public:
    float r = 10;
    float angle1 = 201;                          ///< angle around the vertical axis, in degrees
    float angle2 = 59;                           ///< angle above the horizontal plane
    engine::Handle<engine::SceneObject> target;  ///< if set, the component's object is turned towards it
    /// Set this to true to move the object once. The event "SHADOW_CAREAM_POS_UPDATE" then has the new
    /// position.
    bool canAdjust = false;

protected:
    void onUpdate() override;
};

}  // namespace client
