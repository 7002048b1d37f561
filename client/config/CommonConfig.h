#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace client {

/// Values from the scripts' tables that the client's C++ code uses. Each value is read once and then cached.
/// Main thread only.
class CommonConfig {
public:
    // Limits for reconnecting to the game server. They are 0 until the scripts are loaded.

    /// The client automatically tries to reconnect up to N + 1 times, where N is this number. Then it asks
    /// the player whether to try again.
    static std::int32_t getConnectTime() { return getReconnectLimit("reconnect_time"); }
    /// How many times the player may choose to try again after the client has given up.
    static std::int32_t getManualConnectTime() { return getReconnectLimit("manual_reconnect_time"); }
    /// If the player chooses to try again after more than this many seconds without a connection, he is taken
    /// to the login instead.
    static std::int32_t getServerReconnectOutTime() { return getReconnectLimit("server_reconnect_out_time"); }

    // Names of windows, for the phone's back key. If the scripts have no such list, a built-in list is used.
    using WindowNames = std::vector<std::string>;

    /// If one of these windows is on top, the back key closes no window.
    static const WindowNames& getNeverRemoveWindow();
    /// Of the windows on the lowest layer, the back key closes only these.
    static const WindowNames& getCloseMainMenueWindow();
    /// If one of these windows is on top, the back key closes the next window below it instead.
    static const WindowNames& getSkipRemoveWindow();

private:
    static std::int32_t getReconnectLimit(const char* row);
    static const WindowNames& getWindowNames(std::optional<WindowNames>& cachedNames, const char* row,
                                             const WindowNames& builtInNames);

    static inline std::optional<WindowNames> _neverRemoveWin, _closeMainMenuWin, _skipRemoveWin;
};

}  // namespace client
