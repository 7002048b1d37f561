#pragma once

#include "engine/core/Shared.h"

#include <string>
#include <unordered_map>

namespace client {

/// Where the files lie by which the content is kept up to date. Some are worked out once and kept. Main
/// thread only, except those that say otherwise.
class CWebUpdateDefine : public engine::Permanent {
public:
    // In the local folder. Any thread, once the first scene runs.
    static std::string localeAllFile();
    static std::string localResVersionFile();
    static std::string localAppVersionFile();
    static std::string localDllVersionFile();
    static std::string localSignedList();  ///< the publisher's list of the last update, where he signs it
    static std::string localeUnpackState();
    static std::string localAppFile();  ///< a downloaded application package

    // On the content server.
    static const std::string& serverVersionFile();
    static const std::string& serverAllFile();
    static const std::string& updateControlFile();
    static std::string serverAppFile();
    /// Other file names, from the channel settings.
    static void serverVersionFile(const std::string& fileName);
    static void serverAllFile(const std::string& fileName);
    /// After the content server has changed.
    static void ResetUrl();

    // In the package, or their unpacked copies.
    static const std::string& inlayVersionFile();
    static const std::string& inlayFileList();
    static const std::string& inlayPackFile();
    static const std::string& getInlayFontByName(const std::string& fontName);

    // Only Apple's devices ask for these.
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
