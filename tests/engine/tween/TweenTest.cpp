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
        Clock::getInstance().hold();
        frame(0);
    }

    static void frame(double seconds) {
        Clock::getInstance().advance(seconds);
        Frame::getInstance().run();
    }

    Vector3 position() const { return object.transform().localPosition(); }

    SceneObject& object = SceneObject::make("lamp");
};

TEST_F(TweenTest, aTweenStartsAtTheObjectsPositionAfterItsDelay) {
    int updates = 0, ends = 0;
    const auto tween = Tween::move(object, {4, 0, 0}, 2);
    tween->delay = 1;
    tween->ease = Ease::linear;
    tween->onUpdate = [&] { ++updates; };
    tween->onEnd = [&] { ++ends; };

    frame(0.5);
    object.transform().localPosition({0, 8, 0});
    EXPECT_EQ(updates, 0);
    frame(1);
    EXPECT_EQ(position(), Vector3(1, 6, 0));
    frame(1);
    EXPECT_EQ(position(), Vector3(3, 2, 0));
    EXPECT_EQ(ends, 0);
    frame(9);
    EXPECT_EQ(position(), Vector3(4, 0, 0));
    EXPECT_EQ(updates, 3);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(tween->isRunning());
    frame(1);
    tween->finish();
    EXPECT_EQ(ends, 1);
}

TEST_F(TweenTest, severalTweensOfOneObjectRunInGameTime) {
    float alpha = -1;
    Tween::moveY(object, 2, 1)->ease = Ease::linear;
    Tween::scale(object, 3, 2)->ease = Ease::linear;
    Tween::number(1, 0, 1, [&](float value) { alpha = value; });
    Clock::getInstance().timeScale(0.5f);
    frame(0);
    object.transform().localPosition({7, 0, 7});
    frame(1);
    EXPECT_EQ(position(), Vector3(7, 1, 7)) << "moves its y alone";
    EXPECT_EQ(object.transform().localScale(), Vector3(1.5f));
    EXPECT_FLOAT_EQ(alpha, 0.25f) << "three quarters are done, since the standard ease starts fast";
    Clock::getInstance().timeScale(0);
    frame(5);
    EXPECT_EQ(position().y, 1);
}

TEST_F(TweenTest, aTweenWithDurationZeroEndsInTheSameFrame) {
    int ends = 0;
    Tween::move(object, {1, 2, 3}, 0)->onEnd = [&] { ++ends; };
    Frame::getInstance().run();
    EXPECT_EQ(position(), Vector3(1, 2, 3));
    EXPECT_EQ(ends, 1);
}

TEST_F(TweenTest, aRunningTweenAcceptsNewValuesAndANewEndCallback) {
    int firstCallbackCallCount = 0, secondCallbackCallCount = 0;
    const auto tween = Tween::moveY(object, 10, 1);
    tween->onEnd = [&] { ++firstCallbackCallCount; };
    frame(0.9);
    tween->restart({5, 2, 5}, {5, 4, 5});
    tween->ease = Ease::linear;
    tween->onEnd = [&] { ++secondCallbackCallCount; };
    frame(0.5);
    EXPECT_EQ(position(), Vector3(0, 3, 0)) << "still its y alone";
    frame(0.6);
    EXPECT_EQ(position(), Vector3(0, 4, 0));
    EXPECT_EQ(firstCallbackCallCount, 0);
    EXPECT_EQ(secondCallbackCallCount, 1);
}

TEST_F(TweenTest, aTweenCanStopAtOnceOrJumpToItsEnd) {
    int ends = 0;
    SceneObject& other = SceneObject::make("other");
    const auto start = [&](SceneObject& target) {
        const auto tween = Tween::move(target, {8, 0, 0}, 1);
        tween->ease = Ease::linear;
        tween->onEnd = [&] { ++ends; };
        return tween;
    };

    const auto tween = start(object);
    start(other);
    frame(0.5);
    tween->stop();
    Tween::stopAll(object);
    frame(0.25);
    EXPECT_EQ(position(), Vector3(4, 0, 0));
    EXPECT_EQ(other.transform().localPosition(), Vector3(6, 0, 0)) << "goes on";
    EXPECT_EQ(ends, 0);

    start(object)->delay = 5;
    Tween::finishAll(object);
    EXPECT_EQ(position(), Vector3(8, 0, 0));
    EXPECT_EQ(ends, 1);
    Tween::finishAll(other);
    EXPECT_EQ(ends, 2);
    Tween::finishAll({});
}

