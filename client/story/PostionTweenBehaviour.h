#pragma once

#include "engine/math/Curve.h"
#include "engine/math/Vector.h"
#include "engine/timeline/ClipBehaviour.h"

#include <cstdint>

namespace client {

/// Settings for something that moves, grows or fades along a curve. No clip uses them yet: this class moves
/// nothing, it only evaluates the curve.
class PostionTweenBehaviour final : public engine::ClipBehaviour {
public:
    enum TweenType : std::int32_t { Linear = 0, Deceleration = 1, Harmonic = 2, Custom = 3 };

    std::int32_t tweenType = Linear;
    bool isTweenPos = false;
    engine::Vector3 startPos, endPos;
    bool isTweenScale = false;
    engine::Vector3 startScale, endScale;
    bool isTweenAlpha = false;
    float startAlpha = 0, endAlpha = 0;
    bool isPrint = false;
    engine::Curve customCurve = engine::Curve::straight(0, 0, 1, 1);

    /// Which part of the way is done after this part of the time, both from 0 to 1. A custom curve that
    /// doesn't lead from (0, 0) to (1, 1) gives 0, with a line in the log.
    float EvaluateCurrentCurve(float time) const;
    bool IsCustomCurveNormalised() const;
};

}  // namespace client
