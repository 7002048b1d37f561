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

/// How the value of a field is encoded. The key before it tells.
enum class Wire : std::uint8_t {
    varint = 0,
    fixed64 = 1,
    length = 2,
    groupStart = 3,
    groupEnd = 4,
    fixed32 = 5
};

inline std::uint64_t keyOf(std::int32_t number, Wire wire) {
    return static_cast<std::uint64_t>(number) << 3 | static_cast<std::uint64_t>(wire);
}
inline Wire wireOf(std::uint64_t key) {
    return static_cast<Wire>(key & 7);
}

inline std::uint64_t zigzag(std::int64_t value) {
    return static_cast<std::uint64_t>(value) << 1 ^ static_cast<std::uint64_t>(value >> 63);
}
inline std::int64_t unzigzag(std::uint64_t bits) {
    return static_cast<std::int64_t>(bits >> 1 ^ (0 - (bits & 1)));
}

/// Reads a message from front to back. Throws ArgumentError when it is cut off, except in "try" functions.
class Reader {
public:
    explicit Reader(std::string_view bytes) : position(bytes.data()), end(position + bytes.size()) {}

    bool isAtEnd() const { return position == end; }
    const char* place() const { return position; }
    std::string_view rest() const { return {position, static_cast<std::size_t>(end - position)}; }

    std::uint64_t varint() {
        std::uint64_t value = 0;
        if (!tryVarint(value)) throw ArgumentError("the message is cut off");
        return value;
    }
    /// False when the number is cut off or has more than 10 bytes. The position then stays.
    bool tryVarint(std::uint64_t& value) {
        if (position == end || static_cast<unsigned char>(*position) > 127) return tryLongVarint(value);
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

    /// Skips this key when it comes next. Recognises only keys of one byte.
    bool skipKey(std::uint64_t key) {
        if (key > 127 || isAtEnd() || static_cast<unsigned char>(*position) != key) return false;
        ++position;
        return true;
    }
    /// Skips the value behind a key. False when it is broken; the position then stays. A group without an end
    /// counts as a key without a value.
    bool trySkip(std::uint64_t key);

private:
    bool tryLongVarint(std::uint64_t& value);
    bool trySkipPlain(Wire wire);
    /// Where the group ends that begins here; null when it has no end.
    const char* endOfGroup(std::uint64_t key);

    const char* position;
    const char* end;
    // Groups without an end, up to `searched`: a million of them would otherwise mean a million searches.
    std::vector<const char*> endless;
    const char* searched = nullptr;
};

/// A buffer that is made for many small additions.
class Output {
public:
    std::size_t size() const { return used; }
    char* at(std::size_t place) { return room.data() + place; }
    std::string_view from(std::size_t place) const { return {room.data() + place, used - place}; }
    void cut(std::size_t size) { used = size; }

    /// Makes room for `more` bytes and returns their place. end() then takes the end of those written.
    char* begin(std::size_t more) {
        if (used + more > room.size()) room.resize(2 * room.size() + more);
        return at(used);
    }
    void end(const char* end) { used = static_cast<std::size_t>(end - room.data()); }

    void add(std::string_view text) { end(std::copy(text.begin(), text.end(), begin(text.size()))); }
    /// Moves the bytes behind `place`.
    void insert(std::size_t place, std::string_view text) {
        begin(text.size());
        std::copy_backward(at(place), at(used), at(used + text.size()));
        std::copy(text.begin(), text.end(), at(place));
        used += text.size();
    }

    /// Writes a varint and gives its end.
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
    /// The length of a text, and the text.
    void text(std::string_view value) {
        varint(value.size());
        add(value);
    }

    // Called before and after content that has its length in front. One byte is kept free for the length;
    // when it needs more, the content moves.
    std::size_t beginLength() {
        varint(0);
        return used;
    }
    void endLength(std::size_t content) {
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
