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
    /// A missing value becomes "" or 0, ad_status -1. Throws FormatError if a number can't be read.
    explicit OneServerData(const engine::Json& config);

    /// The sprite of "loginAtlas" for its status, and a word about it such as "New".
    std::string getStateIcon() const;
    std::string getState() const;

    std::string name;
    std::int32_t zone;  ///< the zone that the server belongs to
    std::string zoneName;
    std::int32_t sort;  ///< its id
    std::string flag;   ///< its name in requests to servers
    std::vector<ServerRoleData> roleList;

    // Its gateway, and what proves there who the player is.
    std::string server_addr;
    std::int32_t server_port;
    std::string sign;
    std::int64_t tick;  ///< the time of the signature

    static constexpr std::int32_t maintained = -1, closed = 0, recommended = 2;
    std::int32_t status;  ///< one of these, or another value for an open server
    std::int32_t ad_status;
    std::string text;  ///< why nobody can enter while it is closed
    std::int32_t online;
    std::int32_t max_online;  ///< 0 without a limit
    std::int32_t defaultV;    ///< 1 when the operators recommend it to whoever is new
    std::int32_t is_create;   ///< 0 when nobody is let in
    std::int64_t open_time;   ///< Unix seconds
};

/// A tab of the server list: a zone's servers, the recommended ones, or those with a role of the player.
struct ServerButtinListData : engine::Shared {
    static constexpr std::int32_t recommended = -2, mine = -1;

    ServerButtinListData(std::string name, std::int32_t zone) : name(std::move(name)), zone(zone) {}

    std::string name;
    std::int32_t zone;  ///< or one of the above
};

/// One answer of the centre server: the account, and the servers that it may enter.
class ServerListData : public engine::Shared {
public:
    using Server = std::shared_ptr<OneServerData>;
    using Servers = std::vector<Server>;

    /// Also tells ServerConfig who the player is. Throws FormatError for an answer that can't be read; what
    /// was read of it until then stays.
    void readFromJson(const engine::Json& answer);

    /// The server to offer to the player. Null if there is no server.
    Server getDefaultServer() const;
    /// By its flag; null when it isn't in the list.
    Server getServer(const std::string& flag) const;

    bool isBan = false;  ///< the account is locked
    std::vector<std::shared_ptr<ServerButtinListData>> allZoneList;
    engine::OrderedMap<std::int32_t, Servers> allServerDic;  ///< by zone
    Servers myServerList;                                    ///< those with a role of the player
    Servers recommendServerList;

    /// The server that was offered to the player or that he has chosen. It may be from an earlier list.
    static inline Server selectServerData;
    /// The `zone` of the open tab.
    static inline std::int32_t selectTitleIdx = 0;

    // Where the player went the last time, and with which account: "server_flag" and "account", or null.
    static engine::Json TryGetLastLoginInfoInPlayerPrefs();
    static void SaveLastLoginInfoToPlayerPrefs(const std::string& serverFlag, const std::string& account);
    static void DelLastLoginInfoInPlayerPrefs();
};

}  // namespace client
