#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace tools {

class SigningKey;

/// What the content server tells about a folder of files.
struct Publication {
    std::int64_t res = 1;  ///< version of the content
    std::int64_t app = 0;  ///< of the application package
    std::int64_t dll = 0;  ///< of the code patch
    /// The game doesn't start without files whose paths begin like this. It downloads the others later, in
    /// their order.
    std::vector<std::string> mandatory = {"/lua/", "/configs/"};
    /// More members of the version file, like "\"BufferSize\":4096".
    std::string settings = {};
    /// Signs the list, the code patch and the application package, where there are such.
    const SigningKey* key = nullptr;
};

// The files that the content server has beside the content, by their paths there.
inline const std::string versionFile = "/version_android.txt";
inline const std::string listFile = "/all_android.data";
inline const std::string switchFile = "/update_control.txt";

struct PublicFiles {
    std::string versions;
    std::string list;
};

/// Makes the version file and the list for what the folder holds now. Paths in the list begin in the folder,
/// like "/a/b.txt". The list leaves out "/_app/", where application packages lie, "/Tolk/" with the code
/// patch, and the bundles of desktops, "*.web", which phones don't need.
PublicFiles publish(const std::string& folder, const Publication& publication);

}  // namespace tools
