#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace client {

/// Values of the scripts' tables that the core itself goes by. Each is read once and then kept. Main thread
/// only.
class CommonConfig {
public:
    // Limits are 0 before the scripts are there.

    /// Attempts to reconnect before the player is asked.
    static std::int32_t getConnectTime() { return getLimit("reconnect_time"); }
    /// How often the player may then ask for more.
    static std::int32_t getManualConnectTime() { return getLimit("manual_reconnect_time"); }
    /// Seconds after which it is too late for that.
    static std::int32_t getServerReconnectOutTime() { return getLimit("server_reconnect_out_time"); }

    // Names of windows, for the back key. The core has lists of its own for when the scripts have none.
    using Windows = std::vector<std::string>;

    /// It never closes them.
    static const Windows& getNeverRemoveWindow();
    /// Of the lowest layer it closes only these.
    static const Windows& getCloseMainMenueWindow();
    /// It looks past them.
    static const Windows& getSkipRemoveWindow();

private:
    static std::int32_t getLimit(const char* row);
    static const Windows& getWindows(std::optional<Windows>& known, const char* row, const Windows& own);

    static inline std::optional<Windows> _neverRemoveWin, _closeMainMenuWin, _skipRemoveWin;
};

}  // namespace client
