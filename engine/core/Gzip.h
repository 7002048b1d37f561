#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace engine {

std::string gzip(std::string_view bytes);

/// Throws FormatError if the data is incomplete or damaged, or if it would unpack to more than
/// `maxUnpackedBytes` bytes.
std::string gunzip(std::string_view packed, std::size_t maxUnpackedBytes = std::size_t{256} << 20);

/// Unpacks only the first `length` bytes of the gzip member that begins at `offset`. Throws FormatError if
/// the member has fewer.
std::string gunzipPart(std::string_view packed, std::size_t offset, std::size_t length);

}  // namespace engine
