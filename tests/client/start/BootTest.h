#pragma once

#include "client/core/Deployment.h"
#include "client/core/SceneData.h"
#include "client/resource/UrlManager.h"
#include "client/start/FirstScene.h"
#include "engine/EngineClasses.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/assets/Bundle.h"
#include "engine/core/Background.h"
#include "engine/core/Log.h"
#include "engine/core/Zip.h"
#include "engine/net/Network.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"
#include "standin/content/CentreServer.h"
#include "standin/content/ContentServer.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <map>
#include <string>
#include <thread>
#include <vector>

namespace client {

/// A phone on which the game starts for the first time, with a centre server and a content server. A test
/// changes the files of the package and of the servers, calls start(), and waits for a text in the log.
class BootTest : public testing::Test {
protected:
    BootTest() {
        engine::registerEngineClasses();
        engine::platform(engine::Platform::android);
        engine::Application::getInstance().dataPath(folder / "game.apk");
        engine::Application::getInstance().persistentDataPath(folder / "data");
        engine::Clock::getInstance().freeze();
        engine::log::startListening([this](const engine::LogLine& line) { loggedText += line.text + '\n'; });

        Deployment& deployment = Deployment::getInstance();
        deployment.developerContentServer = deployment.contentServer = contentServer.webServer().host();
        deployment.developerCenterServer = deployment.centerServer = centreServer.webServer().host();
        deployment.contentFolder = contentServer.path("");
        SceneData::init();
    }
    ~BootTest() override {
        engine::network::stopTransfers();
        engine::background::stop();
        engine::Scenes::getInstance().dispose();
        engine::Asset::disposeAll();
    }

    void publish(const std::string& path, const std::string& bytes) const {
        engine::files::write(folder / "content" + path, bytes);
    }

    void start() const {
        std::vector<engine::ContentToZip> assets;
        for (const auto& [name, bytes] : packagedFiles) assets.push_back({"assets/" + name, bytes});
        engine::files::write(folder / "game.apk", engine::makeZip(assets));
        fillFirstScene();
    }

    static void runFrame(double seconds = 0.001) {
        engine::Clock::getInstance().advance(seconds);
        engine::Frame::getInstance().run();
        std::this_thread::sleep_for(std::chrono::microseconds(50));  // gives the servers' threads some time
    }
    void waitForLog(const std::string& text) const {
        while (loggedText.find(text) == loggedText.npos) runFrame();
    }

    static std::string createFolder(const std::string& path) {
        engine::files::makeFolder(path);
        return path;
    }
    static std::string localPath(const std::string& path) { return UrlManager::ResourcesRootPath() + path; }

    const engine::TemporaryFolder folder;
    standin::ContentServer contentServer{createFolder(folder / "content")};
    standin::CentreServer centreServer;
    std::map<std::string, std::string> packagedFiles{
        {"unPackageVersion.txt", R"({"res": 1, "dll": 4, "app": 1})"}, {"update.data", ""}};
    std::string loggedText;
};

}  // namespace client
