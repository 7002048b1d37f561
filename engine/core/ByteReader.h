#pragma once

#include "engine/core/Error.h"

#include <bit>
#include <concepts>
#include <cstddef>
#include <cstring>
#include <string>
#include <string_view>
#include <type_traits>

namespace engine {

template <class T>
concept IntegerOrFloat = (std::integral<T> && !std::same_as<T, bool>) || std::floating_point<T>;

static_assert(std::endian::native == std::endian::little, "Numbers are copied as they lie in memory");

/// Reads little-endian values one after another. The bytes aren't copied, so they must outlive the reader. A
/// read past the end throws FormatError and leaves the position where it was.
class ByteReader {
public:
    explicit ByteReader(std::string_view bytes) : bytes(bytes) {}

    template <IntegerOrFloat T>
    T read() {
        T value;
        std::memcpy(&value, readBytes(sizeof(T)).data(), sizeof(T));
        return value;
    }

    /// The result points into the bytes that are being read.
    std::string_view readBytes(std::size_t count) {
        if (count > remaining())
            throw FormatError("{} bytes wanted at {}, only {} left", count, offset, remaining());
        const std::string_view part = bytes.substr(offset, count);
        offset += count;
        return part;
    }

    std::size_t position() const { return offset; }
    std::size_t remaining() const { return bytes.size() - offset; }

private:
    std::string_view bytes;
    std::size_t offset = 0;
};

/// Appends the little-endian bytes of a number, which ByteReader can read.
template <IntegerOrFloat T>
void appendNumber(std::string& bytes, T value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof(T));
}

}  // namespace engine
