#pragma once

#include "engine/core/Error.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <vector>

namespace engine::script::pb {

/// How the value of a field is encoded. The key before each value contains this.
enum class WireType : std::uint8_t {
    varint = 0,
    fixed64 = 1,
    length = 2,
    groupStart = 3,
    groupEnd = 4,
    fixed32 = 5
};

inline std::uint64_t fieldKey(std::int32_t number, WireType wireType) {
    return static_cast<std::uint64_t>(number) << 3 | static_cast<std::uint64_t>(wireType);
}
inline WireType wireTypeOf(std::uint64_t key) {
    return static_cast<WireType>(key & 7);
}

inline std::uint64_t zigzag(std::int64_t value) {
    return static_cast<std::uint64_t>(value) << 1 ^ static_cast<std::uint64_t>(value >> 63);
}
inline std::int64_t unzigzag(std::uint64_t bits) {
    return static_cast<std::int64_t>(bits >> 1 ^ (0 - (bits & 1)));
}

/// Reads an encoded message from front to back. If it is cut off, functions with "try" in their name return
/// false, and the others throw an ArgumentError.
class Reader {
public:
    explicit Reader(std::string_view bytes) : position(bytes.data()), end(position + bytes.size()) {}

    bool isAtEnd() const { return position == end; }
    const char* currentPosition() const { return position; }
    std::string_view unreadBytes() const { return {position, static_cast<std::size_t>(end - position)}; }

    std::uint64_t readVarint() {
        std::uint64_t value = 0;
        if (!tryReadVarint(value)) throw ArgumentError("the message is cut off");
        return value;
    }
    /// Reads an integer of variable length. If it is cut off or has more than 10 bytes, returns false and
    /// reads nothing.
    bool tryReadVarint(std::uint64_t& value) {
        if (position == end || static_cast<unsigned char>(*position) > 127) return tryReadLongVarint(value);
        value = static_cast<unsigned char>(*position++);
        return true;
    }

    std::string_view readBytes(std::uint64_t size) {
        if (size > unreadBytes().size()) throw ArgumentError("the message is cut off");
        const std::string_view taken(position, static_cast<std::size_t>(size));
        position += size;
        return taken;
    }
    template <class T>
    T readFixed() {
        static_assert(std::endian::native == std::endian::little);
        T value;
        std::memcpy(&value, readBytes(sizeof(T)).data(), sizeof(T));
        return value;
    }

    /// If this key is next, skips it and returns true. Works only for keys of one byte.
    bool trySkipKey(std::uint64_t key) {
        if (key > 127 || isAtEnd() || static_cast<unsigned char>(*position) != key) return false;
        ++position;
        return true;
    }
    /// Skips the value that follows this key. If the value is damaged, returns false and skips nothing. A
    /// group without an end isn't skipped, but the result is true: the caller then reads the group's fields
    /// like those of the message.
    bool trySkipValue(std::uint64_t key);

private:
    bool tryReadLongVarint(std::uint64_t& value);
    bool trySkipNonGroupValue(WireType wireType);
    /// Returns the end of the group that begins at the current position, or null if the group has no end.
    const char* endOfGroup(std::uint64_t key);

    const char* position;
    const char* end;
    // A cache for endOfGroup(): all groups before `searchedEnd` that have no end. Without the cache, a
    // damaged message with a million such groups would be searched to its end a million times.
    std::vector<const char*> unclosedGroups;
    const char* searchedEnd = nullptr;
};

/// A growing buffer of bytes, made for many small additions.
class OutputBuffer {
public:
    std::size_t size() const { return usedSize; }
    char* at(std::size_t offset) { return storage.data() + offset; }
    std::string_view bytesFrom(std::size_t offset) const {
        return {storage.data() + offset, usedSize - offset};
    }
    void truncate(std::size_t size) { usedSize = size; }

    /// Makes room for `extraSize` bytes and returns where they begin. After writing them, pass their end to
    /// end().
    char* begin(std::size_t extraSize) {
        if (usedSize + extraSize > storage.size()) storage.resize(2 * storage.size() + extraSize);
        return at(usedSize);
    }
    void end(const char* end) { usedSize = static_cast<std::size_t>(end - storage.data()); }

    void add(std::string_view text) { end(std::copy(text.begin(), text.end(), begin(text.size()))); }
    void insert(std::size_t offset, std::string_view text) {
        begin(text.size());
        std::copy_backward(at(offset), at(usedSize), at(usedSize + text.size()));
        std::copy(text.begin(), text.end(), at(offset));
        usedSize += text.size();
    }

    /// Writes an integer of variable length at `destination`, and returns the end of the written bytes.
    static char* writeVarint(char* destination, std::uint64_t value) {
        for (; value > 127; value >>= 7) *destination++ = static_cast<char>(value | 0x80);
        *destination++ = static_cast<char>(value);
        return destination;
    }
    void addVarint(std::uint64_t value) { end(writeVarint(begin(10), value)); }
    template <class T>
    void addFixed(T value) {
        add({reinterpret_cast<const char*>(&value), sizeof(value)});
    }
    /// Writes the length of a text, and then the text.
    void addText(std::string_view value) {
        addVarint(value.size());
        add(value);
    }

    // Called before and after writing content that needs its length in front. One byte is kept free for the
    // length. If the length needs more bytes, the content is moved.
    std::size_t beginLengthPrefixedContent() {
        addVarint(0);
        return usedSize;
    }
    void endLengthPrefixedContent(std::size_t contentStart) {
        const std::size_t length = usedSize - contentStart;
        char lengthBytes[10];
        const char* const lengthEnd = writeVarint(lengthBytes, length);
        *at(contentStart - 1) = lengthBytes[0];
        if (length > 127) insert(contentStart, {lengthBytes + 1, lengthEnd});
    }

private:
    std::string storage;
    std::size_t usedSize = 0;
};

}  // namespace engine::script::pb
