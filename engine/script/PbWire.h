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
enum class Wire : std::uint8_t {
    varint = 0,
    fixed64 = 1,
    length = 2,
    groupStart = 3,
    groupEnd = 4,
    fixed32 = 5
};

inline std::uint64_t fieldKey(std::int32_t number, Wire wire) {
    return static_cast<std::uint64_t>(number) << 3 | static_cast<std::uint64_t>(wire);
}
inline Wire wireTypeOf(std::uint64_t key) {
    return static_cast<Wire>(key & 7);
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
    const char* place() const { return position; }
    std::string_view rest() const { return {position, static_cast<std::size_t>(end - position)}; }

    std::uint64_t varint() {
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

    std::string_view take(std::uint64_t size) {
        if (size > rest().size()) throw ArgumentError("the message is cut off");
        const std::string_view taken(position, static_cast<std::size_t>(size));
        position += size;
        return taken;
    }
    template <class T>
    T fixed() {
        static_assert(std::endian::native == std::endian::little);
        T value;
        std::memcpy(&value, take(sizeof(T)).data(), sizeof(T));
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
    bool trySkipNonGroupValue(Wire wire);
    /// Returns the end of the group that begins at the current position, or null if the group has no end.
    const char* endOfGroup(std::uint64_t key);

    const char* position;
    const char* end;
    // A cache for endOfGroup(): all groups before `searched` that have no end. Without the cache, a damaged
    // message with a million such groups would be searched to its end a million times.
    std::vector<const char*> endless;
    const char* searched = nullptr;
};

/// A growing buffer of bytes, made for many small additions.
class Output {
public:
    std::size_t size() const { return used; }
    char* at(std::size_t place) { return room.data() + place; }
    std::string_view from(std::size_t place) const { return {room.data() + place, used - place}; }
    void cut(std::size_t size) { used = size; }

    /// Makes room for `more` bytes and returns where they begin. After writing them, pass their end to end().
    char* begin(std::size_t more) {
        if (used + more > room.size()) room.resize(2 * room.size() + more);
        return at(used);
    }
    void end(const char* end) { used = static_cast<std::size_t>(end - room.data()); }

    void add(std::string_view text) { end(std::copy(text.begin(), text.end(), begin(text.size()))); }
    void insert(std::size_t place, std::string_view text) {
        begin(text.size());
        std::copy_backward(at(place), at(used), at(used + text.size()));
        std::copy(text.begin(), text.end(), at(place));
        used += text.size();
    }

    /// Writes an integer of variable length at `place`, and returns the end of the written bytes.
    static char* put(char* place, std::uint64_t value) {
        for (; value > 127; value >>= 7) *place++ = static_cast<char>(value | 0x80);
        *place++ = static_cast<char>(value);
        return place;
    }
    void varint(std::uint64_t value) { end(put(begin(10), value)); }
    template <class T>
    void fixed(T value) {
        add({reinterpret_cast<const char*>(&value), sizeof(value)});
    }
    /// Writes the length of a text, and then the text.
    void text(std::string_view value) {
        varint(value.size());
        add(value);
    }

    // Called before and after writing content that needs its length in front. One byte is kept free for the
    // length. If the length needs more bytes, the content is moved.
    std::size_t beginLengthPrefixedContent() {
        varint(0);
        return used;
    }
    void endLengthPrefixedContent(std::size_t content) {
        const std::size_t length = used - content;
        char digits[10];
        const char* const last = put(digits, length);
        *at(content - 1) = digits[0];
        if (length > 127) insert(content, {digits + 1, last});
    }

private:
    std::string room;
    std::size_t used = 0;
};

}  // namespace engine::script::pb
