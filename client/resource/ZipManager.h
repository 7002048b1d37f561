#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace client {

/// Decompresses answers of the centre server.
class ZipManager {
public:
    /// Maximum size of a decompressed text. The list of several thousand game servers has about one megabyte.
    static constexpr std::int32_t maxBytes = 4 << 20;
    /// Throws engine::FormatError if `compressedText` isn't gzip or the text is longer than maxBytes.
    static std::string unGZipString(std::string_view compressedText);
};

}  // namespace client
