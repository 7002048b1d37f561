#pragma once

#include "engine/math/Curve.h"
#include "engine/math/Vector.h"
#include "engine/timeline/ClipBehaviour.h"

#include <cstdint>

namespace client {

/// Settings for moving, scaling or fading an object along a curve. No clip uses this class yet: it only
/// evaluates the curve, and changes no object.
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
    engine::Curve customCurve = engine::Curve::linear(0, 0, 1, 1);

    /// The progress of the movement at `time`. Time and progress are from 0 to 1. If a custom curve doesn't
    /// lead from (0, 0) to (1, 1), the result is 0, and an error is logged.
    float EvaluateCurrentCurve(float time) const;
    bool IsCustomCurveNormalised() const;
};

}  // namespace client
