#pragma once

#include <string>
#include <string_view>

namespace client {

/// Unpacks what comes packed.
class ZipManager {
public:
    /// A gzip text, as UTF-8. Throws engine::FormatError when it is none.
    static std::string unGZipString(std::string_view info);
};

}  // namespace client
