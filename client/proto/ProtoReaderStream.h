#pragma once

#include "client/proto/ProtoWireType.h"

#include <bit>
#include <cstddef>
#include <cstring>
#include <string>
#include <string_view>

namespace client {

/// Keeps text from outside, with U+FFFD in place of what isn't UTF-8.
void assignText(std::string& text, std::string_view bytes);

/// Reads a message body, which may be anything that a server or an attacker sends. So nothing here fails:
/// what is missing at the end reads as 0 or empty, and a length that reaches beyond the end is cut. The bytes
/// must outlive the reader. A copy of the reader has a position of its own.
class ProtoReaderStream {
public:
    explicit ProtoReaderStream(std::string_view bytes)
        : next(bytes.data()), end(bytes.data() + bytes.size()) {}

    std::size_t readable_bytes() const { return static_cast<std::size_t>(end - next); }

    /// A varint. The shorter integers are its low bits.
    std::uint64_t read_uint64() {
        if (next != end && isLast(*next)) [[likely]]
            return static_cast<std::uint64_t>(*next++);
        const Varint varint = readLong(next, end);
        next = varint.end;
        return varint.value;
    }

    float read_float() { return readFixed<float>(); }
    double read_double() { return readFixed<double>(); }

    /// A length and that many bytes, which aren't copied.
    std::string_view read_message_byte() {
        const auto length = static_cast<std::int32_t>(read_uint64());
        return length < 1 ? std::string_view() : take(static_cast<std::size_t>(length));
    }

    /// Skips the value behind a key for which the message has no member.
    void skip(std::uint64_t key) {
        switch (static_cast<ProtoWireType>(key & 7)) {
            case ProtoWireType::varint: read_uint64(); break;
            case ProtoWireType::eightBytes: take(8); break;
            case ProtoWireType::counted: read_message_byte(); break;
            case ProtoWireType::fourBytes: take(4); break;
        }
    }

private:
    struct Varint {
        std::uint64_t value;
        const char* end;
    };

    static bool isLast(char byte) { return static_cast<unsigned char>(byte) < 0x80; }

    // By value, so that the reader itself can stay in registers.
    static Varint readLong(const char* next, const char* end);

    std::string_view take(std::size_t length) {
        const std::string_view taken(next, length < readable_bytes() ? length : readable_bytes());
        next += taken.size();
        return taken;
    }

    template <class T>
    T readFixed() {
        static_assert(std::endian::native == std::endian::little, "decimal numbers travel little-endian");
        const std::string_view bytes = take(sizeof(T));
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
