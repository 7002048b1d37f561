#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace client {

/// Values from the scripts' tables that the core itself uses. Each is read once and then kept. Main thread
/// only.
class CommonConfig {
public:
    // Limits for reconnecting to the game server. They are 0 until the scripts are loaded.

    /// The client makes this many attempts and one more, and then asks the player whether to go on.
    static std::int32_t getConnectTime() { return getLimit("reconnect_time"); }
    /// How often the player may then ask for more attempts.
    static std::int32_t getManualConnectTime() { return getLimit("manual_reconnect_time"); }
    /// After this many seconds without a connection, asking for more attempts leads to the login instead.
    static std::int32_t getServerReconnectOutTime() { return getLimit("server_reconnect_out_time"); }

    // Names of windows, for the back key. If the scripts have no such list, the core uses its own.
    using Windows = std::vector<std::string>;

    /// The back key never closes these.
    static const Windows& getNeverRemoveWindow();
    /// On the lowest layer, the back key closes only these.
    static const Windows& getCloseMainMenueWindow();
    /// The back key ignores these when it looks for the top window.
    static const Windows& getSkipRemoveWindow();

private:
    static std::int32_t getLimit(const char* row);
    static const Windows& getWindows(std::optional<Windows>& known, const char* row, const Windows& own);

    static inline std::optional<Windows> _neverRemoveWin, _closeMainMenuWin, _skipRemoveWin;
};

}  // namespace client
