#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace client {

/// Unpacks compressed answers of the centre server.
class ZipManager {
public:
    /// Limit of an unpacked text. The list of some thousand game servers has one megabyte.
    static constexpr std::int32_t mostBytes = 4 << 20;
    /// Unpacks a gzip text, as UTF-8. Throws engine::FormatError when it is none, or longer than mostBytes.
    static std::string unGZipString(std::string_view info);
};

}  // namespace client
