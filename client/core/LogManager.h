#pragma once

#include "engine/core/Shared.h"

#include <deque>
#include <string>
#include <vector>

namespace client {

/// Keeps two logs in memory. The first is about loading, the device and the SDK; the developers' window shows
/// it. The second is about fights and reconnects, and can be written to a file. Main thread only.
class LogManager : public engine::Permanent {
public:
    static LogManager& getInstance();

    /// Adds a line and its time to the first of the two logs, which keeps the newest 100 lines.
    void showLog(const std::string& str);

    /// Adds a line to the fight log and, if debugLog is true, to the engine's log.
    void addFightLog(const std::string& str, bool debugLog = false);
    void clearFightLog() { fightList.clear(); }
    /// Writes the fight log to "fightLog.txt" in the persistent folder, or on Windows in the folder of the
    /// packaged assets. If the log is empty, the old file stays.
    void WriteFightLogToTxt() const;

    std::deque<std::string> list;
    std::vector<std::string> fightList;

private:
    LogManager() = default;
};

}  // namespace client
