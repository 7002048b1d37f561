#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace engine {

std::string gzip(std::string_view bytes);

/// What is cut or damaged, or would unpack to more than `limit` bytes, throws FormatError.
std::string gunzip(std::string_view packed, std::size_t limit = std::size_t{256} << 20);

/// The first `length` unpacked bytes of the gzip member that begins at `offset`; the rest isn't touched.
/// Throws FormatError when there are fewer.
std::string gunzipPart(std::string_view packed, std::size_t offset, std::size_t length);

}  // namespace engine
