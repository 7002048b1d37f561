#pragma once

#include "engine/core/Shared.h"

#include <string>
#include <unordered_map>

namespace client {

/// Paths and addresses of the files that are needed to start the game and to update its content: versions,
/// lists of files, fonts and the application package. Main thread only, except functions that say otherwise.
class CWebUpdateDefine : public engine::Permanent {
public:
    // Files in the local folder. Once the first scene runs, any thread may call these functions.
    static std::string localeAllFile();
    static std::string localResVersionFile();
    static std::string localAppVersionFile();
    static std::string localDllVersionFile();
    static std::string localSignedListFile();  ///< the signed list of files of the last update, see FileLists
    static std::string localeUnpackState();
    static std::string localAppFile();  ///< a downloaded application package

    // Files on the content server.
    static const std::string& serverVersionFile();
    static const std::string& serverAllFile();
    static const std::string& updateControlFile();
    static std::string serverAppFile();
    /// The settings of the distribution channel can give these two files other names, see SDKPlatform.
    static void serverVersionFile(const std::string& fileName);
    static void serverAllFile(const std::string& fileName);
    /// Clears the cached addresses. Must be called when the address of the content server has changed.
    static void ResetUrl();

    // Files in the application package, where they may have other names, see UnpackFileManager.
    static const std::string& inlayVersionFile();
    static const std::string& inlayFileList();
    static const std::string& inlayPackFile();
    static const std::string& getInlayFontByName(const std::string& fontName);

    // Apple's devices install a newer application from serverIosAppUrl. The other two have no effect.
    static inline std::string serverIosAppUrl;
    static inline std::string serverIosAppSuffix;
    static inline bool serverIosAppSuffixTicks = true;

    static constexpr int INLAY_RES = 2;
    static constexpr int FEN_BAO_RES = 3;

private:
    static inline std::string _serverVersionFileName = "version_android.txt";
    static inline std::string _serverAllFileName = "all_android.data";
    static inline std::string _serverVersionFile;
    static inline std::string _serverAllFile;
    static inline std::string _updateControlFile;
    static inline std::unordered_map<std::string, std::string> _inlayFontDic;
};

}  // namespace client
