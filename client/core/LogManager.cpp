#include "client/core/LogManager.h"

#include "engine/app/Application.h"
#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"

namespace client {

LogManager& LogManager::getInstance() {
    static LogManager& instance = *new LogManager;
    return instance;
}

void LogManager::showLog(const std::string& str) {
    list.push_back(str + " Time: " + engine::toText(engine::Clock::getInstance().realTime()));
    if (list.size() > 100) list.pop_front();
}

void LogManager::addFightLog(const std::string& str, bool debugLog) {
    if (debugLog) engine::log::info("{}", str);
    fightList.push_back(str);
}

void LogManager::WriteFightLogToTxt() const {
    if (fightList.empty()) return;
    const auto& application = engine::Application::getInstance();
    const std::string folder =
        engine::isWindows() ? application.packagedAssetsPath() : application.persistentDataPath();
    std::string text;
    for (const std::string& line : fightList) text += line + '\n';
    engine::files::write(folder + "/fightLog.txt", text, engine::files::ByteOrderMark::utf8);
}

}  // namespace client
