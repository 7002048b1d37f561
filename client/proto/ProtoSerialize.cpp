#include "client/proto/ProtoClass.h"
#include "client/proto/ProtoWireType.h"
#include "client/proto/ProtoWriterStream.h"

#include <concepts>
#include <cstring>

namespace client {
namespace {

// The next functions write to `position`, where the buffer must have enough room, and return the position
// after the written bytes. According to client_proto_bench, they are faster than the official protobuf
// library, and simpler code would be slower.

/// Always stores four bytes, because that is fastest. Only the first `count` belong to the message, and the
/// next call overwrites the others.
inline char* putBytes(char* position, std::uint32_t bytes, int count) {
    std::memcpy(position, &bytes, sizeof(bytes));
    return position + count;
}

/// Writes up to four bytes at once, because a loop over single bytes takes twice as long.
inline char* writeVarint(char* position, std::uint64_t value) {
    const auto lowBits = static_cast<std::uint32_t>(value);
    if (value < 1 << 7) return putBytes(position, lowBits, 1);
    std::uint32_t bytes = (lowBits & 0x7F) | (lowBits << 1 & 0x7F00);
    if (value < 1 << 14) return putBytes(position, bytes | 0x80, 2);
    bytes |= lowBits << 2 & 0x7F0000;
    if (value < 1 << 21) return putBytes(position, bytes | 0x8080, 3);
    bytes |= lowBits << 3 & 0x7F000000;
    if (value < 1 << 28) return putBytes(position, bytes | 0x808080, 4);
    position = putBytes(position, bytes | 0x80808080, 4);
    for (value >>= 28; value >= 0x80; value >>= 7)
        position = putBytes(position, static_cast<std::uint32_t>(value | 0x80), 1);
    return putBytes(position, static_cast<std::uint32_t>(value), 1);
}

/// Writes the value sign-extended to 64 bits, as protobuf requires. So a negative value takes ten bytes.
inline char* writeInt32(char* position, std::int32_t value) {
    if (value >= 0) return writeVarint(position, static_cast<std::uint32_t>(value));
    const auto lowBits = static_cast<std::uint32_t>(value);
    const std::uint32_t bytes =
        (lowBits & 0x7F) | (lowBits << 1 & 0x7F00) | (lowBits << 2 & 0x7F0000) | (lowBits << 3 & 0x7F000000);
    position = putBytes(position, bytes | 0x80808080, 4);
    position = putBytes(position, lowBits >> 28 | 0xFFFFFFF0, 4);
    return putBytes(position, 0x01FF, 2);
}

inline char* writeKey(char* position, std::uint64_t fieldNumber, ProtoWireType type) {
    return writeVarint(position, fieldNumber * 8 + static_cast<std::uint64_t>(type));
}

/// This function is optimized, because most members are int32, and these mostly stand side by side.
inline char* writeInt32Members(char* position, std::uint64_t fieldNumber, const std::int32_t* value,
                               std::size_t count) {
    const std::int32_t* const end = value + count;
    if (fieldNumber + count > 16) {
        for (; value != end; ++value, ++fieldNumber)
            if (*value != 0)
                position = writeInt32(writeKey(position, fieldNumber, ProtoWireType::varint), *value);
        return position;
    }
    // The keys of these members have only one byte, so most values are stored together with their key.
    for (auto key = static_cast<std::uint32_t>(fieldNumber) * 8; value != end; ++value, key += 8) {
        const auto lowBits = static_cast<std::uint32_t>(*value);
        if (lowBits == 0) continue;
        if (lowBits < 1 << 7) {
            position = putBytes(position, key | lowBits << 8, 2);
            continue;
        }
        const std::uint32_t bytes = (lowBits & 0x7F) | (lowBits << 1 & 0x7F00) | (lowBits << 2 & 0x7F0000);
        if (lowBits < 1 << 14)
            position = putBytes(position, key | (bytes | 0x80) << 8, 3);
        else if (lowBits < 1 << 21)
            position = putBytes(position, key | (bytes | 0x8080) << 8, 4);
        else
            position = writeInt32(putBytes(position, key, 1), *value);
    }
    return position;
}

/// Encodes a message into a writer. Each function can rely on `maxNumberFieldSize` free bytes after
/// `position`, and makes sure that as many are free after the position that it returns.
class Encoder {
public:
    explicit Encoder(ProtoWriterStream& writer) : writer(writer) {}

