#include "engine/app/Clock.h"
#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "engine/tween/Tween.h"

#include <glm/geometric.hpp>
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>
#include <vector>

namespace engine {
namespace {

class TweenTest : public testing::Test {
protected:
    TweenTest() {
        random::seed(1);
        Clock::getInstance().freeze();
        runFrame(0);
    }

    static void runFrame(double seconds) {
        Clock::getInstance().advance(seconds);
        Frame::getInstance().run();
    }

    Vector3 position() const { return object.transform().localPosition(); }

    SceneObject& object = SceneObject::make("lamp");
};

TEST_F(TweenTest, aTweenStartsAtTheObjectsPositionAfterItsDelay) {
    int updateCount = 0, endCount = 0;
    const auto tween = Tween::move(object, {4, 0, 0}, 2);
    tween->delay = 1;
    tween->ease = Ease::linear;
    tween->onUpdate = [&] { ++updateCount; };
    tween->onEnd = [&] { ++endCount; };

    runFrame(0.5);
    object.transform().localPosition({0, 8, 0});
    EXPECT_EQ(updateCount, 0);
    runFrame(1);
    EXPECT_EQ(position(), Vector3(1, 6, 0));
    runFrame(1);
    EXPECT_EQ(position(), Vector3(3, 2, 0));
    EXPECT_EQ(endCount, 0);
    runFrame(9);
    EXPECT_EQ(position(), Vector3(4, 0, 0));
    EXPECT_EQ(updateCount, 3);
    EXPECT_EQ(endCount, 1);
    EXPECT_FALSE(tween->isRunning());
    runFrame(1);
    tween->finish();
    EXPECT_EQ(endCount, 1);
}

TEST_F(TweenTest, severalTweensOfOneObjectRunInGameTime) {
    float alpha = -1;
    Tween::moveY(object, 2, 1)->ease = Ease::linear;
    Tween::scale(object, 3, 2)->ease = Ease::linear;
    Tween::number(1, 0, 1, [&](float value) { alpha = value; });
    Clock::getInstance().timeScale(0.5f);
    runFrame(0);
    object.transform().localPosition({7, 0, 7});
    runFrame(1);
    EXPECT_EQ(position(), Vector3(7, 1, 7)) << "moveY() should only change y";
    EXPECT_EQ(object.transform().localScale(), Vector3(1.5f));
    EXPECT_FLOAT_EQ(alpha, 0.25f) << "three quarters are done, since the standard ease starts fast";
    Clock::getInstance().timeScale(0);
    runFrame(5);
    EXPECT_EQ(position().y, 1);
}

TEST_F(TweenTest, aTweenWithDurationZeroEndsInTheSameFrame) {
    int endCount = 0;
    Tween::move(object, {1, 2, 3}, 0)->onEnd = [&] { ++endCount; };
    Frame::getInstance().run();
    EXPECT_EQ(position(), Vector3(1, 2, 3));
    EXPECT_EQ(endCount, 1);
}

TEST_F(TweenTest, aRunningTweenAcceptsNewValuesAndANewEndCallback) {
    int firstCallbackCallCount = 0, secondCallbackCallCount = 0;
    const auto tween = Tween::moveY(object, 10, 1);
    tween->onEnd = [&] { ++firstCallbackCallCount; };
    runFrame(0.9);
    tween->restart({5, 2, 5}, {5, 4, 5});
    tween->ease = Ease::linear;
    tween->onEnd = [&] { ++secondCallbackCallCount; };
    runFrame(0.5);
    EXPECT_EQ(position(), Vector3(0, 3, 0)) << "a restarted moveY() should still only change y";
    runFrame(0.6);
    EXPECT_EQ(position(), Vector3(0, 4, 0));
    EXPECT_EQ(firstCallbackCallCount, 0);
    EXPECT_EQ(secondCallbackCallCount, 1);
}

TEST_F(TweenTest, aTweenCanStopAtOnceOrJumpToItsEnd) {
    int endCount = 0;
    SceneObject& otherObject = SceneObject::make("other");
    const auto startTween = [&](SceneObject& target) {
        const auto tween = Tween::move(target, {8, 0, 0}, 1);
        tween->ease = Ease::linear;
        tween->onEnd = [&] { ++endCount; };
        return tween;
    };

    const auto tween = startTween(object);
    startTween(otherObject);
    runFrame(0.5);
    tween->stop();
    Tween::stopAll(object);
    runFrame(0.25);
    EXPECT_EQ(position(), Vector3(4, 0, 0));
    EXPECT_EQ(otherObject.transform().localPosition(), Vector3(6, 0, 0))
        << "the tween of the other object should go on";
    EXPECT_EQ(endCount, 0);

    startTween(object)->delay = 5;
    Tween::finishAll(object);
    EXPECT_EQ(position(), Vector3(8, 0, 0));
    EXPECT_EQ(endCount, 1);
    Tween::finishAll(otherObject);
    EXPECT_EQ(endCount, 2);
    Tween::finishAll({});
}

TEST_F(TweenTest, destroyingTheObjectEndsItsTweensWithoutCallbacks) {
    int updateCount = 0, endCount = 0;
    const auto countCallbacks = [&](const std::shared_ptr<Tween>& tween) {
        tween->onUpdate = [&] { ++updateCount; };
        tween->onEnd = [&] { ++endCount; };
        return tween;
    };
    const auto tween = countCallbacks(Tween::move(object, {1, 0, 0}, 1));
    countCallbacks(Tween::number(
        0, 1, 1, [](float) {}, object));
    object.destroy();
    const auto lateTween =
        countCallbacks(Tween::move(object, {1, 0, 0}, 1));  // started for the destroyed object
    EXPECT_FALSE(tween->isRunning());
    EXPECT_FALSE(lateTween->isRunning());
    runFrame(0.1);
    runFrame(5);
    tween->finish();
    EXPECT_EQ(updateCount + endCount, 0);
}

TEST_F(TweenTest, aTweenCallbackMayThrowOrStartTweensOrDestroyTheObject) {
    // Each tween starts the next one when it ends, as when an actor is thrown into the air and then falls.
    int steps = 0;
    VoidCallback startNextTween;
    startNextTween = [&] {
        if (++steps < 4) Tween::moveY(object, static_cast<float>(steps), 0)->onEnd = startNextTween;
    };
    startNextTween();
    for (int i = 0; i < 5; ++i) runFrame(0.1);
    EXPECT_EQ(steps, 4);
    EXPECT_EQ(position().y, 3);

    int endCount = 0;
    std::shared_ptr<Tween> stoppedTween;
    stoppedTween = Tween::number(0, 1, 1, [&](float) { stoppedTween->stop(); });
    stoppedTween->onEnd = [&] { ++endCount; };
    Tween::number(0, 1, 1, [](float) { throw Error("broken"); })->onEnd = [&] { ++endCount; };
    Tween::moveY(object, 9, 1)->onUpdate = [&] { object.destroy(); };
    runFrame(0.1);
    runFrame(2);
    EXPECT_EQ(endCount, 1) << "onEnd should be called even if the tween's function throws";
}

TEST_F(TweenTest, aTweenCanBeFinishedByItsOwnUpdateCallback) {
    int updateCount = 0, endCount = 0;
    const auto tween = Tween::moveY(object, 8, 1);
    tween->onUpdate = [&] {
        ++updateCount;
        Tween::finishAll(object);
    };
    tween->onEnd = [&] { ++endCount; };
    runFrame(0.1);
    EXPECT_EQ(position().y, 8);
    EXPECT_EQ(updateCount, 2) << "one update for the frame and one for the end value";
    EXPECT_EQ(endCount, 1);

    const auto restartedTween = Tween::moveY(object, 0, 1);
    restartedTween->onUpdate = [&, isFirst = std::make_shared<bool>(true)] {
        if (!std::exchange(*isFirst, false)) return;
        restartedTween->restart({0, 1, 0}, {0, 5, 0});
        restartedTween->finish();
    };
    restartedTween->finish();
    EXPECT_EQ(position().y, 5);
    EXPECT_FALSE(restartedTween->isRunning());
}

TEST_F(TweenTest, aTweenReleasesItsCallbacksWhenItEnds) {
    class Window : public Shared {
    public:
        void closed() {}
        std::shared_ptr<Tween> fade;
    };
    auto window = make<Window>();
    const std::weak_ptr<Window> weakWindow = window;
    window->fade = Tween::number(0, 1, 1, [window](float) {});
    window->fade->onEnd = {window, &Window::closed};
    window.reset();
    runFrame(0.5);
    EXPECT_FALSE(weakWindow.expired());
    runFrame(1);
    EXPECT_TRUE(weakWindow.expired());
}

TEST_F(TweenTest, aShakeStaysWithinItsStrengthAndEndsWhereItBegan) {
    const Vector3 startPosition(1, 2, 3);
    object.transform().localPosition(startPosition);
    const auto tween = Tween::shake(object, {.duration = 1, .strength = {0, 2, 0}, .count = 10});
    float earlyPeak = 0, latePeak = 0;
    int directionChangeCount = 0;
    float previousOffsetY = 0;
    for (int i = 0; i < 99; ++i) {
        runFrame(0.01);
        const Vector3 offset = position() - startPosition;
        ASSERT_EQ(offset.x, 0);
        ASSERT_EQ(offset.z, 0);
        ASSERT_LE(std::abs(offset.y), 2);
        (i < 50 ? earlyPeak : latePeak) = std::max(i < 50 ? earlyPeak : latePeak, std::abs(offset.y));
        directionChangeCount += offset.y * previousOffsetY < 0;
        previousOffsetY = offset.y;
    }
    EXPECT_GT(earlyPeak, 1.5f);
    EXPECT_LT(latePeak, 1.2f) << "the shake should become weaker";
    EXPECT_GT(directionChangeCount, 2);
    runFrame(0.1);
    EXPECT_EQ(position(), startPosition);
    EXPECT_FALSE(tween->isRunning());

    object.transform().localPosition({0.5f, 0, 0});
    Tween::shake(object, {.duration = 1, .strength = {5, 5, 5}, .snapsToWholeUnits = true});
    for (int i = 0; i < 9; ++i) {
        runFrame(0.1);
        for (int k = 0; k < 3; ++k) ASSERT_EQ(position()[k], std::round(position()[k]));
    }
    Tween::finishAll(object);
    EXPECT_EQ(position(), Vector3(0.5f, 0, 0));
}

TEST_F(TweenTest, overlappingShakesAddUpAndEndWhereTheFirstBegan) {
    const Vector3 startPosition(1, 2, 3);
    object.transform().localPosition(startPosition);
    float greatestDistance = 0;
    for (int i = 0; i < 40; ++i) {
        if (i % 4 == 0) Tween::shake(object, {.duration = 1, .strength = {0, 2, 0}, .fadesOut = false});
        runFrame(0.09);
        greatestDistance = std::max(greatestDistance, std::abs(position().y - startPosition.y));
    }
    EXPECT_GT(greatestDistance, 2) << "two shakes together should move the object further than one";
    for (int i = 0; i < 12; ++i) runFrame(0.1);
    EXPECT_EQ(position(), startPosition);
}

}  // namespace
}  // namespace engine
