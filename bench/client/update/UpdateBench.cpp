#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/resource/FileLists.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/LoadManager.h"
#include "client/update/CWebUpdateResMgr.h"
#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/MainThread.h"
#include "engine/core/Zip.h"
#include "standin/content/ContentServer.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <memory>
#include <string>
#include <thread>

namespace client {
namespace {

/// A phone, and a content server with `fileCount` files.
class Phone {
public:
    Phone(int fileCount, std::size_t (*sizeOfFile)(int)) {
        for (int i = 0; i < fileCount; ++i) {
            std::string bytes = std::to_string(i);
            bytes.resize(std::max(bytes.size(), sizeOfFile(i)), 'x');
            engine::files::write(folder / "published" + pathOfFile(i), bytes);
        }
        contentServer =
            std::make_unique<standin::ContentServer>(folder / "published", standin::Publication{.res = 2});
        ServerConfig::cdn_server = contentServer->webServer().host();
        UrlManager::CDNResPath = contentServer->path("");
        UrlManager::serverResourcesPath.clear();
        CWebUpdateDefine::ResetUrl();

        engine::files::write(folder / "game.apk", engine::makeZip({{"assets/unPackageVersion.txt", "{}"},
                                                                   {"assets/update.data", ""}}));
        engine::platform(engine::Platform::android);
        engine::Application::getInstance().dataPath(folder / "game.apk");
        engine::Application::getInstance().persistentDataPath(folder / "data");
    }

    static std::string pathOfFile(int i) {
        return "/lua/" + std::to_string(i % 100) + "/" + std::to_string(i) + ".txt";
    }

    /// Runs a whole update, as after a restart of the client.
    static void runUpdate() {
        CWebUpdateResMgr& resMgr = CWebUpdateResMgr::getInstance();
        FileLists& lists = FileLists::getInstance();
        lists.inlayFileParam = lists.localFileParam = lists.webFileParam = nullptr;
        LoadManager::getInstance().clearAllRes();
        for (resMgr.checkWebUpdate(); lists.isUpdateEnd == 0;) {
            engine::mainThread::runPostedTasks();
            LoadManager::getInstance().OnFrame();
            FrameTimerManager::getInstance().frameHandle(true);
            std::this_thread::sleep_for(std::chrono::microseconds(100));
        }
    }

    engine::TemporaryFolder folder;
    std::unique_ptr<standin::ContentServer> contentServer;
};

constexpr int fileCount = 2'000;

/// As in a game, there are many small tables and texts, some pictures and a few scenes: 280 MB in all.
std::size_t typicalFileSize(int i) {
    if (i % 10 == 0) return 1'000'000;
    return i % 10 < 4 ? 125'000 : 5'000;
}

const Phone& phoneWith2000Files() {
    static const Phone phone(fileCount, typicalFileSize);
    return phone;
}

void update2000Files(benchmark::State& state) {
    phoneWith2000Files();
    for (auto _ : state) {
        Phone::runUpdate();
        state.PauseTiming();
        engine::files::removeFolder(UrlManager::ResourcesRootPath());
        state.ResumeTiming();
    }
}
BENCHMARK(update2000Files)->Unit(benchmark::kMillisecond)->UseRealTime();

void fetch2000FilesWithCurl(benchmark::State& state) {
    const Phone& phone = phoneWith2000Files();
    std::string curlConfig;
    for (int i = 0; i < fileCount; ++i)
        curlConfig += "url = \"" + UrlManager::GetServerFilePath(Phone::pathOfFile(i)) + "\"\noutput = \"" +
                      (phone.folder / "fetched" + Phone::pathOfFile(i)) + "\"\n";
    engine::files::write(phone.folder / "list", curlConfig);
    const std::string command =
        "curl -sS --create-dirs --parallel --parallel-max 5 -K " + phone.folder / "list";
    for (auto _ : state) {
        if (std::system(command.c_str()) != 0) state.SkipWithError("curl failed");
        state.PauseTiming();
        engine::files::removeFolder(phone.folder / "fetched");
        state.ResumeTiming();
    }
}
BENCHMARK(fetch2000FilesWithCurl)->Unit(benchmark::kMillisecond)->UseRealTime();

/// Measures an update that downloads nothing. The client still reads and compares all three file lists, and
/// checks that each file exists.
void updateWithNothingToDownload(benchmark::State& state) {
    const Phone phone(50'000, [](int) { return std::size_t{0}; });
    Phone::runUpdate();
    for (auto _ : state) {
        state.PauseTiming();
        engine::files::write(UrlManager::ResourcesRootPath() + "/resVersion.txt", "1");
        state.ResumeTiming();
        Phone::runUpdate();
    }
}
BENCHMARK(updateWithNothingToDownload)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace client