    [[gnu::flatten]] char* writeMembers(char* position, const ProtoClass& type,
                                        const ProtoMessage& message) const {
        for (std::uint64_t fieldNumber = 1; fieldNumber <= type.m_field_size;) {
            const ProtoField& field = type.m_field_list[fieldNumber - 1];
            if (const std::uint32_t int32Count = field.consecutiveInt32Count) {
                position = writer.ensure_space(position, int32Count * ProtoWriterStream::maxNumberFieldSize);
                position = writeInt32Members(position, fieldNumber, &field.valueIn<std::int32_t>(message),
                                             int32Count);
                fieldNumber += int32Count;
            } else {
                const auto write = [&](const auto& value) {
                    return writeMember(position, fieldNumber, field, value);
                };
                position = field.visit(write, message);
                ++fieldNumber;
            }
        }
        return position;
    }

private:
    // The writeElement() functions write one element of a list, even if it is 0 or empty.
    template <std::integral T>
    char* writeElement(char* position, std::uint64_t fieldNumber, const ProtoField&, T value) const {
        position = writeVarint(writeKey(position, fieldNumber, ProtoWireType::varint),
                               static_cast<std::uint64_t>(value));
        return writer.ensure_space(position);
    }
    template <std::floating_point T>
    char* writeElement(char* position, std::uint64_t fieldNumber, const ProtoField&, T value) const {
        position =
            writeKey(position, fieldNumber, sizeof(T) == 4 ? ProtoWireType::fixed32 : ProtoWireType::fixed64);
        std::memcpy(position, &value, sizeof(T));
        return writer.ensure_space(position + sizeof(T));
    }
    char* writeElement(char* position, std::uint64_t fieldNumber, const ProtoField&,
                       const std::string& bytes) const {
        position = writeVarint(writeKey(position, fieldNumber, ProtoWireType::lengthDelimited), bytes.size());
        position = writer.ensure_space(position, bytes.size());
        std::memcpy(position, bytes.data(), bytes.size());
        return position + bytes.size();
    }
    /// Writes one or more structures of the same class, which lie one after another in memory.
    char* writeStructures(char* position, std::uint64_t fieldNumber, const ProtoClass& type,
                          const ProtoMessage* structure, std::size_t count) const {
        std::size_t lengthByteCount = 1;
        const ProtoField& firstField = *type.m_field_list;
        if (firstField.consecutiveInt32Count == type.m_field_size) {
            // These structures have only int32 members. Room for all members is reserved first, so the buffer
            // doesn't move while they are written.
            const std::int32_t* values = &firstField.valueIn<std::int32_t>(*structure);
            const std::size_t memberCount = firstField.consecutiveInt32Count;
            const std::size_t stride = type.size;
            for (; count > 0; --count) {
                position = writer.ensure_space(position, memberCount * ProtoWriterStream::maxNumberFieldSize);
                char* const contentStart =
                    writeKey(position, fieldNumber, ProtoWireType::lengthDelimited) + lengthByteCount;
                position =
                    writeLength(position, contentStart,
                                writeInt32Members(contentStart, 1, values, memberCount), lengthByteCount);
                values =
                    reinterpret_cast<const std::int32_t*>(reinterpret_cast<const char*>(values) + stride);
            }
            return position;
        }
        for (; count > 0; --count, structure = elementAt(structure, type, 1)) {
            const std::size_t startOffset = writer.offset(position);
            position = writer.ensure_space(writeKey(position, fieldNumber, ProtoWireType::lengthDelimited) +
                                           lengthByteCount);
            const std::size_t contentOffset = writer.offset(position);
            position = writeMembers(position, type, *structure);
            position = writeLength(writer.positionAt(startOffset), writer.positionAt(contentOffset), position,
                                   lengthByteCount);
        }
        return position;
    }

    /// Writes the length of an encoded structure in front of it, where `lengthByteCount` bytes are reserved.
    /// If the length takes more or fewer bytes, moves the structure and corrects `lengthByteCount` for the
    /// next structure. An empty structure is left out of the message, even if it is an element of a list.
    char* writeLength(char* keyStart, char* contentStart, char* contentEnd,
                      std::size_t& lengthByteCount) const {
        auto length = static_cast<std::size_t>(contentEnd - contentStart);
        if (length == 0) return keyStart;
        char* lengthPosition = contentStart - lengthByteCount;
        std::size_t neededByteCount = 1;
        for (std::size_t remainingLength = length; remainingLength >= 0x80; remainingLength >>= 7)
            ++neededByteCount;
        if (neededByteCount != lengthByteCount) {
            std::memmove(lengthPosition + neededByteCount, contentStart, length);
            contentEnd = lengthPosition + neededByteCount + length;
            lengthByteCount = neededByteCount;
        }
        for (; length >= 0x80; length >>= 7) *lengthPosition++ = static_cast<char>(length | 0x80);
        *lengthPosition = static_cast<char>(length);
        return writer.ensure_space(contentEnd);
    }

    // The writeMember() functions write a member of a message. Integers, texts and bytes are left out if they
    // are 0 or empty.
    template <class T>
    char* writeMember(char* position, std::uint64_t fieldNumber, const ProtoField& field,
                      const T& value) const {
        if constexpr (std::integral<T>)
            return value != 0 ? writeElement(position, fieldNumber, field, value) : position;
        else
            return writeElement(position, fieldNumber, field, value);
    }
    char* writeMember(char* position, std::uint64_t fieldNumber, const ProtoField& field,
                      const std::string& bytes) const {
        return bytes.empty() ? position : writeElement(position, fieldNumber, field, bytes);
    }
    template <class T>
    char* writeMember(char* position, std::uint64_t fieldNumber, const ProtoField& field,
                      const std::vector<T>& list) const {
        for (const T& value : list) position = writeElement(position, fieldNumber, field, value);
        return position;
    }
    char* writeMember(char* position, std::uint64_t fieldNumber, const ProtoField& field,
                      const ProtoMessage& message) const {
        return writeStructures(position, fieldNumber, *field.messageClass, &message, 1);
    }
    char* writeMember(char* position, std::uint64_t fieldNumber, const ProtoField& field,
                      const ProtoListBase& list) const {
        return list.empty()
                   ? position
                   : writeStructures(position, fieldNumber, *field.messageClass, list.data(), list.size());
    }

    ProtoWriterStream& writer;
};

}  // namespace

void ProtoMessage::Serialize(ProtoWriterStream& writer) const {
    writer.finish(Encoder(writer).writeMembers(writer.position(), getClass(), *this));
}

}  // namespace client
