#include "engine/assets/Bundle.h"
#include "engine/core/Json.h"
#include "engine/core/MainThread.h"
#include "engine/core/Zip.h"

#include <benchmark/benchmark.h>

namespace engine {
namespace {

/// A bundle with 500 texts of 4 KB. Texts are quick to read, so that the Bundle class takes most of the
/// measured time.
const std::string& bundleBytes() {
    static const std::string bytes = [] {
        Json assets{Json::List()};
        std::vector<ContentToZip> files{{"bundle.json", ""}};
        for (int i = 0; i < 500; ++i) {
            const std::string name = "texts/" + std::to_string(i) + ".txt";
            assets.add(Json{Json::Members()}.set("name", name).set("kind", "text").set("file", name));
            std::string text;
            while (text.size() < 4096) text += "line " + std::to_string(i * text.size()) + '\n';
            files.push_back({name, text});
        }
        files.front().bytes = Json{Json::Members()}.set("assets", assets).write();
        return makeZip(files);
    }();
    return bytes;
}

void loadAllAssets(benchmark::State& state) {
    addBasicAssetKinds();
    for (auto _ : state) {
        const Handle<Bundle> bundle = Bundle::open(bundleBytes());
        benchmark::DoNotOptimize(bundle->all());
        bundle->unload();
        Asset::freeDestroyed();
        mainThread::runPostedTasks();
    }
}

void unzipWithoutBundle(benchmark::State& state) {
    for (auto _ : state) {
        const ZipArchive archive(bundleBytes());
        for (std::size_t i = 0; i < archive.members().size(); ++i) benchmark::DoNotOptimize(archive.read(i));
    }
}

BENCHMARK(loadAllAssets)->Unit(benchmark::kMillisecond);
BENCHMARK(unzipWithoutBundle)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine
