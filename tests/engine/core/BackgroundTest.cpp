#include "engine/core/Background.h"

#include <gtest/gtest.h>

#include <chrono>
#include <future>
#include <memory>

namespace engine {
namespace {

/// Waits for the event, and returns false if it hasn't occurred after 10 s.
bool comes(const std::future<void>& event) {
    return event.wait_for(std::chrono::seconds(10)) == std::future_status::ready;
}

TEST(Background, aSlowBackgroundTaskDoesntDelayAQuickOne) {
    std::promise<void> idle, quick, slow;
    background::run([&] { idle.set_value(); });
    ASSERT_TRUE(comes(idle.get_future()));

    background::run([&] {
        if (comes(quick.get_future())) slow.set_value();
    });
    background::run([&] { quick.set_value(); });
    EXPECT_TRUE(comes(slow.get_future()));
    background::stop();
}

TEST(Background, aTaskThatIsBeingDestroyedMayStartAnotherTask) {
    std::promise<void> ended;
    std::shared_ptr<void> held(nullptr, [&](void*) { background::run([&] { ended.set_value(); }); });
    background::run([held = std::move(held)] {});
    EXPECT_TRUE(comes(ended.get_future()));
    background::stop();
}

}  // namespace
}  // namespace engine
