#pragma once

#include "client/proto/ProtoWireType.h"

#include <bit>
#include <cstddef>
#include <cstring>
#include <string>
#include <string_view>

namespace client {

/// Copies a received text, and replaces everything in it that isn't UTF-8 by U+FFFD.
void assignAsUtf8(std::string& text, std::string_view bytes);

/// Reads the encoded body of a message. The body may be damaged or come from an attacker, so no function here
/// fails: a value that is missing at the end is read as 0 or empty, and a length that goes beyond the end is
/// shortened. The bytes must outlive the reader. Each copy of a reader has its own position.
class ProtoReaderStream {
public:
    explicit ProtoReaderStream(std::string_view bytes)
        : next(bytes.data()), end(bytes.data() + bytes.size()) {}

    std::size_t readable_bytes() const { return static_cast<std::size_t>(end - next); }

    /// Reads an integer of any type, encoded as a varint. The value of a shorter type is in the low bits.
    std::uint64_t read_uint64() {
        if (next != end && isLastVarintByte(*next)) [[likely]]
            return static_cast<std::uint64_t>(*next++);
        const Varint varint = readLongVarint(next, end);
        next = varint.end;
        return varint.value;
    }

    float read_float() { return readFixedSizeNumber<float>(); }
    double read_double() { return readFixedSizeNumber<double>(); }

    /// Reads a length, and returns that many of the following bytes without copying them.
    std::string_view read_message_byte() {
        const auto length = static_cast<std::int32_t>(read_uint64());
        return length < 1 ? std::string_view() : takeBytes(static_cast<std::size_t>(length));
    }

    /// Skips the value that follows this key. Used for fields that the message class doesn't have.
    void skip(std::uint64_t key) {
        switch (static_cast<ProtoWireType>(key & 7)) {
            case ProtoWireType::varint: read_uint64(); break;
            case ProtoWireType::fixed64: takeBytes(8); break;
            case ProtoWireType::lengthDelimited: read_message_byte(); break;
            case ProtoWireType::fixed32: takeBytes(4); break;
        }
    }

private:
    struct Varint {
        std::uint64_t value;
        const char* end;
    };

    static bool isLastVarintByte(char byte) { return static_cast<unsigned char>(byte) < 0x80; }

    // Takes and returns the position by value, so that the compiler can keep the reader in registers.
    static Varint readLongVarint(const char* next, const char* end);

    std::string_view takeBytes(std::size_t length) {
        const std::string_view takenBytes(next, length < readable_bytes() ? length : readable_bytes());
        next += takenBytes.size();
        return takenBytes;
    }

    template <class T>
    T readFixedSizeNumber() {
        static_assert(std::endian::native == std::endian::little, "decimal numbers travel little-endian");
        const std::string_view bytes = takeBytes(sizeof(T));
        T value = 0;
        if (bytes.size() == sizeof(T)) [[likely]]
            std::memcpy(&value, bytes.data(), sizeof(T));
        else
            std::memcpy(&value, bytes.data(), bytes.size());
        return value;
    }

    const char* next;
    const char* end;
};

}  // namespace client
