#pragma once

#include "engine/core/Handle.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"
#include "engine/math/Vector.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>

namespace client {

/// Measures the ground for map designers. In distance mode, two clicks choose a start and an end, which cubes
/// mark. The events "START_POINT", "END_POINT" and "POINT_DIS" give the scripts both points and their
/// distance. With "SHOW_CIRCLE" and "CIRCLE_CHANGE", the scripts show a disc around the player's character
/// and choose its radius. All these events use hundredths of a world unit. Main thread only.
class CalDistanceMananger : public engine::Permanent {
public:
    static CalDistanceMananger& getInstance();

    /// Enters distance mode, or leaves it and removes the cubes and the disc.
    void startDis(bool isDistanceMode);
    /// Must be called for each click on the ground in distance mode. `point` is in world units.
    void setPos(const engine::Vector3& point);

private:
    CalDistanceMananger() = default;
    void onShowCircle(const engine::Value& arg);
    void onCircleChange(const engine::Value& arg);

    std::int32_t checkNum = 0;  ///< 0: the next click sets the start point, 1: the end point
    engine::Vector3 lp{};       ///< the start point, in hundredths of a world unit, truncated to integers
    engine::Handle<engine::SceneObject> startObj, endObj, circleObj;
};

}  // namespace client
