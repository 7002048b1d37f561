#include "engine/app/Clock.h"
#include "engine/app/Platform.h"
#include "engine/input/Input.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class InputTest : public testing::Test {
protected:
    InputTest() {
        clock.freeze();
        platform(Platform::android);
    }

    /// Begins a frame. Returns its touches as texts with finger, phase and x, for example "0 began 5".
    std::vector<std::string> beginFrame() {
        clock.beginFrame();
        input.beginFrame();
        std::vector<std::string> touchTexts;
        for (const Touch& touch : input.touches())
            touchTexts.push_back(std::to_string(touch.finger) + " " +
                                 phaseNames[static_cast<int>(touch.phase)] + " " +
                                 std::to_string(static_cast<int>(touch.position.x)));
        return touchTexts;
    }

    void reportTouch(std::int64_t finger, TouchPhase phase, float x) {
        input.reportTouch(finger, phase, {x, 0});
    }

    const std::string phaseNames[5] = {"began", "moved", "stationary", "ended", "cancelled"};
    Clock& clock = Clock::getInstance();
    Input& input = Input::getInstance();
};

TEST_F(InputTest, eachTouchIsTrackedFromFrameToFrame) {
    reportTouch(700, TouchPhase::began, 1);
    EXPECT_THAT(beginFrame(), ElementsAre("0 began 1"));
    EXPECT_THAT(beginFrame(), ElementsAre("0 stationary 1"));
    reportTouch(700, TouchPhase::moved, 2);
    reportTouch(700, TouchPhase::moved, 3);
    reportTouch(800, TouchPhase::began, 9);
    EXPECT_THAT(beginFrame(), ElementsAre("0 moved 3", "1 began 9"));
    reportTouch(700, TouchPhase::ended, 4);
    EXPECT_THAT(beginFrame(), ElementsAre("0 ended 4", "1 stationary 9"));
    reportTouch(900, TouchPhase::began, 5);
    EXPECT_THAT(beginFrame(), ElementsAre("1 stationary 9", "0 began 5"));
    EXPECT_EQ(input.pointer().x, 4) << "a later finger doesn't take the pointer";
}

TEST_F(InputTest, aTapBetweenTwoFramesBeginsAndEndsInSeparateFrames) {
    reportTouch(Input::mouseFinger, TouchPhase::began, 1);
    reportTouch(Input::mouseFinger, TouchPhase::moved, 2);
    reportTouch(Input::mouseFinger, TouchPhase::ended, 3);
    reportTouch(Input::mouseFinger, TouchPhase::began, 4);
    EXPECT_THAT(beginFrame(), ElementsAre("0 began 1"));
    EXPECT_TRUE(input.isPointerDown());
    EXPECT_THAT(beginFrame(), ElementsAre("0 ended 3"));
    EXPECT_FALSE(input.isPointerDown());
    EXPECT_THAT(beginFrame(), ElementsAre("0 began 4"));
    EXPECT_EQ(input.pointer().x, 4);
}

TEST_F(InputTest, theMouseCountsAsATouchOnlyOnPhones) {
    platform(Platform::windowsPlayer);
    reportTouch(Input::mouseFinger, TouchPhase::moved, 5);
    EXPECT_THAT(beginFrame(), IsEmpty());
    EXPECT_EQ(input.pointer().x, 5);
    reportTouch(Input::mouseFinger, TouchPhase::began, 6);
    EXPECT_THAT(beginFrame(), IsEmpty());
    EXPECT_TRUE(input.isPointerDown());
}

TEST_F(InputTest, aSecondTouchIsIgnoredWithoutMultiTouch) {
    input.isMultiTouch = false;
    reportTouch(1, TouchPhase::began, 1);
    reportTouch(2, TouchPhase::began, 2);
    EXPECT_THAT(beginFrame(), ElementsAre("0 began 1"));
    reportTouch(1, TouchPhase::ended, 1);
    reportTouch(2, TouchPhase::moved, 3);
    EXPECT_THAT(beginFrame(), ElementsAre("0 ended 1"));
    reportTouch(2, TouchPhase::ended, 3);
    reportTouch(2, TouchPhase::began, 4);
    EXPECT_THAT(beginFrame(), ElementsAre("0 began 4"));
}

TEST_F(InputTest, aKeyPressIsSeenByOneFrameAndOneFixedStep) {
    beginFrame();
    while (clock.beginFixedStep()) {
    }
    input.reportKey(Key::escape);
    input.reportKey(Key('a'));
    beginFrame();
    EXPECT_TRUE(input.wentDown(Key::escape));
    EXPECT_FALSE(input.wentDown(Key::home));
    EXPECT_THAT(input.keyPresses(), ElementsAre(Key::escape, Key('a')));
    ASSERT_FALSE(clock.beginFixedStep()) << "the press has to wait for a frame with a fixed step";

    clock.advance(0.05);
    beginFrame();
    EXPECT_FALSE(input.wentDown(Key::escape));
    ASSERT_TRUE(clock.beginFixedStep());
    EXPECT_TRUE(input.wentDown(Key::escape));
    ASSERT_TRUE(clock.beginFixedStep());
    EXPECT_FALSE(input.wentDown(Key::escape));
    ASSERT_FALSE(clock.beginFixedStep());
}

}  // namespace
}  // namespace engine
