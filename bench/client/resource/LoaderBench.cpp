#include "client/resource/FileLists.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/LoadManager.h"
#include "client/resource/loader/LoadParam.h"
#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/MainThread.h"
#include "engine/core/Zip.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <memory>
#include <random>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>

namespace client {
namespace {

/// A phone whose application package contains 20,000 small texts.
class Phone {
public:
    static Phone& getInstance() {
        static Phone phone;
        return phone;
    }

    void loadTexts(std::size_t count) {
        answers = 0;
        for (std::size_t i = 0; i < count; ++i) loader.LoadTxt(paths[i], done);
        while (answers < count) {
            engine::mainThread::runPostedTasks();
            loader.OnFrame();
        }
    }

    const std::string largeBundlePath = "/model/large.ab";
    LoadManager& loader = LoadManager::getInstance();
    std::vector<std::string> paths;
    std::size_t answers = 0;
    const DownCompleteDelegate done = [this](LoadRequest&, const engine::Value&) { ++answers; };

private:
    Phone() {
        std::vector<engine::ContentToZip> files;
        const auto list = engine::make<FileListLoadParam>();
        for (int i = 0; i < 20'000; ++i) {
            paths.push_back("/texts/number " + std::to_string(i) + ".txt");
            files.push_back({"assets/qzResources" + paths.back(), "The text of " + paths.back()});
            const auto entry = engine::make<CWebUpdateVo>();
            entry->path(paths.back());
            entry->md5("packaged");
            list->setAutpUpdateVo(entry);
        }
        std::string noise(40'000'000, 'x');
        std::ranges::generate(noise, [random = std::minstd_rand()]() mutable { return char(random() >> 8); });
        files.push_back(
            {"assets/qzResources" + largeBundlePath,
             engine::makeZip({{"bundle.json", R"({"assets": [{"name": "a", "kind": "sound", "file": "a"}]})"},
                              {"a", noise}})});
        const auto large = engine::make<CWebUpdateVo>();
        large->path(largeBundlePath);
        large->md5("packaged");
        list->setAutpUpdateVo(large);
        engine::files::write(folder / "game.apk", engine::makeZip(files));
        engine::platform(engine::Platform::android);
        engine::Application::getInstance().dataPath(folder / "game.apk");
        engine::Application::getInstance().persistentDataPath(folder / "data");
        engine::Clock::getInstance().hold();
        FileLists::getInstance().inlayFileParam = list;
        FileLists::getInstance().localFileParam = engine::make<FileListLoadParam>();
        FileLists::getInstance().fileVersionLoaded = true;
    }

    engine::TemporaryFolder folder;
};

constexpr std::size_t textCount = 5'000;

void loadPackagedTexts(benchmark::State& state) {
    Phone& phone = Phone::getInstance();
    for (auto _ : state) {
        phone.loadTexts(textCount);
        state.PauseTiming();
        phone.loader.clearAllRes();
        state.ResumeTiming();
    }
}
BENCHMARK(loadPackagedTexts)->Unit(benchmark::kMillisecond)->UseRealTime();

/// Measures the longest frame while a bundle of 40 MB is loaded for the first time. It is also copied out of
/// the application package then.
void firstUseOfLargeBundle(benchmark::State& state) {
    Phone& phone = Phone::getInstance();
    const std::string copy = UrlManager::ResourcesRootPath() + phone.largeBundlePath;
    for (auto _ : state) {
        phone.loader.clearAllRes();
        engine::files::remove(copy);
        phone.answers = 0;
        phone.loader.LoadMotorAB(phone.largeBundlePath, phone.done);
        std::chrono::duration<double> longest{0};
        while (phone.answers < 1 || !engine::files::exists(copy)) {
            const auto start = std::chrono::steady_clock::now();
            engine::mainThread::runPostedTasks();
            engine::Clock::getInstance().advance(0.01);
            phone.loader.OnFrame();
            longest =
                std::max<std::chrono::duration<double>>(longest, std::chrono::steady_clock::now() - start);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        state.SetIterationTime(longest.count());
    }
}
BENCHMARK(firstUseOfLargeBundle)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(5);

void readTextsFromZip(benchmark::State& state) {
    const Phone& phone = Phone::getInstance();
    const auto package = engine::ZipArchive::fromFile(engine::Application::getInstance().dataPath());
    for (auto _ : state)
        for (std::size_t i = 0; i < textCount; ++i)
            benchmark::DoNotOptimize(package.read("assets/qzResources" + phone.paths[i]));
}
BENCHMARK(readTextsFromZip)->Unit(benchmark::kMillisecond)->UseRealTime();

// Shows the time for one file, when a hundred files are loaded in one frame.
void loadFromTheCache(benchmark::State& state) {
    Phone& phone = Phone::getInstance();
    phone.loadTexts(textCount);
    for (auto _ : state) phone.loadTexts(state.range(0));
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(loadFromTheCache)->Arg(100);

void findInPlainMap(benchmark::State& state) {
    const Phone& phone = Phone::getInstance();
    std::unordered_map<std::string, std::shared_ptr<LoadParam>> map;
    for (std::size_t i = 0; i < textCount; ++i) map[phone.paths[i]] = engine::make<LoadParam>();
    for (auto _ : state)
        for (std::size_t i = 0; i < textCount; ++i)
            benchmark::DoNotOptimize(map.find(phone.paths[i])->second);
    state.SetItemsProcessed(state.iterations() * textCount);
}
BENCHMARK(findInPlainMap);

/// Loads 20,000 texts. They stay in use as long as the returned holders exist.
std::vector<std::shared_ptr<LoadParam>> keepAllTextsLoaded() {
    Phone& phone = Phone::getInstance();
    phone.loadTexts(phone.paths.size());
    std::vector<std::shared_ptr<LoadParam>> holders;
    for (const std::string& path : phone.paths) holders.push_back(phone.loader.getResource(path, "bench"));
    return holders;
}

void disposeUnusedAmong20000Texts(benchmark::State& state) {
    const auto holders = keepAllTextsLoaded();
    for (auto _ : state) LoadManager::getInstance().disposeAsset();
    for (const auto& holder : holders) LoadManager::getInstance().returnResource(holder, "bench");
}
BENCHMARK(disposeUnusedAmong20000Texts)->Unit(benchmark::kMicrosecond);

void findUnusedInPlainMap(benchmark::State& state) {
    std::unordered_map<std::string, std::shared_ptr<LoadParam>> map;
    for (const auto& holder : keepAllTextsLoaded()) map[holder->url] = holder;
    for (auto _ : state) {
        std::size_t unused = 0;
        for (const auto& [path, holder] : map) unused += !holder->haveEle();
        benchmark::DoNotOptimize(unused);
    }
    for (const auto& [path, holder] : map) LoadManager::getInstance().returnResource(holder, "bench");
}
BENCHMARK(findUnusedInPlainMap)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace client
