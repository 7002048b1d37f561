#include "client/core/DelayManager.h"
#include "client/core/FrameTimerManager.h"
#include "engine/app/Clock.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

namespace client {
namespace {

using engine::Clock;
using testing::ElementsAre;
using OnTick0 = TimeFrameItem::OnTick0;

/// Runs the timers as the client does, but the tests move the clock.
class FrameTimersTest : public testing::Test {
protected:
    FrameTimersTest() { Clock::getInstance().freeze(); }

    void tickAfter(double seconds, bool isFixedUpdate = true) {
        Clock::getInstance().advance(seconds);
        timers.frameHandle(isFixedUpdate);
    }

    OnTick0 callbackThatRecords(const std::string& name) {
        return [this, name](float) { calls.push_back(name); };
    }

    FrameTimerManager& timers = FrameTimerManager::getInstance();
    std::vector<std::string> calls;
};

TEST_F(FrameTimersTest, timersRunInOrderAndAtMostOncePerTick) {
    std::vector<float> elapsedSeconds;
    timers.add("slow", 0.5f, callbackThatRecords("slow"));
    timers.add("quick", 0.125f, [&](float seconds) {
        calls.push_back("quick");
        elapsedSeconds.push_back(seconds);
    });
    timers.add("every tick", 0, callbackThatRecords("tick"));

    tickAfter(0.125);
    EXPECT_THAT(calls, ElementsAre("tick")) << "a timer must only run when more than its delay has passed";
    tickAfter(0);
    EXPECT_THAT(calls, ElementsAre("tick")) << "timers must not run if no time has passed";
    calls.clear();
    tickAfter(1);
    EXPECT_THAT(calls, ElementsAre("slow", "quick", "tick"));
    EXPECT_THAT(elapsedSeconds, ElementsAre(testing::FloatNear(1.125f, 1e-5f)));
    calls.clear();
    tickAfter(0.1);
    EXPECT_THAT(calls, ElementsAre("tick"));
}

TEST_F(FrameTimersTest, timersAreStillExactAfterAMonth) {
    Clock::getInstance().advance(30 * 24 * 3600.0);
    std::vector<float> elapsedSeconds;
    timers.add("step", 0.01f, [&](float seconds) { elapsedSeconds.push_back(seconds); });
    for (int i = 0; i < 50; ++i) tickAfter(0.02);
    EXPECT_THAT(elapsedSeconds, testing::SizeIs(50));
    EXPECT_THAT(elapsedSeconds, testing::Each(testing::FloatNear(0.02f, 1e-6f)));
}

TEST_F(FrameTimersTest, addingATimerAgainDoesntRestartItsWait) {
    const OnTick0 callback = callbackThatRecords("call");
    timers.add("first", 10, callback);
    timers.add("other", 10, callbackThatRecords("other"));
    tickAfter(3);
    timers.delayCall(2, callback);
    EXPECT_EQ(timers.hasFunction(callback), 0);
    tickAfter(0.1);
    EXPECT_THAT(calls, ElementsAre("call")) << "the time that the timer has already waited must count";
    EXPECT_EQ(timers.hasFunction(callback), -1)
        << "delayCall() must turn the repeating timer into one that runs once";
}

TEST_F(FrameTimersTest, timersEndAfterTheirLastCallOrWhenRemoved) {
    const OnTick0 repeatedCallback = callbackThatRecords("twice"),
                  removedCallback = callbackThatRecords("removed");
    timers.add("never", 0, callbackThatRecords("never"), {.repeat = 0});
    timers.add("twice", 0, repeatedCallback, {.repeat = 2});
    timers.add("remover", 0, [&](float) { timers.removeCallback(removedCallback); });
    timers.add("removed", 0, removedCallback);
    for (int i = 0; i < 4; ++i) tickAfter(1);
    EXPECT_THAT(calls, ElementsAre("twice", "twice"));
    EXPECT_EQ(timers.hasFunction(removedCallback), -1);
    timers.removeCallback(removedCallback);
}

TEST_F(FrameTimersTest, aTimerRemovedAndAddedAgainWaitsItsFullDelay) {
    OnTick0 callback;
    callback = [&](float) {
        calls.push_back("call");
        timers.removeCallback(callback);
        timers.add("again", 1, callback, {.repeat = 1});
    };
    timers.add("first", 0, callback, {.repeat = 1});
    tickAfter(0.5);
    EXPECT_EQ(calls.size(), 1);
    tickAfter(0.9);
    EXPECT_EQ(calls.size(), 1) << "a timer that is added again must wait its full delay";
    tickAfter(0.2);
    EXPECT_EQ(calls.size(), 2);
}

TEST_F(FrameTimersTest, addDelayStartsATimerAtTheEndOfTheTick) {
    const OnTick0 delayedCallback = callbackThatRecords("parked"),
                  droppedCallback = callbackThatRecords("dropped");
    timers.addDelay("parked", 5, delayedCallback, {.repeat = 1});
    timers.addDelay("dropped", 0, droppedCallback);
    timers.addDelay("parked", 0, delayedCallback, {.repeat = 1});
    EXPECT_EQ(timers.hasFunction(delayedCallback), -1);
    EXPECT_FALSE(timers.hasFunction(delayedCallback, false));
    EXPECT_TRUE(timers.hasFunction(delayedCallback, true));
    timers.removeCallback(droppedCallback);
    EXPECT_FALSE(timers.hasFunction(droppedCallback, true));

    tickAfter(1);
    EXPECT_THAT(calls, ElementsAre());
    EXPECT_EQ(timers.hasFunction(delayedCallback), 0);
    tickAfter(1);
    EXPECT_THAT(calls, ElementsAre("parked"));
}

TEST_F(FrameTimersTest, aTimerCanAddItselfAgainInItsLastCall) {
    OnTick0 callback;
    callback = [&](float) {
        calls.push_back("call");
        timers.addDelay("again", 0, callback, {.repeat = 1});
    };
    timers.delayCall(0, callback);
    for (int i = 0; i < 3; ++i) tickAfter(1);
    EXPECT_EQ(calls.size(), 3);
}

TEST_F(FrameTimersTest, timersStopDuringAPauseUnlessTheyIgnoreIt) {
    const OnTick0 gameCallback = callbackThatRecords("game"), endedCallback = callbackThatRecords("ended");
    timers.add("game", 1, gameCallback);
    timers.add("window", 1, callbackThatRecords("window"), {.runsWhilePaused = true});
    timers.add("ended", 1, endedCallback);
    timers.removeCallback(endedCallback);
    for (int i = 0; i < 2; ++i) tickAfter(2, false);
    EXPECT_THAT(calls, ElementsAre("window", "window"));
    calls.clear();
    tickAfter(0.1);
    EXPECT_THAT(calls, ElementsAre("game")) << "after a pause of any length, the timer must run only once";
}

TEST_F(FrameTimersTest, anExceptionInATimerDoesntStopTheOthers) {
    std::vector<std::string> loggedLines;
    engine::log::startListening([&](const engine::LogLine& line) { loggedLines.push_back(line.text); });
    timers.delayCall(0, [this](float) {
        calls.push_back("failing");
        // Adding a timer may move all timers in memory. The failing timer must still be logged by its name.
        timers.add("more", 0, callbackThatRecords("more"), {.repeat = 1});
        throw engine::Error("no such hero");
    });
    timers.delayCall(0, callbackThatRecords("next"));
    for (int i = 0; i < 3; ++i) tickAfter(1);
    EXPECT_THAT(calls, ElementsAre("failing", "next", "more"));
    EXPECT_THAT(loggedLines, ElementsAre("Error: no such hero (timer \"delayCall\")"));
}

struct Door : engine::Tracked {
    void countTick(float) { ++tickCount; }
    int tickCount = 0;
};

struct Mask : engine::Shared {
    explicit Mask(OnTick0 onDestroyed) : onDestroyed(std::move(onDestroyed)) {}
    ~Mask() override { FrameTimerManager::getInstance().delayCall(0, onDestroyed); }
    void fade(float) {}
    OnTick0 onDestroyed;
};

TEST_F(FrameTimersTest, timersEndWhenTheirObjectIsDestroyed) {
    auto door = std::make_unique<Door>();
    const OnTick0 countTick{door.get(), &Door::countTick};
    timers.add("door", 0, countTick);
    timers.add("mask", 0, {engine::make<Mask>(callbackThatRecords("mask gone")), &Mask::fade}, {.repeat = 2});
    tickAfter(1);
    EXPECT_EQ(door->tickCount, 1);
    door.reset();
    tickAfter(1);
    EXPECT_EQ(timers.hasFunction(countTick), -1);
    tickAfter(1);
    EXPECT_THAT(calls, ElementsAre("mask gone"))
        << "an object that only its timer holds must be destroyed with the timer";
}

TEST_F(FrameTimersTest, delayedCallsAreSpreadOverTimeInTheirOriginalOrder) {
    DelayManager& delays = DelayManager::getInstance();
    const auto voidCallbackThatRecords = [this](std::string name) {
        return VoidCallback([this, name] { calls.push_back(name); });
    };
    const VoidCallback firstCallback = voidCallbackThatRecords("first"),
                       removedCallback = voidCallbackThatRecords("removed");
    tickAfter(1);
    delays.addDelayCall(1, removedCallback);
    delays.addDelayCall(1, firstCallback);
    delays.addDelayCall(1, firstCallback);
    delays.addDelayCall(1, [] { throw engine::Error("no body"); });
    delays.addDelayCall(1, voidCallbackThatRecords("last"));
    delays.addDelayCall(2, voidCallbackThatRecords("body"));
    delays.addDelayCall(2, voidCallbackThatRecords("body 2"));
    delays.removeDelayCall(1, removedCallback);

    std::vector<std::string> callsInEachTick;
    for (int i = 0; i < 6; ++i) {
        calls.clear();
        tickAfter(0.11);
        callsInEachTick.push_back(calls.empty()       ? ""
                                  : calls.size() == 1 ? calls[0]
                                                      : calls[0] + " and " + calls[1]);
    }
    EXPECT_THAT(callsInEachTick, ElementsAre("first and body", "", "last and body 2", "", "", ""));

    delays.addDelayCall(1, removedCallback);
    delays.removeDelayCall(1, removedCallback);
    delays.addDelayCall(1, removedCallback);
    calls.clear();
    tickAfter(0.11);
    EXPECT_THAT(calls, ElementsAre("removed")) << "a call that is added again after its removal must run";
    delays.addDelayCall(1, firstCallback);
    delays.dispose();
    calls.clear();
    tickAfter(1);
    EXPECT_THAT(calls, ElementsAre());
}

}  // namespace
}  // namespace client
