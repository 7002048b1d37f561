#pragma once

#include "engine/core/Handle.h"
#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

#include <vector>

namespace client {

// What objects of scenes and models do by themselves; their settings come with the content.

/// Faces the player, or a point of the world.
class BillBoard final : public engine::Component {
public:
    float tx = 0, ty = 0, tz = 0;
    bool faceMain = false;  ///< turned as the main camera is; then the point doesn't matter

protected:
    void onUpdate() override;
};

/// Moves the objects below it off the heights at which they stood, each by a random part of its own.
class ModelRandomPos final : public engine::Component {
public:
    float min = 0, max = 0;       ///< how far, in world units
    float speed = 0, mspeed = 0;  ///< lowest and highest

protected:
    void onEnabled() override;
    void onUpdate() override;

private:
    struct TranList {
        engine::Handle<engine::Transform> trans;
        float transY;  ///< in the world, at rest
        float speed;
        float max;
    };
    std::vector<TranList> lists;
};

}  // namespace client
