#pragma once

#include "client/core/SceneData.h"
#include "client/resource/UrlStruct.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace client {

/// Gives the addresses of resources in the three places that can hold them: the package, the local folder and
/// the content server. A resource is named by its path below the resource root, "/configs/item.byte", the
/// same in all three. Main thread only, except ResourcesRootPath() and GetServerFilePath().
class UrlManager : public engine::Permanent {
public:
    /// Where the newest copy lies. Without a path it is the root, of the package or of the local folder.
    static UrlStruct GetRealResourcesRootPath(const std::string& fileName, bool isInlayPath = false);
    /// Where the newest copy lies, by file lists and versions: 0 package, 1 local folder, 2 content server.
    static std::int32_t isNewestFileInInlay(const std::string& url);
    /// Whether the resource is shown before the lists are loaded. Until then any local copy of it is read.
    static bool isStartupResource(const std::string& url);
    static UrlStruct getResByType(const std::string& fileName, std::int32_t loadType);
    /// 1 when the local folder has the file, else `defaultType`.
    static std::int32_t checkLoadType(const std::string& url, std::int32_t defaultType);
    /// Whether a path has a ".." in it: what is stored under it could lie anywhere. Any thread.
    static bool isPathTraversal(std::string_view path);
    /// The address of a packaged file, by its path inside the packaged assets: "sdkConfig.txt".
    static std::string GetInlayFilePath(const std::string& path);

    /// The folder of downloaded resources; empty on a platform that keeps none. Any thread.
    static std::string ResourcesRootPath();

    /// The content server's address with the resource folder.
    static std::string getUrl();
    /// The address of a file on the content server. Its path may have any characters: "/maps/50% off?.ab".
    static std::string GetServerFilePath(const std::string& path);
    static void getHTTPUrl();

    /// Whether all resources are read from the content server and none is stored: everywhere but on phones
    /// and in the macOS editor.
    static bool serverRes();

    /// The path of a bundle with the ending of this platform.
    static std::string fixFileSuffix(const std::string& path);
    static std::string GetConfigPath(const std::string& name) { return FIX_CONFIGS + "/" + name + ".byte"; }
    static std::string GetAudioPath(const std::string& id) { return FIX_AUDIO + "/" + fixFileSuffix(id); }
    static std::string GetImagesPath(const std::string& path) { return FIX_IMAGES + "/" + path; }
    static std::string ModelPath(const std::string& path, const std::string& floder) {
        return floder + "/" + fixFileSuffix(path);
    }

    static std::string FIX_HTTP() { return bUseHTTPS ? "https://" : "http://"; }

    // Addresses on the centre server. Each keeps the host that it had at its first use.
    static const std::string& prefixRequestStr();             ///< payment orders
    static const std::string& prefixRequestLoginStr();        ///< login and recommended server
    static const std::string& prefixRequestServerListStr();   ///< all servers
    static const std::string& prefixRequestServerStateStr();  ///< the state of one server
    static const std::string& prefixRequestRecomStr();        ///< another recommended server
    static const std::string& prefixRequestReportUrl();       ///< configuration, notices, reports

    /// A query that no cache has stored: the time in ticks.
    static std::string getNewTime();
    /// The query for an address: 1 gives the current time, 2 the content version, anything else none.
    /// Download threads ask for 2, which is set before they start.
    static std::string getVersionTimestamp(std::int32_t timestamp);
    static inline std::string versionTimestamp;
    /// With this query the content server can give out the files of that version.
    static std::string versionQuery(std::int64_t version) { return "?a=" + std::to_string(version); }

    static const std::string& serverRootPath() { return SceneData::serverRootPath; }
    static void serverRootPath(const std::string& path);

    // Developers can map resources to files of their own, in the Windows editor.
    static void initLocalResPath();
    static void readLoacalQzResourcesPath();
    static inline std::string localQzResPath;

    // Packaged files may be enciphered and have other names. The start reads the key and the names from the
    // package. UrlCiphers.cpp has these functions.
    static void ReadResKey();
    static void ReadPandoraBox();
    static void ReadEpimetheus();
    static bool isEncryptUrl(const std::string& url);
    /// Deciphers a packaged file. Throws when that can't be done with the key.
    static std::string ResDecryptEx(std::string data, const std::string& filePath);
    static std::string ResEncrypt(const std::string& content);
    static std::string ResDecrypt(const std::string& content);
    static std::string ResEncryptEx(std::string data);

    /// Deletes everything in a folder, then may ask the player to restart. Refuses the empty path and the
    /// root of the disk.
    static void CleanGameCache(const std::string& srcPath, bool rebootGameTips);
    static void reboot();

    static inline const std::string resName = "qzResources";
    static inline const std::string PACK_FILE_NAME = "gameInfo.os";

    static inline std::string CDNResPath;           ///< the resource folder on the content server
    static inline std::string serverResourcesPath;  ///< result of getUrl(); clear it to have it built anew
    static inline bool bUseHTTPS = false;
    static inline std::string FIX_RESOURCE = "/qzResources";
    static inline std::string FIX_IPHONE = "/Raw/qzResources";
    static inline std::string FIX_RESNAME = "qzResources";
    static inline const std::string FIX_CONFIGS = "/configs";
    static inline const std::string FIX_AUDIO = "/audio";
    static inline const std::string FIX_IMAGES = "/images";

private:
    static void resKey(const std::string& text);

    static inline std::optional<std::unordered_map<std::string, std::string>> loacalResPaths;
    static inline std::unordered_map<std::string, std::string> inlayResPathRefDic;
    static inline bool isEncrypt = false;
    static inline std::int32_t _encryptType = -1;
    static inline std::string _resKey;
    static inline std::string pandoraBox;
};

}  // namespace client
