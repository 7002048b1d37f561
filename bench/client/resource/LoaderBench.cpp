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
        finishedLoadCount = 0;
        for (std::size_t i = 0; i < count; ++i) loader.LoadTxt(textPaths[i], countFinishedLoad);
        while (finishedLoadCount < count) {
            engine::mainThread::runPostedTasks();
            loader.OnFrame();
        }
    }

    const std::string largeBundlePath = "/model/large.ab";
    LoadManager& loader = LoadManager::getInstance();
    std::vector<std::string> textPaths;
    std::size_t finishedLoadCount = 0;
    const DownCompleteDelegate countFinishedLoad = [this](LoadRequest&, const engine::Value&) {
        ++finishedLoadCount;
    };

private:
    Phone() {
        std::vector<engine::ContentToZip> files;
        const auto packagedFileList = engine::make<FileListLoadParam>();
        for (int i = 0; i < 20'000; ++i) {
            textPaths.push_back("/texts/number " + std::to_string(i) + ".txt");
            files.push_back({"assets/qzResources" + textPaths.back(), "The text of " + textPaths.back()});
            const auto entry = engine::make<CWebUpdateVo>();
            entry->path(textPaths.back());
            entry->md5("packaged");
            packagedFileList->setAutpUpdateVo(entry);
        }
        std::string randomBytes(40'000'000, 'x');
        std::ranges::generate(randomBytes,
                              [random = std::minstd_rand()]() mutable { return char(random() >> 8); });
        files.push_back(
            {"assets/qzResources" + largeBundlePath,
             engine::makeZip({{"bundle.json", R"({"assets": [{"name": "a", "kind": "sound", "file": "a"}]})"},
                              {"a", randomBytes}})});
        const auto largeBundleEntry = engine::make<CWebUpdateVo>();
        largeBundleEntry->path(largeBundlePath);
        largeBundleEntry->md5("packaged");
        packagedFileList->setAutpUpdateVo(largeBundleEntry);
        engine::files::write(folder / "game.apk", engine::makeZip(files));
        engine::platform(engine::Platform::android);
        engine::Application::getInstance().dataPath(folder / "game.apk");
        engine::Application::getInstance().persistentDataPath(folder / "data");
        engine::Clock::getInstance().freeze();
        FileLists::getInstance().inlayFileParam = packagedFileList;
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
    const std::string copiedBundlePath = UrlManager::ResourcesRootPath() + phone.largeBundlePath;
    for (auto _ : state) {
        phone.loader.clearAllRes();
        engine::files::remove(copiedBundlePath);
        phone.finishedLoadCount = 0;
        phone.loader.LoadMotorAB(phone.largeBundlePath, phone.countFinishedLoad);
        std::chrono::duration<double> longestFrame{0};
        while (phone.finishedLoadCount < 1 || !engine::files::exists(copiedBundlePath)) {
            const auto start = std::chrono::steady_clock::now();
            engine::mainThread::runPostedTasks();
            engine::Clock::getInstance().advance(0.01);
            phone.loader.OnFrame();
            longestFrame = std::max<std::chrono::duration<double>>(longestFrame,
                                                                   std::chrono::steady_clock::now() - start);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        state.SetIterationTime(longestFrame.count());
    }
}
BENCHMARK(firstUseOfLargeBundle)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(5);

void readTextsFromZip(benchmark::State& state) {
    const Phone& phone = Phone::getInstance();
    const auto package = engine::ZipArchive::fromFile(engine::Application::getInstance().dataPath());
    for (auto _ : state)
        for (std::size_t i = 0; i < textCount; ++i)
            benchmark::DoNotOptimize(package.read("assets/qzResources" + phone.textPaths[i]));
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
    std::unordered_map<std::string, std::shared_ptr<LoadParam>> loadedFilesByPath;
    for (std::size_t i = 0; i < textCount; ++i)
        loadedFilesByPath[phone.textPaths[i]] = engine::make<LoadParam>();
    for (auto _ : state)
        for (std::size_t i = 0; i < textCount; ++i)
            benchmark::DoNotOptimize(loadedFilesByPath.find(phone.textPaths[i])->second);
    state.SetItemsProcessed(state.iterations() * textCount);
}
BENCHMARK(findInPlainMap);

/// Loads 20,000 texts. They stay in use until returnResource() is called for them.
std::vector<std::shared_ptr<LoadParam>> keepAllTextsLoaded() {
    Phone& phone = Phone::getInstance();
    phone.loadTexts(phone.textPaths.size());
    std::vector<std::shared_ptr<LoadParam>> loadedFiles;
    for (const std::string& path : phone.textPaths)
        loadedFiles.push_back(phone.loader.getResource(path, "bench"));
    return loadedFiles;
}

void disposeUnusedAmong20000Texts(benchmark::State& state) {
    const auto loadedFiles = keepAllTextsLoaded();
    for (auto _ : state) LoadManager::getInstance().disposeAsset();
    for (const auto& loadedFile : loadedFiles) LoadManager::getInstance().returnResource(loadedFile, "bench");
}
BENCHMARK(disposeUnusedAmong20000Texts)->Unit(benchmark::kMicrosecond);

void findUnusedInPlainMap(benchmark::State& state) {
    std::unordered_map<std::string, std::shared_ptr<LoadParam>> loadedFilesByPath;
    for (const auto& loadedFile : keepAllTextsLoaded()) loadedFilesByPath[loadedFile->url] = loadedFile;
    for (auto _ : state) {
        std::size_t unusedCount = 0;
        for (const auto& [path, loadedFile] : loadedFilesByPath) unusedCount += !loadedFile->haveEle();
        benchmark::DoNotOptimize(unusedCount);
    }
    for (const auto& [path, loadedFile] : loadedFilesByPath)
        LoadManager::getInstance().returnResource(loadedFile, "bench");
}
BENCHMARK(findUnusedInPlainMap)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace client
