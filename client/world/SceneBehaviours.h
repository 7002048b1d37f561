#pragma once

#include "engine/core/Handle.h"
#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

#include <vector>

namespace client {

// Components of objects in scenes and models. The downloaded content sets their public fields.

/// Turns its object to the main camera, or to a point of the world.
class BillBoard final : public engine::Component {
public:
    float tx = 0, ty = 0, tz = 0;
    bool faceMain = false;  ///< true: the object turns like the main camera; tx, ty and tz aren't used

protected:
    void onUpdate() override;
};

/// Moves each descendant of this object off its original height by a random distance, and lets it tremble
/// there.
class ModelRandomPos final : public engine::Component {
public:
    float min = 0, max = 0;       ///< range of the distance, in world units
    float speed = 0, mspeed = 0;  ///< range of the speed; faster objects tremble more

protected:
    void onEnabled() override;
    void onUpdate() override;

private:
    struct TranList {
        engine::Handle<engine::Transform> trans;
        float transY;  ///< original height in the world
        float speed;
        float max;
    };
    std::vector<TranList> lists;
};

}  // namespace client
