#include "client/proto/ProtoClass.h"
#include "client/proto/ProtoWireType.h"
#include "client/proto/ProtoWriterStream.h"

#include <concepts>
#include <cstring>

namespace client {
namespace {

// The next functions write to `to`, where the buffer must have enough room, and return the position after the
// written bytes. According to client_proto_bench, they are faster than the official protobuf library, and
// simpler code would be slower.

/// Always stores four bytes, because that is fastest. Only the first `count` belong to the message, and the
/// next call overwrites the others.
inline char* put(char* to, std::uint32_t bytes, int count) {
    std::memcpy(to, &bytes, sizeof(bytes));
    return to + count;
}

/// Writes up to four bytes at once, because a loop over single bytes takes twice as long.
inline char* writeVarint(char* to, std::uint64_t value) {
    const auto low = static_cast<std::uint32_t>(value);
    if (value < 1 << 7) return put(to, low, 1);
    std::uint32_t bytes = (low & 0x7F) | (low << 1 & 0x7F00);
    if (value < 1 << 14) return put(to, bytes | 0x80, 2);
    bytes |= low << 2 & 0x7F0000;
    if (value < 1 << 21) return put(to, bytes | 0x8080, 3);
    bytes |= low << 3 & 0x7F000000;
    if (value < 1 << 28) return put(to, bytes | 0x808080, 4);
    to = put(to, bytes | 0x80808080, 4);
    for (value >>= 28; value >= 0x80; value >>= 7) to = put(to, static_cast<std::uint32_t>(value | 0x80), 1);
    return put(to, static_cast<std::uint32_t>(value), 1);
}

/// Writes the value sign-extended to 64 bits, as protobuf requires. So a negative value takes ten bytes.
inline char* writeInt32(char* to, std::int32_t value) {
    if (value >= 0) return writeVarint(to, static_cast<std::uint32_t>(value));
    const auto low = static_cast<std::uint32_t>(value);
    const std::uint32_t bytes =
        (low & 0x7F) | (low << 1 & 0x7F00) | (low << 2 & 0x7F0000) | (low << 3 & 0x7F000000);
    to = put(to, bytes | 0x80808080, 4);
    to = put(to, low >> 28 | 0xFFFFFFF0, 4);
    return put(to, 0x01FF, 2);
}

inline char* writeKey(char* to, std::uint64_t number, ProtoWireType type) {
    return writeVarint(to, number * 8 + static_cast<std::uint64_t>(type));
}

/// This function is optimized, because two thirds of all members are int32 and mostly stand side by side.
inline char* writeInt32Members(char* to, std::uint64_t number, const std::int32_t* value, std::size_t count) {
    const std::int32_t* const end = value + count;
    if (number + count > 16) {
        for (; value != end; ++value, ++number)
            if (*value != 0) to = writeInt32(writeKey(to, number, ProtoWireType::varint), *value);
        return to;
    }
    // The keys of these members have only one byte, so most values are stored together with their key.
    for (auto key = static_cast<std::uint32_t>(number) * 8; value != end; ++value, key += 8) {
        const auto low = static_cast<std::uint32_t>(*value);
        if (low == 0) continue;
        if (low < 1 << 7) {
            to = put(to, key | low << 8, 2);
            continue;
        }
        const std::uint32_t bytes = (low & 0x7F) | (low << 1 & 0x7F00) | (low << 2 & 0x7F0000);
        if (low < 1 << 14)
            to = put(to, key | (bytes | 0x80) << 8, 3);
        else if (low < 1 << 21)
            to = put(to, key | (bytes | 0x8080) << 8, 4);
        else
            to = writeInt32(put(to, key, 1), *value);
    }
    return to;
}

/// Encodes a message into a writer. Each function can rely on `spare` free bytes after the position `to`, and
/// makes sure that as many are free after the position that it returns.
class Encoder {
public:
    explicit Encoder(ProtoWriterStream& writer) : writer(writer) {}

