#pragma once

#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/resource/FileLists.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/LoadManager.h"
#include "client/resource/loader/LoadParam.h"
#include "client/start/GameEnter.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WinParam.h"
#include "client/update/CWebUpdateBackMgr.h"
#include "client/update/CWebUpdateResMgr.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/Background.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/core/Zip.h"
#include "engine/net/Network.h"
#include "standin/content/ContentServer.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <thread>
#include <vector>

namespace client {

/// A phone without downloaded files, and its content server. Time moves only in tick() and waitUntil().
class UpdateTest : public testing::Test {
protected:
    UpdateTest() {
        engine::platform(engine::Platform::android);
        engine::Application::getInstance().dataPath(folder / "game.apk");
        engine::Application::getInstance().persistentDataPath(folder / "data");
        engine::Clock::getInstance().freeze();
        engine::network::simulateReachability(engine::network::Reachability::none);
        GameEnter::fps = 45;
        engine::log::startListening([this](const engine::LogLine& line) { loggedText += line.text + '\n'; });
        MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [this](const engine::Value& param) {
            if (const auto tips = param.asShared<WinParam>()->data.asShared<TipsData>())
                prompts.push_back(tips);
        });
        for (const std::string_view event : {EventsDefine::UPDATE_END, EventsDefine::BACKGROUND_DOWNLOAD_END})
            MsgUtil::addEventListener(event, [this, event](const engine::Value&) { ++eventCounts[event]; });
        makePackage({{"unPackageVersion.txt", R"({"res": 1, "dll": 1, "app": 1})"}, {"update.data", ""}});
    }
    ~UpdateTest() override {
        engine::network::stopTransfers();
        engine::background::stop();
    }

    /// Makes the application's package with these files.
    void makePackage(const std::map<std::string, std::string>& assets) const {
        std::vector<engine::ContentToZip> members;
        for (const auto& [name, bytes] : assets) members.push_back({"assets/" + name, bytes});
        engine::files::write(folder / "game.apk", engine::makeZip(members));
    }

    /// Makes a package of this version with only this file.
    void makePackage(const std::string& path, const std::string& bytes, int version = 1) const {
        makePackage({{"unPackageVersion.txt", R"({"res": )" + std::to_string(version) + "}"},
                     {"update.data", fileListEntry(path, bytes)},
                     {"qzResources" + path, bytes}});
    }

    /// Puts files on the content server. The first call starts this server.
    void publish(const std::map<std::string, std::string>& files,
                 const standin::Publication& publication = {}) {
        for (const auto& [path, bytes] : files) engine::files::write(folder / "published" + path, bytes);
        if (server) return server->publish(publication);
        server = std::make_unique<standin::ContentServer>(folder / "published", publication);
        ServerConfig::cdn_server = server->webServer().host();
        UrlManager::CDNResPath = server->path("");
    }

    void tick(double seconds = 0.001) {
        engine::Clock::getInstance().advance(seconds);
        engine::log::deliverPendingLines();
        engine::mainThread::runPostedTasks();
        LoadManager::getInstance().OnFrame();
        FrameTimerManager::getInstance().frameHandle(true);
        std::this_thread::yield();
    }
    /// Sleeps before each tick, so that the servers have real time to answer. Otherwise requests would time
    /// out on a busy machine.
    template <class Condition>
    void waitUntil(Condition condition, double secondsPerTick = 0.001) {
        for (; !condition(); tick(secondsPerTick))
            std::this_thread::sleep_for(std::chrono::microseconds(500));
    }

    /// Starts the update and waits for its end.
    void update() {
        const int previousEndCount = eventCounts[EventsDefine::UPDATE_END];
        resMgr.checkWebUpdate();
        waitUntil([&] { return eventCounts[EventsDefine::UPDATE_END] > previousEndCount; });
    }
    /// Starts the download in the background, as scripts do, and waits until all files are there.
    void downloadInBackground() {
        backgroundDownload.checkWebBackState();
        waitUntil([&] { return backgroundDownload.isUpdatingBgOver; }, 0.05);
    }
    /// Clears everything that a new process wouldn't have in its memory.
    void simulateNewProcess() {
        fileLists.setLocalFileList(nullptr);  // locks the list, because another thread may still be using it
        fileLists.inlayFileParam = fileLists.webFileParam = fileLists.signedFileList = nullptr;
        fileLists.fileVersionLoaded = false;
        LoadManager::getInstance().clearAllRes();
    }
    void restart() {
        simulateNewProcess();
        update();
    }

    /// Loads a file as the game does. Null when that fails.
    std::shared_ptr<LoadParam> load(std::int32_t type, const std::string& path) {
        std::shared_ptr<LoadParam> resource;
        bool hasLoadingEnded = false;
        LoadManager& loader = LoadManager::getInstance();
        loader.Load(type, path,
                    [&](LoadRequest& request, const engine::Value&) {
                        resource = loader.getResource(request, "test");
                        hasLoadingEnded = true;
                    },
                    {.errorFun = [&](LoadRequest&) { hasLoadingEnded = true; }});
        waitUntil([&] { return hasLoadingEnded; });
        loader.removeErrorMapUrl(path);
        return resource;
    }
    template <class Resource>
    std::shared_ptr<Resource> load(std::int32_t type, const std::string& path) {
        return std::dynamic_pointer_cast<Resource>(load(type, path));
    }

    std::shared_ptr<TipsData> nextPrompt() {
        waitUntil([this] { return !prompts.empty(); });
        const auto prompt = prompts.front();
        prompts.erase(prompts.begin());
        return prompt;
    }
    static void press(const std::shared_ptr<TipsData>& prompt) { prompt->onSubClick(prompt); }

    static std::string localPath(const std::string& path) { return UrlManager::ResourcesRootPath() + path; }
    static std::string storedContent(const std::string& path) {
        return engine::files::exists(localPath(path)) ? engine::files::readText(localPath(path)) : "none";
    }
    static std::string fileListEntry(const std::string& path, const std::string& bytes) {
        return path + "," + engine::toHex(engine::md5(bytes)) + "," + std::to_string(bytes.size()) + ",1,1\n";
    }
    /// Makes a folder in which no file can be stored, as on a full disk.
    static void simulateFullDisk(const std::string& path) {
        engine::files::makeFolder(std::filesystem::path(localPath(path)).parent_path());
        std::filesystem::create_symlink("/proc/self/ns", localPath(path));
    }
    std::size_t requestCountFor(const std::string& path) const {
        return server->webServer().requestCount(server->path(path));
    }

    const engine::TemporaryFolder folder;
    std::unique_ptr<standin::ContentServer> server;
    CWebUpdateResMgr& resMgr = CWebUpdateResMgr::getInstance();
    FileLists& fileLists = FileLists::getInstance();
    CWebUpdateBackMgr& backgroundDownload = CWebUpdateBackMgr::getInstance();
    std::vector<std::shared_ptr<TipsData>> prompts;
    std::map<std::string_view, int> eventCounts;
    std::string loggedText;
};

}  // namespace client
