#pragma once

#include <cstdint>
#include <string>

namespace client {

/// The place from which a resource is loaded.
struct UrlStruct {
    std::int32_t type = 0;  ///< 0 in the package, 1 in the local folder, 2 on the content server
    std::string rsUrl;      ///< the full address
    std::string basePath;   ///< the requested path
};

}  // namespace client