    [[gnu::flatten]] char* members(char* to, const ProtoClass& type, const ProtoMessage& message) const {
        for (std::uint64_t number = 1; number <= type.m_field_size;) {
            const ProtoField& field = type.m_field_list[number - 1];
            if (const std::uint32_t run = field.consecutiveInt32Count) {
                to = writer.ensure_space(to, run * ProtoWriterStream::spare);
                to = writeInt32Members(to, number, &field.in<std::int32_t>(message), run);
                number += run;
            } else {
                const auto write = [&](const auto& value) { return member(to, number, field, value); };
                to = field.visit(write, message);
                ++number;
            }
        }
        return to;
    }

private:
    // The element() functions write one element of a list, even if it is 0 or empty.
    template <std::integral T>
    char* element(char* to, std::uint64_t number, const ProtoField&, T value) const {
        to = writeVarint(writeKey(to, number, ProtoWireType::varint), static_cast<std::uint64_t>(value));
        return writer.ensure_space(to);
    }
    template <std::floating_point T>
    char* element(char* to, std::uint64_t number, const ProtoField&, T value) const {
        to = writeKey(to, number, sizeof(T) == 4 ? ProtoWireType::fixed32 : ProtoWireType::fixed64);
        std::memcpy(to, &value, sizeof(T));
        return writer.ensure_space(to + sizeof(T));
    }
    char* element(char* to, std::uint64_t number, const ProtoField&, const std::string& bytes) const {
        to = writeVarint(writeKey(to, number, ProtoWireType::counted), bytes.size());
        to = writer.ensure_space(to, bytes.size());
        std::memcpy(to, bytes.data(), bytes.size());
        return to + bytes.size();
    }
    /// Writes one or more structures of the same class, which lie one after another in memory.
    char* structures(char* to, std::uint64_t number, const ProtoClass& type, const ProtoMessage* next,
                     std::size_t count) const {
        std::size_t lengthByteCount = 1;
        const ProtoField& first = *type.m_field_list;
        if (first.consecutiveInt32Count == type.m_field_size) {
            // These structures have only int32 members. Room for all members is reserved first, so the buffer
            // doesn't move while they are written.
            const std::int32_t* values = &first.in<std::int32_t>(*next);
            const std::size_t size = first.consecutiveInt32Count;
            const std::size_t stride = type.size;
            for (; count > 0; --count) {
                to = writer.ensure_space(to, size * ProtoWriterStream::spare);
                char* const content = writeKey(to, number, ProtoWireType::counted) + lengthByteCount;
                to = close(to, content, writeInt32Members(content, 1, values, size), lengthByteCount);
                values =
                    reinterpret_cast<const std::int32_t*>(reinterpret_cast<const char*>(values) + stride);
            }
            return to;
        }
        for (; count > 0; --count, next = elementAt(next, type, 1)) {
            const std::size_t start = writer.offset(to);
            to = writer.ensure_space(writeKey(to, number, ProtoWireType::counted) + lengthByteCount);
            const std::size_t content = writer.offset(to);
            to = members(to, type, *next);
            to = close(writer.at(start), writer.at(content), to, lengthByteCount);
        }
        return to;
    }

    /// Writes the length of an encoded structure in front of it, where `lengthByteCount` bytes are reserved.
    /// If the length takes more or fewer bytes, moves the structure and corrects `lengthByteCount` for the
    /// next structure. An empty structure is left out of the message, even if it is an element of a list.
    char* close(char* start, char* content, char* end, std::size_t& lengthByteCount) const {
        auto length = static_cast<std::size_t>(end - content);
        if (length == 0) return start;
        char* front = content - lengthByteCount;
        std::size_t needed = 1;
        for (std::size_t rest = length; rest >= 0x80; rest >>= 7) ++needed;
        if (needed != lengthByteCount) {
            std::memmove(front + needed, content, length);
            end = front + needed + length;
            lengthByteCount = needed;
        }
        for (; length >= 0x80; length >>= 7) *front++ = static_cast<char>(length | 0x80);
        *front = static_cast<char>(length);
        return writer.ensure_space(end);
    }

    // The member() functions write a member of a message. Integers, texts and bytes are left out if they are
    // 0 or empty.
    template <class T>
    char* member(char* to, std::uint64_t number, const ProtoField& field, const T& value) const {
        if constexpr (std::integral<T>)
            return value != 0 ? element(to, number, field, value) : to;
        else
            return element(to, number, field, value);
    }
    char* member(char* to, std::uint64_t number, const ProtoField& field, const std::string& bytes) const {
        return bytes.empty() ? to : element(to, number, field, bytes);
    }
    template <class T>
    char* member(char* to, std::uint64_t number, const ProtoField& field, const std::vector<T>& list) const {
        for (const T& value : list) to = element(to, number, field, value);
        return to;
    }
    char* member(char* to, std::uint64_t number, const ProtoField& field, const ProtoMessage& message) const {
        return structures(to, number, *field.message, &message, 1);
    }
    char* member(char* to, std::uint64_t number, const ProtoField& field, const ProtoListBase& list) const {
        return list.empty() ? to : structures(to, number, *field.message, list.data(), list.size());
    }

    ProtoWriterStream& writer;
};

}  // namespace

void ProtoMessage::Serialize(ProtoWriterStream& writer) const {
    writer.finish(Encoder(writer).members(writer.position(), getClass(), *this));
}

}  // namespace client
