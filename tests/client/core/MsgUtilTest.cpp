#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "engine/core/Error.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

namespace client {
namespace {

using engine::Value;
using testing::ElementsAre;

class EventBusTest : public testing::Test {
protected:
    MsgUtil::funcDelegate listenerThatRecords(const std::string& name) {
        return [this, name](const Value& argument) { calls.push_back(name + argument.text()); };
    }
    std::vector<std::string> callsCausedBy(std::string_view name, const Value& argument = {}) {
        calls.clear();
        MsgUtil::callFunc(name, argument);
        return calls;
    }

    std::vector<std::string> calls;
};

TEST_F(EventBusTest, eachListenerIsCalledOnceInTheOrderOfSubscription) {
    const auto firstListener = listenerThatRecords("first "), secondListener = listenerThatRecords("second ");
    const std::int32_t key = MsgUtil::addEventListener(EventsDefine::UPDATE_END, firstListener);
    EXPECT_EQ(MsgUtil::addEventListener("50100001", secondListener), key + 1);
    EXPECT_EQ(MsgUtil::addEventListener(EventsDefine::UPDATE_END, secondListener), key + 2);
    EXPECT_EQ(MsgUtil::addEventListener(EventsDefine::UPDATE_END, firstListener), key);

    EXPECT_THAT(callsCausedBy("UPDATE_END", 7), ElementsAre("first 7", "second 7"));
    EXPECT_THAT(callsCausedBy("50100001"), ElementsAre("second "));
    EXPECT_THAT(callsCausedBy("050100001"), ElementsAre());
}

TEST_F(EventBusTest, aListenerAddedAgainBeforeTheCleanupKeepsItsPosition) {
    const auto firstListener = listenerThatRecords("first"), secondListener = listenerThatRecords("second");
    const std::int32_t key = MsgUtil::addEventListener("event", firstListener);
    MsgUtil::addEventListener("event", secondListener);

    MsgUtil::removeEventListener("event", firstListener);
    EXPECT_THAT(callsCausedBy("event"), ElementsAre("second"));
    EXPECT_EQ(MsgUtil::addEventListener("event", firstListener), key);
    MsgUtil::checkDispose();
    EXPECT_THAT(callsCausedBy("event"), ElementsAre("first", "second"));

    MsgUtil::removeEventListener("event", key);
    MsgUtil::checkDispose();
    EXPECT_GT(MsgUtil::addEventListener("event", firstListener), key);
    EXPECT_THAT(callsCausedBy("event"), ElementsAre("second", "first"));

    MsgUtil::removeEventListener("event", firstListener);
    MsgUtil::removeEventListener("event");
    MsgUtil::checkDispose();
    MsgUtil::removeEventListener("event", firstListener);
    EXPECT_THAT(callsCausedBy("event"), ElementsAre());
}

TEST_F(EventBusTest, listenersCanAddAndRemoveListenersDuringAnEvent) {
    const auto removedListener = listenerThatRecords("later"), addedListener = listenerThatRecords("late");
    MsgUtil::addEventListener("event", [&](const Value&) {
        calls.push_back("changing");
        MsgUtil::removeEventListener("event", removedListener);
        MsgUtil::checkDispose();  // frees removed listeners only when the event has ended
        for (int i = 0; i < 100; ++i) MsgUtil::addEventListener("event", listenerThatRecords(""));
        MsgUtil::addEventListener("event", addedListener);
    });
    MsgUtil::addEventListener("event", removedListener);
    MsgUtil::addEventListener("event", listenerThatRecords("last"));
    const auto callsDuringEvent = callsCausedBy("event");
    ASSERT_EQ(callsDuringEvent.size(), 103);
    EXPECT_EQ(callsDuringEvent[1], "last");
    EXPECT_EQ(callsDuringEvent.back(), "late");

    const std::int32_t key = MsgUtil::addEventListener("other", removedListener);
    EXPECT_GT(MsgUtil::addEventListener("event", removedListener), key)
        << "removed listeners must be freed after the event";
}

TEST_F(EventBusTest, removingAllListenersDoesntInterruptARunningEvent) {
    MsgUtil::addEventListener("event", [&](const Value&) { MsgUtil::removeAllEventListener(); });
    MsgUtil::addEventListener("event", listenerThatRecords("next"));
    EXPECT_THAT(callsCausedBy("event"), ElementsAre("next"));
    EXPECT_THAT(callsCausedBy("event"), ElementsAre());
}

TEST_F(EventBusTest, anExceptionInAListenerReachesTheSenderOfTheEvent) {
    MsgUtil::addEventListener("event", listenerThatRecords("first"));
    MsgUtil::addEventListener("event", [](const Value&) { throw engine::Error("broken"); });
    MsgUtil::addEventListener("event", listenerThatRecords("never"));
    EXPECT_THROW(MsgUtil::callFunc("event"), engine::Error);
    EXPECT_THAT(calls, ElementsAre("first"));

    MsgUtil::removeEventListener("event");
    const std::int32_t key = MsgUtil::addEventListener("event", listenerThatRecords("first"));
    MsgUtil::removeEventListener("event", key);
    MsgUtil::checkDispose();
    EXPECT_THAT(callsCausedBy("event"), ElementsAre())
        << "removed listeners must be freed even after an event that failed";
}

/// The listener of a script: a table and a function. Both live as long as the event bus holds them.
struct ScriptListener {
    std::shared_ptr<std::string> table;
    int function;

    void operator()(const Value& argument) const { *table += argument.text(); }
    bool operator==(const ScriptListener&) const = default;
};

TEST_F(EventBusTest, aScriptListenerIsAddedOnceAndReleasedAfterItsRemoval) {
    const auto table = std::make_shared<std::string>();
    const auto subscribe = [&](std::string_view name, int function) {
        return MsgUtil::addEventListener(name, ScriptListener{table, function});
    };
    const std::int32_t key = subscribe("event", 1);
    EXPECT_EQ(subscribe("event", 1), key);
    EXPECT_NE(subscribe("event", 2), key);
    subscribe("dropped", 1);
    MsgUtil::callFunc("event", "x");
    EXPECT_EQ(*table, "xx");

    MsgUtil::removeEventListener("event", key);
    MsgUtil::removeEventListener("event", key + 1);
    MsgUtil::checkDispose();
    MsgUtil::removeEventListener("dropped");
    EXPECT_EQ(table.use_count(), 1);
}

/// The listener of a component, which may be destroyed before it unsubscribes.
struct ComponentListener {
    std::shared_ptr<bool> isDestroyed;

    bool isTargetDestroyed() const { return *isDestroyed; }
    void operator()(const Value& /*argument*/) const {}
    bool operator==(const ComponentListener&) const = default;
};

TEST_F(EventBusTest, listenersOfDestroyedObjectsAreReleased) {
    std::vector<std::weak_ptr<bool>> windows;
    MsgUtil::addEventListener("event", listenerThatRecords("stays"));
    for (int i = 0; i < 1000; ++i) {
        const auto window = std::make_shared<bool>(false);
        MsgUtil::addEventListener("event", ComponentListener{window});
        *window = true;
        windows.emplace_back(window);
        MsgUtil::checkDispose();
    }
    EXPECT_LT(std::ranges::count_if(windows, [](const auto& window) { return !window.expired(); }), 10);
    EXPECT_THAT(callsCausedBy("event"), ElementsAre("stays"));
}

}  // namespace
}  // namespace client
