#include "client/core/RecordeBundles.h"

#include "client/resource/UrlManager.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/core/Date.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace client {
namespace {

constexpr float secondsBetweenWrites = 60;
constexpr std::string_view separatorBeforeTime = "----time:";

using engine::realTime;

}  // namespace

RecordeBundles& RecordeBundles::getInstance() {
    static RecordeBundles& instance = *new RecordeBundles;
    return instance;
}

void RecordeBundles::InitRecorde() {
    lastTime = realTime();
    cacheList.clear();
    const std::string root = UrlManager::ResourcesRootPath();
    recordFile = root.empty() ? "" : root + "/RecordLoadResTool/res_log.txt";
    if (!engine::files::exists(recordFile)) return;
    // If the file can't be read, the client must start without it.
    engine::runGuarded("resource record", [this] {
        const std::string text = engine::files::readText(recordFile);
        for (std::string_view line : engine::text::split(text, "\n")) {
            line = engine::text::trim(line);
            const std::size_t separatorIndex = line.find(separatorBeforeTime);
            if (separatorIndex != 0) line = line.substr(0, separatorIndex);
            if (!line.empty()) cacheList.emplace(line);
        }
    });
}

void RecordeBundles::Recorde(const std::string& pathOrUrl) {
    // Some callers pass the whole URL instead of the path.
    std::string name = engine::text::replaceAll(pathOrUrl, UrlManager::getUrl(), "");
    if (cacheList.insert(name).second) subBundles.push_back(std::move(name));
}

void RecordeBundles::OnFrame() {
    if (recordeBundle && realTime() > lastTime + secondsBetweenWrites) WriteToFile(false);
}

void RecordeBundles::WriteToFile(bool isForced) {
    lastTime = realTime();
    if (isForced || recordeBundle) WriteData();
}

void RecordeBundles::WriteData() {
    if (subBundles.empty() || recordFile.empty()) return;
    const std::string time = engine::Date::local(engine::Clock::getInstance().now()).text();
    std::string lines;
    for (const std::string& name : subBundles)
        lines.append(name).append(separatorBeforeTime).append(time) += '\n';
    // If writing fails, the names stay in subBundles for the next attempt.
    engine::runGuarded("resource record", [&] {
        engine::files::append(recordFile, lines);
        subBundles.clear();
    });
}

void RecordeBundles::CleanSubBundles() {
    for (const std::string& name : subBundles) cacheList.erase(name);
    subBundles.clear();
}

}  // namespace client
