#include "client/core/FrameTimerManager.h"
#include "client/core/OutLog.h"
#include "client/core/TweenUtil.h"
#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "tests/engine/app/TemporaryFolder.h"
#include "tests/engine/scene/SceneTest.h"

#include <algorithm>

namespace client {
namespace {

using engine::Clock;
using engine::SceneObject;
using testing::ElementsAre;

/// Runs the timers in the same way as the client's CodeUpdate component.
class TimerRunner : public engine::Component {
protected:
    void onFixedStep() override { FrameTimerManager::getInstance().frameHandle(true); }
    void onUpdate() override {
        if (Clock::getInstance().timeScale() == 0) FrameTimerManager::getInstance().frameHandle(false);
    }
};

class TimersAndTweensTest : public engine::SceneTest {
protected:
    void runFor(double seconds) {
        constexpr double frameSeconds = 1.0 / 45;
        for (double passed = 0; passed < seconds; passed += frameSeconds) runFrame(frameSeconds);
    }
};

TEST_F(TimersAndTweensTest, exceptionsAndPausesDontStopTheTimersOfWindows) {
    const engine::TemporaryFolder folder;
    engine::Application::getInstance().persistentDataPath(folder.path);
    SceneObject& entry = SceneObject::make("entry");
    entry.add<TimerRunner>();
    entry.add<OutLog>();
    runFrame();

    auto& timers = FrameTimerManager::getInstance();
    std::vector<std::string> calls;
    const auto callbackThatRecords = [&](const std::string& name) {
        return [&calls, name](float) { calls.push_back(name); };
    };
    timers.delayCall(0.5f, [](float) { throw engine::Error("failed on purpose"); });
    timers.add("game", 1, callbackThatRecords("game"));
    timers.add("window", 1, callbackThatRecords("window"), {.runsWhilePaused = true});
    SceneObject& door = SceneObject::make("door");
    SceneObject& lamp = SceneObject::make("lamp");
    TweenUtil::addTweenTargetPos(&door, 2, 0, 4, 0, 0);
    TweenUtil::addTweenTargetRot(&lamp, 2, 1, 0, 90, 0);

    runFor(2.5);
    EXPECT_THAT(calls, ElementsAre("game", "window", "game", "window"));
    EXPECT_EQ(door.transform().localPosition().x, 4);
    const float angle = lamp.transform().localEuler().y;
    EXPECT_GT(angle, 45);
    EXPECT_LT(angle, 90);

    calls.clear();
    Clock::getInstance().timeScale(0);
    runFor(2);
    EXPECT_THAT(calls, ElementsAre("window", "window"));
    EXPECT_EQ(lamp.transform().localEuler().y, angle);

    Clock::getInstance().timeScale(1);
    runFor(1);
    EXPECT_NEAR(lamp.transform().localEuler().y, 90, 0.01);

    const std::string log = engine::files::readText(folder / "outLog.txt");
    const auto logLines = engine::text::split(log, "\n");
    EXPECT_EQ(std::ranges::count(logLines, "Error: failed on purpose (timer \"delayCall\")"), 1);
}

}  // namespace
}  // namespace client
