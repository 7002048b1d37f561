#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace client {

/// What the client has found out about servers, account and device during its start and the login. Other code
/// reads and writes it through ServerConfig, SDKPlatform, SDKInfo and UrlManager. Main thread only.
struct SceneData {
    /// Copies the addresses of the servers and the login key from Deployment. Called before the first scene.
    /// If the distribution channel has an SDK, this function is called again, to replace the developers'
    /// values that ServerConfig::initLocalTest() has set.
    static void init();

    static inline std::int32_t CUR_PLATFORM = 0;
    static inline std::string serverRootPath;
    static inline std::optional<std::string> _channelID;
    static inline std::string netState = "wifi";
    static inline std::string macAddress;
    static inline std::string systemVersion;
    static inline std::string phoneModel;
    static inline bool isPackageAll = false;
    static inline std::int32_t availMem = 0;
    static inline std::int32_t totalMem = 0;
    static inline std::string userID = "p03";
    static inline std::string center_server;
    static inline std::string cdn_server;
    static inline std::optional<std::string> single_server;
    static inline std::optional<std::string> single_chatServer;
    static inline std::int32_t single_port = 0;
    static inline std::int32_t single_chatPort = 0;
    static inline std::string time = "1234214";
    static inline std::string flag = "hi";
    static inline std::string ip;
    static inline std::int32_t isp = 0;
    static inline std::string sign = "test";
    static inline std::string paltform = "test";
    static inline std::string channel = "test";
    static inline std::int32_t market = 0;
    static inline std::string key;
    static inline std::string serverURL = ";";
    static inline std::string sId;
};

}  // namespace client
