#pragma once

#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace engine {

/// The clock is stopped in these tests. runFrame() advances it.
class SceneTest : public testing::Test {
protected:
    SceneTest() {
        Clock::getInstance().freeze();
        log::startListening([this](const LogLine& line) { loggedLines.push_back(line.text); });
    }

    void runFrame(double seconds = 0.02) {
        Clock::getInstance().advance(seconds);
        Frame::getInstance().run();
    }

    Scenes& scenes = Scenes::getInstance();
    std::vector<std::string> loggedLines;
};

/// Adds the name of each callback that it receives to `recordedCallbacks`, then calls `reaction`.
class CallbackRecorder : public Component {
public:
    static inline std::vector<std::string> recordedCallbacks;
    static std::vector<std::string> takeRecordedCallbacks() { return std::exchange(recordedCallbacks, {}); }
    static inline std::function<void(CallbackRecorder& self, const std::string& callbackName)> reaction;

protected:
    void onCreated() override { record("created"); }
    void onEnabled() override { record("enabled"); }
    void onDisabled() override { record("disabled"); }
    void onStarted() override { record("started"); }
    void onFixedStep() override { record("fixed step"); }
    void onUpdate() override { record("update"); }
    void onLateUpdate() override { record("late update"); }
    void onDeveloperWindow(std::optional<Key>) override { record("developer window"); }
    void onPaused() override { record("paused"); }
    void onResumed() override { record("resumed"); }
    void onQuit() override { record("quit"); }
    void onDestroyed() override { record("destroyed"); }

private:
    void record(const std::string& callbackName) {
        recordedCallbacks.push_back(callbackName);
        if (reaction) reaction(*this, callbackName);
    }
};

}  // namespace engine