TEST_F(TweenTest, destroyingTheObjectEndsItsTweensWithoutCallbacks) {
    int updates = 0, ends = 0;
    const auto follow = [&](const std::shared_ptr<Tween>& tween) {
        tween->onUpdate = [&] { ++updates; };
        tween->onEnd = [&] { ++ends; };
        return tween;
    };
    const auto tween = follow(Tween::move(object, {1, 0, 0}, 1));
    follow(Tween::number(
        0, 1, 1, [](float) {}, object));
    object.destroy();
    const auto late = follow(Tween::move(object, {1, 0, 0}, 1));  // started for the destroyed object
    EXPECT_FALSE(tween->isRunning());
    EXPECT_FALSE(late->isRunning());
    frame(0.1);
    frame(5);
    tween->finish();
    EXPECT_EQ(updates + ends, 0);
}

TEST_F(TweenTest, aTweenCallbackMayThrowOrStartTweensOrDestroyTheObject) {
    // Each tween starts the next one when it ends, as when an actor is thrown into the air and then falls.
    int steps = 0;
    VoidCallback next;
    next = [&] {
        if (++steps < 4) Tween::moveY(object, static_cast<float>(steps), 0)->onEnd = next;
    };
    next();
    for (int i = 0; i < 5; ++i) frame(0.1);
    EXPECT_EQ(steps, 4);
    EXPECT_EQ(position().y, 3);

    int ends = 0;
    std::shared_ptr<Tween> stopped;
    stopped = Tween::number(0, 1, 1, [&](float) { stopped->stop(); });
    stopped->onEnd = [&] { ++ends; };
    Tween::number(0, 1, 1, [](float) { throw Error("broken"); })->onEnd = [&] { ++ends; };
    Tween::moveY(object, 9, 1)->onUpdate = [&] { object.destroy(); };
    frame(0.1);
    frame(2);
    EXPECT_EQ(ends, 1) << "a failing function doesn't hold up the end that others wait for";
}

TEST_F(TweenTest, aTweenCanBeFinishedByItsOwnUpdateCallback) {
    int updates = 0, ends = 0;
    const auto tween = Tween::moveY(object, 8, 1);
    tween->onUpdate = [&] {
        ++updates;
        Tween::finishAll(object);
    };
    tween->onEnd = [&] { ++ends; };
    frame(0.1);
    EXPECT_EQ(position().y, 8);
    EXPECT_EQ(updates, 2) << "the first, and that of the end value";
    EXPECT_EQ(ends, 1);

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
    const std::weak_ptr<Window> watch = window;
    window->fade = Tween::number(0, 1, 1, [window](float) {});
    window->fade->onEnd = {window, &Window::closed};
    window.reset();
    frame(0.5);
    EXPECT_FALSE(watch.expired());
    frame(1);
    EXPECT_TRUE(watch.expired());
}

TEST_F(TweenTest, aShakeStaysWithinItsStrengthAndEndsWhereItBegan) {
    const Vector3 middle(1, 2, 3);
    object.transform().localPosition(middle);
    const auto tween = Tween::shake(object, {.duration = 1, .strength = {0, 2, 0}, .count = 10});
    float early = 0, late = 0;
    int turns = 0;
    float before = 0;
    for (int i = 0; i < 99; ++i) {
        frame(0.01);
        const Vector3 offset = position() - middle;
        ASSERT_EQ(offset.x, 0);
        ASSERT_EQ(offset.z, 0);
        ASSERT_LE(std::abs(offset.y), 2);
        (i < 50 ? early : late) = std::max(i < 50 ? early : late, std::abs(offset.y));
        turns += offset.y * before < 0;
        before = offset.y;
    }
    EXPECT_GT(early, 1.5f);
    EXPECT_LT(late, 1.2f) << "fades out";
    EXPECT_GT(turns, 2);
    frame(0.1);
    EXPECT_EQ(position(), middle);
    EXPECT_FALSE(tween->isRunning());

    object.transform().localPosition({0.5f, 0, 0});
    Tween::shake(object, {.duration = 1, .strength = {5, 5, 5}, .snapsToWholeUnits = true});
    for (int i = 0; i < 9; ++i) {
        frame(0.1);
        for (int k = 0; k < 3; ++k) ASSERT_EQ(position()[k], std::round(position()[k]));
    }
    Tween::finishAll(object);
    EXPECT_EQ(position(), Vector3(0.5f, 0, 0));
}

TEST_F(TweenTest, overlappingShakesAddUpAndEndWhereTheFirstBegan) {
    const Vector3 middle(1, 2, 3);
    object.transform().localPosition(middle);
    float greatestDistance = 0;
    for (int i = 0; i < 40; ++i) {
        if (i % 4 == 0) Tween::shake(object, {.duration = 1, .strength = {0, 2, 0}, .fadesOut = false});
        frame(0.09);
        greatestDistance = std::max(greatestDistance, std::abs(position().y - middle.y));
    }
    EXPECT_GT(greatestDistance, 2) << "more than one alone can do";
    for (int i = 0; i < 12; ++i) frame(0.1);
    EXPECT_EQ(position(), middle);
}

}  // namespace
}  // namespace engine
