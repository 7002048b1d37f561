#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace client {

/// Unpacks what comes packed.
class ZipManager {
public:
    /// The list of some thousand game servers has one megabyte.
    static constexpr std::int32_t mostBytes = 4 << 20;
    /// A gzip text, as UTF-8. Throws engine::FormatError when it is none, or longer than that.
    static std::string unGZipString(std::string_view info);
};

}  // namespace client
