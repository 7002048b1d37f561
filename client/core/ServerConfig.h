#pragma once

#include "client/core/SceneData.h"
#include "engine/core/Shared.h"

namespace client {

/// The player's account, the game server for the login, and the hosts of the other servers. Login screens,
/// SDK bridge, SDKPlatform and server list set these values.
class ServerConfig : public engine::Permanent {
public:
    /// Sets the values that every run starts with. Called before SDKPlatform::Init(), which may replace them.
    static void initLocalTest();
    /// Replaces "{1}" in cdn_server and center_server with SDKPlatform::ChannelID.
    static void resetServer();

    static inline std::string& userID = SceneData::userID;    ///< the account
    static inline std::string& sId = SceneData::sId;          ///< the user's id at the SDK
    static inline std::int32_t& market = SceneData::market;   ///< id of the application package
    static inline std::string& channel = SceneData::channel;  ///< name of the distribution channel
    static inline std::string& sign = SceneData::sign;        ///< identifies the chosen game server
    static inline std::string& flag = SceneData::flag;        ///< signature that proves the login
    static inline std::string& time = SceneData::time;        ///< login time, which the signature includes

    /// The server to connect to: first the gateway, and once that has answered, the game server.
    static inline std::optional<std::string>& single_server = SceneData::single_server;
    static inline std::int32_t& single_port = SceneData::single_port;
    static inline std::optional<std::string>& single_chatServer = SceneData::single_chatServer;
    static inline std::int32_t& single_chatPort = SceneData::single_chatPort;

    // Host names of servers, with a port if it isn't the default one.
    static inline std::string& cdn_server = SceneData::cdn_server;  ///< content server
    static inline std::string& center_server = SceneData::center_server;

    // Only scripts read these.
    static inline std::string& ip = SceneData::ip;  ///< the developers' game server, "host:port"
    static inline std::int32_t& isp = SceneData::isp;
    static inline std::string& paltform = SceneData::paltform;
    static inline std::string& key = SceneData::key;
    static inline std::string& serverURL = SceneData::serverURL;
    static inline std::string _neiwang_cdn;  ///< content server of in-house builds

    // The folders with the scripts and tables of a developer, which aren't packed: "../lua" and "../config".
    static std::string luaPath;
    static std::string configPath;
    static inline bool isLuaPack = false;

    static inline std::int32_t serverId = 1;
    static inline std::string serverName = "1区";
    static inline std::optional<std::string> IMEI;
    static inline std::optional<std::string> IMSI;
    static inline std::optional<std::string> IDFA;
    static inline std::optional<std::string> IDFV;
    /// A login at the SDK that the start window still has to handle: "2;" and the SDK's message.
    static inline std::optional<std::string> switchingUserInfo;
    static inline std::int32_t agentCode = 0;
    static inline std::string sdkUserId;
};

}  // namespace client
