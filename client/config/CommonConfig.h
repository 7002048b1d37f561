#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

namespace client {

/// Values of the scripts' tables that the core itself goes by. Each is read once and then kept. Before the
/// scripts are there they are 0. Main thread only.
class CommonConfig {
public:
    /// Attempts to reconnect before the player is asked.
    static std::int32_t getConnectTime() { return getLimit("reconnect_time"); }
    /// How often the player may then ask for more.
    static std::int32_t getManualConnectTime() { return getLimit("manual_reconnect_time"); }
    /// Seconds after which it is too late for that.
    static std::int32_t getServerReconnectOutTime() { return getLimit("server_reconnect_out_time"); }

private:
    static std::int32_t getLimit(const std::string& row);

    static inline std::unordered_map<std::string, std::int32_t> commonIntDic;
};

}  // namespace client
