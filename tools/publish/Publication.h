#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace tools {

class SigningKey;

/// How the files of a folder are published on the content server.
struct Publication {
    std::int64_t res = 1;  ///< version of the content
    std::int64_t app = 0;  ///< version of the application package
    std::int64_t dll = 0;  ///< version of the code patch
    /// The game doesn't start without the files whose paths begin like this. It downloads the other files
    /// later, in the order of the list.
    std::vector<std::string> mandatoryPrefixes = {"/lua/", "/configs/"};
    /// More members of the version file, like "\"BufferSize\":4096".
    std::string extraVersionMembers = {};
    /// If set, the list of the files, the code patch and the application packages are signed with this key.
    const SigningKey* signingKey = nullptr;
};

// The paths of files that the content server has besides the content.
inline const std::string versionFile = "/version_android.txt";
inline const std::string contentListFile = "/all_android.data";
inline const std::string updateControlFile = "/update_control.txt";

struct GeneratedFiles {
    std::string versionJson;
    std::string contentList;
};

/// Makes the version file and the list of the files that the folder has now. Paths in the list are relative
/// to the folder, like "/a/b.txt". The list leaves out "/_app/" with the application packages, "/Tolk/" with
/// the code patch, and bundles for desktops, "*.web", which phones don't need.
GeneratedFiles publish(const std::string& folder, const Publication& publication);

}  // namespace tools
