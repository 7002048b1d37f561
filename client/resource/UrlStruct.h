#pragma once

#include <cstdint>
#include <string>

namespace client {

/// Where a resource is to be read.
struct UrlStruct {
    std::int32_t type = 0;  ///< 0 in the package, 1 in the local folder, 2 on the content server
    std::string rsUrl;      ///< the full address
    std::string basePath;   ///< the path that was asked for
};

}  // namespace client
