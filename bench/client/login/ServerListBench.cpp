#include "client/core/FrameTimerManager.h"
#include "client/login/LoginWindows.h"
#include "client/login/servers/ServerListData.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/LoadManager.h"
#include "client/start/BuildSceneUtil.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/EngineClasses.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/MainThread.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/scene/Frame.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include <string>
#include <thread>

namespace client {
namespace {

using engine::Json;

void runFrame() {
    engine::Clock::getInstance().advance(0.02);
    engine::mainThread::runPostedTasks();
    LoadManager::getInstance().OnFrame();
    engine::Frame::getInstance().run();
    FrameTimerManager::getInstance().frameHandle(true);
}

/// Builds the client's scene, and provides the pictures of the server list.
void prepareClient() {
    static const engine::TemporaryFolder& folder = *new engine::TemporaryFolder;
    static const bool isStarted = [] {
        engine::platform(engine::Platform::android);
        engine::Application::getInstance().persistentDataPath(folder / "data");
        engine::Application::getInstance().dataPath(folder / "game.apk");
        engine::Clock::getInstance().freeze();
        engine::registerEngineClasses();
        for (const char* path : {"/uiatlas/loginAtlas.ab", "/uiatlas/commonAtlas3.ab",
                                 "/uiatlas/commonAtlas5.ab", "/images/common/ui_common_ecjt08.png"})
            engine::files::write(UrlManager::ResourcesRootPath() + path,
                                 engine::files::read(SAMPLE_CONTENT + std::string(path)));
        engine::SceneObject::make("Main Camera").add<engine::Camera>();
        engine::SceneObject::make("pool");
        BuildSceneUtil::buildScene();
        WindowMananger::getInstance().init();
        registerLoginWindows();
        return true;
    }();
    benchmark::DoNotOptimize(isStarted);
}

std::string serverListAnswer(std::int64_t serverCount) {
    Json::List servers;
    for (std::int64_t i = 0; i < serverCount; ++i)
        servers.push_back(Json::Members{{"name", fmt::format("S{} Emberhill", i)},
                                        {"flag", fmt::format("s{}", i)},
                                        {"zone", 1 + i % 5},
                                        {"sort", i},
                                        {"sign", "8f3c2b1a9d7e6f508f3c2b1a9d7e6f50"},
                                        {"tick", 1700000000},
                                        {"server_addr", "gate.example"},
                                        {"server_port", 6010},
                                        {"status", 2},
                                        {"ad_status", i % 3},
                                        {"online", i},
                                        {"max_online", 5000},
                                        {"open_time", 1700000000},
                                        {"is_create", 1},
                                        {"role_list", Json::List()}});
    Json::Members zones;
    for (int i = 1; i <= 5; ++i) zones.set(std::to_string(i), fmt::format("Zone {}", i));
    return Json(Json::Members{{"code", 1},
                              {"zone", std::move(zones)},
                              {"server", std::move(servers)},
                              {"user", Json::Members{{"openId", "alma"}}}})
        .write();
}

std::shared_ptr<ServerListData> parseServerList(const std::string& answer) {
    const auto serverList = engine::make<ServerListData>();
    serverList->readFromJson(Json::read(answer));
    return serverList;
}

void readServerList(benchmark::State& state) {
    const std::string answer = serverListAnswer(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(parseServerList(answer));
}
BENCHMARK(readServerList)->Arg(30)->Arg(3000)->Unit(benchmark::kMillisecond);

/// Measures the frame in which the window with the server list is built.
void openServerList(benchmark::State& state) {
    prepareClient();
    const auto serverList = parseServerList(serverListAnswer(state.range(0)));
    const auto closeServerList = [] {
        for (int i = 0; i < 20; ++i) runFrame();
        closeWindow("ServerListWindow");
        runFrame();
    };
    openWindow("ServerListWindow", serverList);
    for (int i = 0; i < 200; ++i, std::this_thread::sleep_for(std::chrono::milliseconds(1))) runFrame();
    closeServerList();
    for (auto _ : state) {
        openWindow("ServerListWindow", serverList);
        runFrame();
        state.PauseTiming();
        closeServerList();
        state.ResumeTiming();
    }
}
BENCHMARK(openServerList)->Arg(30)->Arg(3000)->Unit(benchmark::kMillisecond);

/// A touch drags the server list up and down, by one line in each frame.
void scrollServerList(benchmark::State& state) {
    prepareClient();
    openWindow("ServerListWindow", parseServerList(serverListAnswer(state.range(0))));
    for (int i = 0; i < 200; ++i, std::this_thread::sleep_for(std::chrono::milliseconds(1))) runFrame();
    engine::Input& input = engine::Input::getInstance();
    const auto moveTouch = [&](engine::TouchPhase phase, int step) {
        const int lineOffset = step % 12 < 6 ? step % 12 : 12 - step % 12;
        input.reportTouch(engine::Input::mouseFinger, phase, {700, 200 + 66 * lineOffset});
        runFrame();
    };
    moveTouch(engine::TouchPhase::began, 0);
    int step = 0;
    for (auto _ : state) moveTouch(engine::TouchPhase::moved, ++step);
    moveTouch(engine::TouchPhase::ended, step);
    closeWindow("ServerListWindow");
    runFrame();
}
BENCHMARK(scrollServerList)->Arg(30)->Arg(3000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace client
