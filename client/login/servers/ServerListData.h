#pragma once

#include "engine/core/Json.h"
#include "engine/core/OrderedMap.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace client {

/// A role that the player has on a server.
struct ServerRoleData {
    std::string role_name;
    std::int32_t level = 0;
    std::int32_t gender = 0;
};

/// A game server as the centre server describes it.
struct OneServerData : engine::Shared {
    /// Reads the server from the centre server's answer. A missing value becomes "" or 0, and a missing
    /// ad_status -1. Throws FormatError if a number can't be read.
    explicit OneServerData(const engine::Json& config);

    /// For display: the sprite in "loginAtlas" for the server's status, and a word about the server such as
    /// "New".
    std::string getStateIcon() const;
    std::string getState() const;

    std::string name;
    std::int32_t zone;
    std::string zoneName;
    std::int32_t sort;  ///< the server's id
    std::string flag;   ///< the server's name in requests
    std::vector<ServerRoleData> roleList;

    // The gateway of this server, and the signature that proves the player's identity to the gateway.
    std::string server_addr;
    std::int32_t server_port;
    std::string sign;
    std::int64_t tick;  ///< when the signature was made

    static constexpr std::int32_t underMaintenance = -1, closed = 0, recommended = 2;
    std::int32_t status;  ///< one of these three, or another value for an open server
    std::int32_t ad_status;
    std::string text;  ///< tells the player why the server is closed
    std::int32_t online;
    std::int32_t max_online;  ///< 0: there is no limit
    std::int32_t defaultV;    ///< 1 if this server is recommended to new players
    std::int32_t is_create;   ///< 0 if no player may enter this server
    std::int64_t open_time;   ///< when the server opens, in Unix seconds
};

/// A tab of the server list. It shows the servers of one zone, the recommended servers, or the servers on
/// which the player has a role.
struct ServerButtinListData : engine::Shared {
    static constexpr std::int32_t recommended = -2, mine = -1;

    ServerButtinListData(std::string name, std::int32_t zone) : name(std::move(name)), zone(zone) {}

    std::string name;
    std::int32_t zone;  ///< the number of a zone, or `recommended` or `mine`
};

/// One answer of the centre server: the player's account, and the servers that this account may enter.
class ServerListData : public engine::Shared {
public:
    using Server = std::shared_ptr<OneServerData>;
    using Servers = std::vector<Server>;

    /// Reads the answer, and stores the player's account in ServerConfig. Throws FormatError if the answer
    /// can't be read. The servers that were read until then stay in the lists.
    void readFromJson(const engine::Json& answer);

    /// The server to offer to the player. Null if there is no server.
    Server getDefaultServer() const;
    /// Finds a server by its `flag`. Null if there is no such server.
    Server getServerByFlag(const std::string& flag) const;

    bool isBan = false;  ///< the account is locked
    std::vector<std::shared_ptr<ServerButtinListData>> allZoneList;
    engine::OrderedMap<std::int32_t, Servers> allServerDic;  ///< the servers of each zone
    Servers myServerList;                                    ///< servers on which the player has a role
    Servers recommendServerList;

    /// The server that was offered to the player or that he has chosen. It may be from an earlier list.
    static inline Server selectServerData;
    /// The `zone` of the open tab.
    static inline std::int32_t selectTitleIdx = 0;

    // The server that the player was last offered or has entered, and his account. The first function returns
    // an object with "server_flag" and "account", or null if nothing is stored.
    static engine::Json TryGetLastLoginInfoInPlayerPrefs();
    static void SaveLastLoginInfoToPlayerPrefs(const std::string& serverFlag, const std::string& account);
    static void DelLastLoginInfoInPlayerPrefs();
};

}  // namespace client
