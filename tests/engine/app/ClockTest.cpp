#include "engine/app/Clock.h"
#include "engine/core/Error.h"

#include <gtest/gtest.h>

#include <limits>

namespace engine {
namespace {

class ClockTest : public testing::Test {
protected:
    ClockTest() {
        clock.freeze();
        clock.beginFrame();
        runFixedSteps();
    }

    int runFixedSteps() {
        int steps = 0;
        while (clock.beginFixedStep()) ++steps;
        return steps;
    }

    /// Runs one frame of this length and returns the number of its fixed steps.
    int runFrame(double seconds) {
        clock.advance(seconds);
        clock.beginFrame();
        return runFixedSteps();
    }

    Clock& clock = Clock::getInstance();
};

TEST_F(ClockTest, theNumberOfFixedStepsMatchesTheGameTime) {
    int steps = 0;
    for (int i = 0; i < 100; ++i) steps += runFrame(0.017);
    EXPECT_NEAR(steps, 1.7 / 0.02, 1);
}

TEST_F(ClockTest, aLongFrameAdvancesGameTimeButRunsFewFixedSteps) {
    const float previousGameTime = clock.gameTime();
    EXPECT_EQ(runFrame(60), 5);
    EXPECT_NEAR(clock.gameTime() - previousGameTime, 60, 0.001);
    EXPECT_NEAR(clock.gameTime(), clock.gameSecondsAtFixedStep(), 0.021);
    EXPECT_EQ(runFrame(0.001), 0) << "the next frame ran fixed steps that the long frame had left out";
}

TEST_F(ClockTest, timeScaleZeroStopsGameTimeButNotRealTime) {
    clock.timeScale(0);
    const float previousGameTime = clock.gameTime();
    const float previousRealTime = clock.realTime();
    const auto previousFrameCount = clock.frameCount();
    EXPECT_EQ(runFrame(1), 0);
    EXPECT_EQ(clock.gameTime(), previousGameTime);
    EXPECT_EQ(clock.frameTime(), 0);
    EXPECT_FLOAT_EQ(clock.realFrameTime(), 1);
    EXPECT_NEAR(clock.realTime() - previousRealTime, 1, 0.001);
    EXPECT_EQ(clock.frameCount(), previousFrameCount + 1);

    clock.timeScale(0.1f);
    EXPECT_EQ(clock.timeScale(), 0.1f);
    runFrame(1);
    EXPECT_NEAR(clock.gameTime() - previousGameTime, 0.1, 0.001);
}

TEST_F(ClockTest, negativeHugeAndInfiniteTimeScalesAreRefused) {
    const float infinite = std::numeric_limits<float>::infinity();
    for (const float scale : {-1.0f, infinite, infinite - infinite, 1e30f})
        EXPECT_THROW(clock.timeScale(scale), ArgumentError) << scale;
    EXPECT_EQ(clock.timeScale(), 1);
}

TEST_F(ClockTest, theClockIsStillExactAfterAMonth) {
    runFrame(30 * 24 * 3600.0);
    const double gameSecondsAtStart = clock.gameSeconds(), realSecondsAtStart = clock.realSeconds();
    runFrame(0.016);
    EXPECT_NEAR(clock.gameSeconds() - gameSecondsAtStart, 0.016, 1e-6);
    EXPECT_NEAR(clock.realSeconds() - realSecondsAtStart, 0.016, 1e-6);
}

}  // namespace
}  // namespace engine
