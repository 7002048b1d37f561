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

/// Gives the addresses of resources in the three places that can have them: the application package, the
/// local folder and the content server. A resource is named by its path below the resource root, like
/// "/configs/item.byte". Main thread only, except functions that say otherwise.
class UrlManager : public engine::Permanent {
public:
    /// The address of the newest copy of a resource. If `fileName` is empty, the address of the folder with
    /// all resources: in the package if `isInlayPath` is true, otherwise the local folder.
    static UrlStruct GetRealResourcesRootPath(const std::string& fileName, bool isInlayPath = false);
    /// Where the newest copy of a resource is, according to the file lists and versions: 0 package, 1 local
    /// folder, 2 content server.
    static std::int32_t isNewestFileInInlay(const std::string& url);
    /// Whether the resource is shown before the file lists are loaded. Until then, any copy in the local
    /// folder is used.
    static bool isStartupResource(const std::string& url);
    static UrlStruct getResByType(const std::string& fileName, std::int32_t loadType);
    /// The place of a resource, see UrlStruct: 1 if the local folder has the file, otherwise `defaultType`.
    static std::int32_t checkLoadType(const std::string& url, std::int32_t defaultType);
    /// Whether a path has the segment "..", so that its file could be outside the resource folder. Any thread
    /// may call this.
    static bool isPathTraversal(std::string_view path);
    /// The address of a packaged file, by its path inside the packaged assets: "sdkConfig.txt".
    static std::string GetInlayFilePath(const std::string& path);

    /// The local folder; empty on the platforms `macosPlayer` and `other`. Any thread may call this.
    static std::string ResourcesRootPath();

    /// The address of the resource folder on the content server.
    static std::string getUrl();
    /// The address of a file on the content server. Its path may have any characters: "/maps/50% off?.ab".
    /// Download threads may call this, once getUrl() was called.
    static std::string GetServerFilePath(const std::string& path);
    static void getHTTPUrl();

    /// Whether all resources are read from the content server and none are stored. True on all platforms
    /// except `android`, `iphone` and `macosEditor`.
    static bool serverRes();

    /// Appends this platform's file extension to the path of a bundle.
    static std::string fixFileSuffix(const std::string& path);
    static std::string GetConfigPath(const std::string& name) { return FIX_CONFIGS + "/" + name + ".byte"; }
    static std::string GetAudioPath(const std::string& id) { return FIX_AUDIO + "/" + fixFileSuffix(id); }
    static std::string GetImagesPath(const std::string& path) { return FIX_IMAGES + "/" + path; }
    static std::string ModelPath(const std::string& path, const std::string& folder) {
        return folder + "/" + fixFileSuffix(path);
    }

    static std::string FIX_HTTP() { return bUseHTTPS ? "https://" : "http://"; }

    // Addresses on the centre server. Each address is built at its first use and then stays the same, even if
    // the settings name another host later.
    static const std::string& prefixRequestStr();             ///< payment orders
    static const std::string& prefixRequestLoginStr();        ///< login and recommended server
    static const std::string& prefixRequestServerListStr();   ///< all servers
    static const std::string& prefixRequestServerStateStr();  ///< the state of one server
    static const std::string& prefixRequestRecomStr();        ///< another server when one is full
    static const std::string& prefixRequestReportUrl();       ///< configuration, notices, reports

    /// A query with the current time in ticks. With it, no cache can answer in place of the server.
    static std::string getNewTime();
    /// The query to append to an address: for 1 the current time, for 2 the content version, for other values
    /// nothing. Download threads may call this function with 2, once versionTimestamp is set.
    static std::string getVersionTimestamp(std::int32_t timestampType);
    static inline std::string versionTimestamp;
    /// A query that asks the content server for the files of this version.
    static std::string versionQuery(std::int64_t version) { return "?a=" + std::to_string(version); }

    static const std::string& serverRootPath() { return SceneData::serverRootPath; }
    static void serverRootPath(const std::string& path);

    // For developers, who can load resources from their own disk and not from the content server.
    // initLocalResPath() only has an effect on the platform `windowsEditor`.
    static void initLocalResPath();
    static void readLoacalQzResourcesPath();
    static inline std::string localQzResPath;

    // Packaged files may be encrypted and renamed. The game reads the key and the names from the package when
    // it starts. After that, any thread may call isEncryptUrl() and ResDecryptEx(). These functions are
    // implemented in UrlCiphers.cpp.
    static void ReadResKey();
    static void ReadPandoraBox();
    static void ReadEpimetheus();
    static bool isEncryptUrl(const std::string& url);
    /// Decrypts a packaged file. Throws if that fails.
    static std::string ResDecryptEx(std::string data, const std::string& filePath);
    static std::string ResEncrypt(const std::string& content);
    static std::string ResDecrypt(const std::string& content);
    static std::string ResEncryptEx(std::string data);

    /// Deletes everything in a folder. With `rebootGameTips`, then asks the player to restart the game.
    /// Refuses the empty path and the root of the disk.
    static void CleanGameCache(const std::string& srcPath, bool rebootGameTips);
    static void reboot();

    static inline const std::string resName = "qzResources";
    static inline const std::string PACK_FILE_NAME = "gameInfo.os";

    static inline std::string CDNResPath;           ///< the resource folder on the content server
    static inline std::string serverResourcesPath;  ///< cached result of getUrl(); clear it to rebuild it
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
