#pragma once

#include "engine/core/Shared.h"

#include <deque>
#include <string>
#include <vector>

namespace client {

/// Two logs in memory: what the core did last while loading, connecting and logging in, for the developers'
/// window; and what fights and scripts tell about a fight, for a file on request. Main thread only.
class LogManager : public engine::Permanent {
public:
    static LogManager& getInstance();

    /// Keeps the newest 100, each with its time.
    void showLog(const std::string& str);

    /// With debugLog it also goes to the engine's log.
    void addFightLog(const std::string& str, bool debugLog = false);
    void clearFightLog() { fightList.clear(); }
    /// Replaces "fightLog.txt", which lies in the persistent folder, on Windows in that of the packaged
    /// assets. Without lines the old file stays.
    void WriteFightLogToTxt() const;

    std::deque<std::string> list;
    std::vector<std::string> fightList;

private:
    LogManager() = default;
};

}  // namespace client
