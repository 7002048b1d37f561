#include "client/core/FrameTimerManager.h"
#include "client/core/TweenUtil.h"
#include "engine/app/Clock.h"
#include "engine/core/Error.h"
#include "engine/scene/SceneObject.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace client {
namespace {

using engine::Clock;
using engine::Rotation;
using engine::SceneObject;
using engine::Vector3;
using engine::VoidCallback;
using testing::ElementsAre;

class Tweens : public testing::Test {
protected:
    Tweens() {
        Clock::getInstance().freeze();
        Clock::getInstance().beginFrame();
    }

    void runFor(double seconds) {
        Clock::getInstance().advance(seconds);
        Clock::getInstance().beginFrame();
        FrameTimerManager::getInstance().frameHandle(Clock::getInstance().timeScale() > 0);
    }
    float doorX() const { return door.transform().localPosition().x; }
    VoidCallback callbackThatRecords(const std::string& name) {
        return [this, name] { calls.push_back(name); };
    }

    SceneObject& door = SceneObject::make("door");
    std::vector<std::string> calls;
};

TEST_F(Tweens, aTweenMovesAnObjectStraightToItsTarget) {
    door.transform().localPosition({2, 0, 0});
    TweenUtil::addTween(&door, 2, 1, 4, 8, 0, 0, 90, 0, 3, 1, 1, callbackThatRecords("there"));
    runFor(0.5);
    EXPECT_FLOAT_EQ(doorX(), 2);
    door.transform().localPosition({0, 0, 0});  // somebody moves the door during the delay
    runFor(1.5);
    EXPECT_FLOAT_EQ(doorX(), 2);
    EXPECT_FLOAT_EQ(door.transform().localPosition().y, 4);
    EXPECT_NEAR(door.transform().localEuler().y, 45, 0.01);
    EXPECT_FLOAT_EQ(door.transform().localScale().x, 2);
    EXPECT_THAT(calls, ElementsAre());
    runFor(5);
    EXPECT_EQ(door.transform().localPosition(), Vector3(4, 8, 0));
    EXPECT_EQ(door.transform().localRotation(), Rotation::fromEuler({0, 90, 0}));
    EXPECT_EQ(door.transform().localScale(), Vector3(3, 1, 1));
    runFor(1);
    EXPECT_THAT(calls, ElementsAre("there"));
}

TEST_F(Tweens, aNewTweenRestartsAllTweensOfItsObject) {
    TweenUtil::addTweenTargetPos(&door, 1, 0, 4, 0, 0, callbackThatRecords("first"));
    TweenUtil::addTweenTargetPos(&door, 1, 1, 8, 0, 0, callbackThatRecords("second"));
    runFor(0.5);
    EXPECT_FLOAT_EQ(doorX(), 2);
    TweenUtil::addTweenTargetScale(&door, 0, 0, 5, 5, 5);
    runFor(0.25);
    EXPECT_FLOAT_EQ(doorX(), 1) << "the first tween must start again from its original position";
    EXPECT_EQ(door.transform().localScale().x, 5)
        << "a tween without a duration must reach its target at once";
    runFor(0.875);
    EXPECT_THAT(calls, ElementsAre("first"));
    runFor(1);
    EXPECT_FLOAT_EQ(doorX(), 8);
    EXPECT_THAT(calls, ElementsAre("first", "second"));
}

TEST_F(Tweens, stoppedTweensEndWithoutTheirCallback) {
    SceneObject& destroyedObject = SceneObject::make("gone");
    TweenUtil::addTweenTargetPos(&door, 1, 0, 4, 0, 0, callbackThatRecords("stopped"));
    TweenUtil::addTweenTargetPos(&destroyedObject, 1, 0, 4, 0, 0, callbackThatRecords("gone"));
    TweenUtil::addTween(&door, 1, 0, std::nullopt, std::nullopt, std::nullopt,
                        callbackThatRecords("without target"));
    runFor(0.5);
    TweenUtil::stop(&door);
    EXPECT_EQ(TweenUtil::getTweenStruct(&door), -1);
    destroyedObject.destroyNow();
    runFor(5);
    EXPECT_FLOAT_EQ(doorX(), 2);
    EXPECT_THAT(calls, ElementsAre());

    TweenUtil::addTweenTargetPos(&door, 1, 0, 4, 0, 0, callbackThatRecords("again"));
    runFor(2);
    EXPECT_THAT(calls, ElementsAre("again"));
}

TEST_F(Tweens, tweenCallbacksCanAddAndStopOtherTweens) {
    std::vector<SceneObject*> objects;
    for (int i = 0; i < 5; ++i) objects.push_back(&SceneObject::make("object"));
    const auto startTween = [&](int objectIndex, const VoidCallback& callback) {
        TweenUtil::addTweenTargetPos(objects[objectIndex], 1, 0, 1, 0, 0, callback);
    };
    startTween(0, [&] {
        calls.push_back("0");
        TweenUtil::stop(objects[0]);
        TweenUtil::stop(objects[1]);
        objects[2]->destroyNow();
    });
    startTween(0, callbackThatRecords("0 too"));
    startTween(1, callbackThatRecords("1"));
    startTween(2, callbackThatRecords("2"));
    startTween(3, [&] {
        calls.push_back("3");
        for (int i = 0; i < 50; ++i) TweenUtil::addTweenTargetPos(&SceneObject::make("more"), 1, 0, 1, 0, 0);
        startTween(3, callbackThatRecords("3 again"));
    });
    startTween(4, callbackThatRecords("4"));
    runFor(2);
    EXPECT_THAT(calls, ElementsAre("0", "3", "4"));
    runFor(2);
    EXPECT_THAT(calls, ElementsAre("0", "3", "4", "3 again"));

    calls.clear();
    startTween(3, [&] {
        TweenUtil::dispose();
        startTween(4, callbackThatRecords("after all ended"));
    });
    startTween(4, callbackThatRecords("4"));
    runFor(2);
    runFor(2);
    EXPECT_THAT(calls, ElementsAre("after all ended"));
}

TEST_F(Tweens, aTweenCallbackThatThrowsIsCalledOnlyOnce) {
    TweenUtil::addTweenTargetPos(&door, 1, 0, 4, 0, 0, [this] {
        calls.push_back("failing");
        throw engine::Error("no such room");
    });
    TweenUtil::addTweenTargetScale(&door, 1, 0, 4, 1, 1, callbackThatRecords("next"));
    for (int i = 0; i < 3; ++i) runFor(2);
    EXPECT_THAT(calls, ElementsAre("failing", "next"));
    EXPECT_FLOAT_EQ(doorX(), 4);
}

}  // namespace
}  // namespace client
