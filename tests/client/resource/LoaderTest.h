#pragma once

#include "client/resource/UrlManager.h"
#include "client/resource/loader/LoadManager.h"
#include "client/resource/loader/LoadParam.h"
#include "engine/EngineClasses.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Background.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/net/Network.h"
#include "engine/scene/Scenes.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <thread>
#include <vector>

namespace client {

/// The LoadManager of a phone with an empty data folder. The clock advances only in tick() and waitUntil().
class LoaderTest : public testing::Test {
protected:
    LoaderTest() {
        engine::platform(engine::Platform::android);
        engine::Application::getInstance().persistentDataPath(folder / "data");
        engine::Application::getInstance().dataPath(folder / "game.apk");
        engine::Clock::getInstance().freeze();
        engine::registerEngineClasses();
        engine::log::startListening([this](const engine::LogLine& line) { loggedText += line.text + '\n'; });
        tick(0.01);  // runs the loader's first clean-up, which is due at once
    }
    ~LoaderTest() override {
        loader.clearAllLoading();
        loader.clearAllRes();
        engine::network::stopTransfers();
        engine::background::stop();
        engine::mainThread::runPostedTasks();
        engine::Scenes::getInstance().dispose();
        engine::Asset::disposeAll();
    }

    void tick(double seconds = 0) {
        clock.advance(seconds);
        engine::log::deliverPendingLines();
        engine::mainThread::runPostedTasks();
        loader.OnFrame();
    }
    /// Waits for the condition. The clock advances a little, because the loader pauses between files.
    template <class Condition>
    void waitUntil(Condition condition) {
        while (!condition()) {
            tick(0.001);
            std::this_thread::yield();
        }
    }

    /// Loads a file and returns it, or null if the load fails. The file stays in use until the test calls
    /// `loader.returnResource(file, "test")`.
    std::shared_ptr<LoadParam> load(std::int32_t type, const std::string& url, LoadOptions options = {}) {
        std::shared_ptr<LoadParam> loadedFile;
        bool isFinished = false;
        options.errorFun = [&](LoadRequest&) { isFinished = true; };
        loader.Load(
            type, url,
            [&](LoadRequest& request, const engine::Value&) {
                loadedFile = loader.getResource(request, "test");
                isFinished = true;
            },
            options);
        waitUntil([&] { return isFinished; });
        loader.removeErrorMapUrl(url);
        return loadedFile;
    }

    /// Writes a file and returns its address.
    std::string writeFile(const std::string& name, const std::string& bytes = "x") const {
        engine::files::write(folder / name, bytes);
        return "file://" + folder / name;
    }
    /// Writes a file into the local resource folder.
    static void storeResource(const std::string& path, const std::string& bytes) {
        engine::files::write(UrlManager::ResourcesRootPath() + path, bytes);
    }

    // These functions return callbacks that add "NAME" or "NAME failed" to `notifications`.
    DownCompleteDelegate successCallback(const std::string& name) {
        return [this, name](LoadRequest&, const engine::Value&) { notifications.push_back(name); };
    }
    ErrorDelegate failureCallback(const std::string& name) {
        return [this, name](LoadRequest&) { notifications.push_back(name + " failed"); };
    }

    engine::TemporaryFolder folder;
    engine::Clock& clock = engine::Clock::getInstance();
    LoadManager& loader = LoadManager::getInstance();
    std::vector<std::string> notifications;
    std::string loggedText;
};

}  // namespace client
