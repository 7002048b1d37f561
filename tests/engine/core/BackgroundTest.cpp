#include "engine/core/Background.h"

#include <gtest/gtest.h>

#include <chrono>
#include <future>
#include <memory>

namespace engine {
namespace {

/// Waits for the event, and returns false if it hasn't occurred after 10 s.
bool occursInTime(const std::future<void>& event) {
    return event.wait_for(std::chrono::seconds(10)) == std::future_status::ready;
}

TEST(Background, aSlowBackgroundTaskDoesntDelayAQuickOne) {
    std::promise<void> firstTaskDone, quickTaskDone, slowTaskDone;
    background::run([&] { firstTaskDone.set_value(); });
    ASSERT_TRUE(occursInTime(firstTaskDone.get_future()));

    background::run([&] {
        if (occursInTime(quickTaskDone.get_future())) slowTaskDone.set_value();
    });
    background::run([&] { quickTaskDone.set_value(); });
    EXPECT_TRUE(occursInTime(slowTaskDone.get_future()));
    background::stop();
}

TEST(Background, aTaskThatIsBeingDestroyedMayStartAnotherTask) {
    std::promise<void> startedTaskDone;
    std::shared_ptr<void> taskStarter(nullptr,
                                      [&](void*) { background::run([&] { startedTaskDone.set_value(); }); });
    background::run([taskStarter = std::move(taskStarter)] {});
    EXPECT_TRUE(occursInTime(startedTaskDone.get_future()));
    background::stop();
}

}  // namespace
}  // namespace engine
