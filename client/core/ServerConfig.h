#pragma once

#include "client/core/SceneData.h"
#include "engine/core/Shared.h"

namespace client {

/// Who the player is, which game server the login goes to, and where the content and centre servers are.
/// Login screens, SDK bridge, channel settings and server list write it; nearly everybody reads it.
class ServerConfig : public engine::Permanent {
public:
    /// Sets the values that every run starts with. Called before the channel settings are applied.
    static void initLocalTest();
    /// Puts the channel id in place of the "{1}" in the hosts. Doing it again changes nothing.
    static void resetServer();

    static inline std::string& userID = SceneData::userID;    ///< the account
    static inline std::string& sId = SceneData::sId;          ///< the user's id at the SDK
    static inline std::int32_t& market = SceneData::market;   ///< number of the package
    static inline std::string& channel = SceneData::channel;  ///< name of the distribution channel
    static inline std::string& sign = SceneData::sign;        ///< flag of the chosen server
    static inline std::string& flag = SceneData::flag;        ///< signature of the login
    static inline std::string& time = SceneData::time;        ///< time of the login, as signed

    /// The server to connect to: first the gateway, and once that has answered, the game server.
    static inline std::optional<std::string>& single_server = SceneData::single_server;
    static inline std::int32_t& single_port = SceneData::single_port;
    static inline std::optional<std::string>& single_chatServer = SceneData::single_chatServer;
    static inline std::int32_t& single_chatPort = SceneData::single_chatPort;

    // Hosts, with a port where it isn't the usual one.
    static inline std::string& cdn_server = SceneData::cdn_server;  ///< content server
    static inline std::string& center_server = SceneData::center_server;

    // Only scripts read these.
    static inline std::string& ip = SceneData::ip;  ///< the developers' game server, "host:port"
    static inline std::int32_t& isp = SceneData::isp;
    static inline std::string& paltform = SceneData::paltform;
    static inline std::string& key = SceneData::key;
    static inline std::string& serverURL = SceneData::serverURL;
    static inline std::string _neiwang_cdn;  ///< content server of in-house builds

    // Where a developer's client finds the scripts and tables that are in no pack: "../lua" and "../config".
    static std::string luaPath;
    static std::string configPath;
    static inline bool isLuaPack = false;

    static inline std::int32_t serverId = 1;
    static inline std::string serverName = "1区";
    static inline std::optional<std::string> IMEI;
    static inline std::optional<std::string> IMSI;
    static inline std::optional<std::string> IDFA;
    static inline std::optional<std::string> IDFV;
    /// A login that the start window has yet to carry out: "2;" and the SDK's message.
    static inline std::optional<std::string> switchingUserInfo;
    static inline std::int32_t agentCode = 0;
    static inline std::string sdkUserId;
};

}  // namespace client
