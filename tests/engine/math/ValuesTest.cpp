#include "engine/math/Blend.h"
#include "engine/math/Bounds.h"
#include "engine/math/Curve.h"
#include "engine/math/Ease.h"
#include "engine/math/Rounding.h"

#include <glm/geometric.hpp>
#include <gtest/gtest.h>

#include <cmath>
#include <cstdint>
#include <limits>

namespace engine {
namespace {

TEST(Blend, vectorsAreInterpolatedAlongALineOrAnArc) {
    EXPECT_EQ(blend(Vector3(0, 0, 0), Vector3(2, 4, 6), 0.5f), Vector3(1, 2, 3));
    const Vector3 pointOnArc = slerp(Vector3(2, 0, 0), Vector3(0, 4, 0), 0.5f);
    EXPECT_NEAR(glm::length(pointOnArc), 3, 1e-5f);
    EXPECT_NEAR(pointOnArc.x, pointOnArc.y, 1e-5f);
    EXPECT_NEAR(glm::length(slerp(Vector3(1, 0, 0), Vector3(-1, 0, 0), 0.5f)), 1, 1e-5f);
    EXPECT_EQ(slerp(Vector3(), Vector3(2, 0, 0), 0.5f), Vector3(1, 0, 0));
}

TEST(Blend, anglesAreInterpolatedTheShorterWayAcross360Degrees) {
    EXPECT_FLOAT_EQ(blendAngle(350, 10, 0.5f), 360);
    EXPECT_FLOAT_EQ(blendAngle(10, 350, 0.5f), 0);
    EXPECT_FLOAT_EQ(blendAngle(0, 90, 2), 90);
}

TEST(Blend, pingPongRunsBackAndForth) {
    EXPECT_FLOAT_EQ(pingPong(0.5f, 2), 0.5f);
    EXPECT_FLOAT_EQ(pingPong(3, 2), 1);
    EXPECT_FLOAT_EQ(pingPong(-1, 2), 1);
    EXPECT_EQ(pingPong(1, 0), 0);
    EXPECT_EQ(repeat(-1e-9f, 360), 0) << "repeat() must return less than the length";
}

TEST(Rounding, numbersTruncateTowardsZeroAndHalvesRoundToEven) {
    EXPECT_EQ(truncated(2.9f), 2);
    EXPECT_EQ(truncated(-2.9f), -2);
    EXPECT_EQ(rounded(2.5f), 2);
    EXPECT_EQ(rounded(3.5f), 4);
    EXPECT_EQ(rounded(-2.5f), -2);

    using Int32Limits = std::numeric_limits<std::int32_t>;
    using Int64Limits = std::numeric_limits<std::int64_t>;
    EXPECT_EQ(truncated(1e20), Int32Limits::max());
    EXPECT_EQ(truncated(2147483647.9), Int32Limits::max());
    EXPECT_EQ(truncated(-1e20), Int32Limits::min());
    EXPECT_EQ(truncated(std::nan("")), 0);
    EXPECT_EQ(truncated<std::int64_t>(9.3e18), Int64Limits::max());
    EXPECT_EQ(truncated<std::int64_t>(-INFINITY), Int64Limits::min());
}

TEST(Ease, everyEasingRunsFrom0To1WithoutAJump) {
    for (int number = -1; number <= 36; ++number) {
        const auto ease = static_cast<Ease>(number);
        EXPECT_EQ(easedProgress(ease, 0), 0) << number;
        EXPECT_EQ(easedProgress(ease, 1), 1) << number;
        for (int step = 1; step <= 1000; ++step)
            ASSERT_NEAR(easedProgress(ease, step / 1000.0f), easedProgress(ease, (step - 1) / 1000.0f), 0.05f)
                << number << " at " << step;
    }
}

TEST(Ease, easingNumbersMatchThoseInTheDataTables) {
    const struct {
        int number;
        float valueAtHalf;
    } cases[] = {{0, 0.75f},       {1, 0.5f},   {2, 0.292893f},    {5, 0.25f},      {6, 0.75f},
                 {7, 0.5f},        {8, 0.125f}, {12, 0.9375f},     {14, 0.03125f},  {18, 0.96875f},
                 {20, 0.1339746f}, {32, 0.5f},  {26, -0.0876975f}, {30, 0.765625f}, {35, 0.5f}};
    for (const auto& [number, valueAtHalf] : cases)
        EXPECT_NEAR(easedProgress(static_cast<Ease>(number), 0.5f), valueAtHalf, 1e-5f) << number;
    EXPECT_GT(easedProgress(Ease::outElastic, 0.15f), 1)
        << "an elastic easing must swing beyond its end value";
}

TEST(Curve, aCurveIsSmoothBetweenItsKeysAndConstantOutside) {
    const Curve linearCurve = Curve::linear(0, 0, 1, 1), smoothCurve = Curve::easeInOut(0, 0, 2, 4);
    EXPECT_FLOAT_EQ(linearCurve.at(0.3f), 0.3f);
    EXPECT_EQ(linearCurve.at(-1), 0);
    EXPECT_EQ(linearCurve.at(9), 1);
    EXPECT_FLOAT_EQ(smoothCurve.at(1), 2);
    EXPECT_FLOAT_EQ(smoothCurve.at(0.5f), 0.625f);
    EXPECT_EQ(Curve().at(1), 0);

    const Curve steppedCurve({{1, 5, 0, 0}, {0, 3, 0, INFINITY}});
    EXPECT_EQ(steppedCurve.at(0.99f), 3);
    EXPECT_EQ(steppedCurve.at(1), 5);
    const Curve curveWithJump(
        {{0, 1, 0, 0}, {1, 1, 0, 0}, {1, 2, 0, 0}, {2, 2, 0, 0}});  // two keys at the same time
    EXPECT_EQ(curveWithJump.at(1), 2);
}

TEST(Bounds, boundsGrowToIncludeAddedPoints) {
    Bounds bounds = Bounds::around({1, 1, 1}, {2, 2, 2});
    bounds.grow(Vector3(5, 1, 1));
    EXPECT_EQ(bounds, (Bounds{{0, 0, 0}, {5, 2, 2}}));

    const Bounds rotatedBounds =
        bounds.transformed(composeMatrix({10, 0, 0}, Rotation::fromEuler({0, 90, 0}), {1, 1, 1}));
    EXPECT_NEAR(rotatedBounds.min.x, 10, 1e-5f);
    EXPECT_NEAR(rotatedBounds.size().x, 2, 1e-5f);
    EXPECT_NEAR(rotatedBounds.size().z, 5, 1e-5f);
}

}  // namespace
}  // namespace engine
