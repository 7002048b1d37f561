#include "client/story/PostionTweenBehaviour.h"

#include "engine/core/Log.h"

#include <cmath>

namespace client {
namespace {

constexpr float k_RightAngleInRads = 1.5707964f;
const engine::Curve m_LinearCurve = engine::Curve::linear(0, 0, 1, 1);
const engine::Curve m_DecelerationCurve({{0, 0, -k_RightAngleInRads, k_RightAngleInRads}, {1, 1, 0, 0}});
const engine::Curve m_HarmonicCurve = engine::Curve::easeInOut(0, 0, 1, 1);

bool areTimeAndValueEqualTo(const engine::Curve::Key& key, float expected) {
    constexpr float tolerance = 1e-6f;
    return std::abs(key.time - expected) < tolerance && std::abs(key.value - expected) < tolerance;
}

}  // namespace

float PostionTweenBehaviour::EvaluateCurrentCurve(float time) const {
    switch (tweenType) {
        case Linear: return m_LinearCurve.at(time);
        case Deceleration: return m_DecelerationCurve.at(time);
        case Harmonic: return m_HarmonicCurve.at(time);
        default: break;
    }
    if (tweenType == Custom && !IsCustomCurveNormalised()) {
        engine::log::error("Custom Curve is not normalised.  Curve must start at 0,0 and end at 1,1.");
        return 0;
    }
    return customCurve.at(time);
}

bool PostionTweenBehaviour::IsCustomCurveNormalised() const {
    const auto& keys = customCurve.keys();
    return !keys.empty() && areTimeAndValueEqualTo(keys.front(), 0) && areTimeAndValueEqualTo(keys.back(), 1);
}

}  // namespace client
