#pragma once

#include "engine/scene/SceneObject.h"

namespace client {

/// Places its object on a sphere around the parent's origin, when it is asked to, for whoever looks for a
/// good angle.
class ShadowAdjust final : public engine::Component {
public:
    float r = 10;
    float angle1 = 201;                          ///< around the sphere, in degrees
    float angle2 = 59;                           ///< above its equator
    engine::Handle<engine::SceneObject> target;  ///< what it looks at then
    /// Once: "SHADOW_CAREAM_POS_UPDATE" tells where it has come to.
    bool canAdjust = false;

protected:
    void onUpdate() override;
};

}  // namespace client
