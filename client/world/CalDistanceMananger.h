#pragma once

#include "engine/core/Handle.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"
#include "engine/math/Vector.h"
#include "engine/scene/SceneObject.h"

#include <cstdint>

namespace client {

/// Measures the ground for those who design maps: in distance mode two clicks give a start and an end, which
/// cubes mark, and the scripts hear of both and of their distance ("START_POINT", "END_POINT", "POINT_DIS").
/// A disc around the own role shows a radius that the scripts choose ("SHOW_CIRCLE", "CIRCLE_CHANGE"). The
/// scripts count in hundredths of a world unit. Main thread only.
class CalDistanceMananger : public engine::Permanent {
public:
    static CalDistanceMananger& getInstance();

    /// Enters or leaves distance mode; nothing of it stays.
    void startDis(bool val);
    /// A click on the ground, in world units.
    void setPos(const engine::Vector3& point);

private:
    CalDistanceMananger() = default;
    void onShowCircle(const engine::Value& arg);
    void onCircleChange(const engine::Value& arg);

    std::int32_t checkNum = 0;  ///< 0: the next click is the start, 1: the end
    engine::Vector3 lp{};       ///< the start, in whole hundredths
    engine::Handle<engine::SceneObject> startObj, endObj, circleObj;
};

}  // namespace client
