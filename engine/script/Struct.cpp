#include "engine/script/BoundClass.h"
#include "engine/script/Int64.h"
#include "engine/script/Internal.h"

#include <algorithm>
#include <bit>
#include <cctype>
#include <cstring>

// The Lua module "struct" packs values into a string, as a format text describes, and unpacks them again.

namespace engine::script {
namespace {

bool isPowerOf2(std::size_t number) {
    return std::has_single_bit(number);
}

/// The format of one value, like "i4" for an integer of 4 bytes.
struct FormatItem {
    char letter;
    std::size_t size;       ///< in bytes; 0 for "c0" and "s"
    std::size_t alignment;  ///< in bytes; 1 if the value may begin anywhere
};

/// Reads a format text, like "<i4d" for an integer of 4 bytes and a double, both in little-endian byte order.
/// A byte order or an alignment in the text applies to all values after it.
class Format {
public:
    explicit Format(std::string_view text) : unreadText(text) {}

    bool isBigEndian = std::endian::native == std::endian::big;

    /// Reads the next value's format. Returns false at the end of the text.
    bool next(FormatItem& item) {
        while (!unreadText.empty()) {
            const char letter = unreadText.front();
            unreadText.remove_prefix(1);
            switch (letter) {
                case ' ': continue;
                case '<': isBigEndian = false; continue;
                case '>': isBigEndian = true; continue;
                case '!':
                    maxAlignment = readSize(8);
                    if (!isPowerOf2(maxAlignment)) throw ArgumentError("alignment is not a power of 2");
                    continue;
                default: break;
            }
            item.letter = letter;
            item.size = sizeOfFormatLetter(letter);
            item.alignment = 1;
            const bool isNumber = !std::strchr("xsc", letter);
            if (isNumber && maxAlignment > 1) {
                item.alignment = std::min(item.size, maxAlignment);
                if (!isPowerOf2(item.alignment))
                    throw ArgumentError("can't align a size that is no power of 2");
            }
            return true;
        }
        return false;
    }

private:
    std::size_t readSize(std::size_t defaultSize) {
        if (unreadText.empty() || !std::isdigit(static_cast<unsigned char>(unreadText.front())))
            return defaultSize;
        std::size_t value = 0;
        while (!unreadText.empty() && std::isdigit(static_cast<unsigned char>(unreadText.front()))) {
            value = value * 10 + static_cast<std::size_t>(unreadText.front() - '0');
            if (value > 0x7fffffff) throw ArgumentError("a size in the format is too large");
            unreadText.remove_prefix(1);
        }
        return value;
    }

    std::size_t sizeOfFormatLetter(char letter) {
        switch (letter) {
            case 'x':
            case 'b':
            case 'B': return 1;
            case 'h':
            case 'H': return 2;
            case 'l':
            case 'L':
            case 'T':
            case 'd': return 8;
            case 'f': return 4;
            case 's': return 0;
            case 'c': return readSize(1);
            case 'i':
            case 'I': {
                const std::size_t size = readSize(4);
                if (size < 1 || size > 8) throw ArgumentError("an integer has 1 to 8 bytes, not {}", size);
                return size;
            }
            default: throw ArgumentError("invalid format letter '{}'", letter);
        }
    }

    std::string_view unreadText;
    std::size_t maxAlignment = 1;
};

std::size_t paddingSize(std::size_t position, std::size_t alignment) {
    return (alignment - position % alignment) % alignment;
}

void appendIntegerBytes(std::string& bytes, std::uint64_t bits, std::size_t size, bool isBigEndian) {
    for (std::size_t i = 0; i < size; ++i) {
        const std::size_t shift = 8 * (isBigEndian ? size - 1 - i : i);
        bytes += static_cast<char>(bits >> shift);
    }
}

std::uint64_t integerFromBytes(std::string_view bytes, bool isBigEndian) {
    std::uint64_t bits = 0;
    for (std::size_t i = 0; i < bytes.size(); ++i)
        bits = bits << 8 | static_cast<unsigned char>(bytes[isBigEndian ? i : bytes.size() - 1 - i]);
    return bits;
}

/// Returns the number at this stack index as a 64-bit integer, without its fraction.
std::uint64_t integerBits(lua_State* L, int index) {
    if (const std::int64_t* int64 = int64At(L, index)) return static_cast<std::uint64_t>(*int64);
    const double number = Convert<double>::read(L, index);
    if (number >= 0x1p63 && number < 0x1p64) return static_cast<std::uint64_t>(number);
    if (!(number >= -0x1p63 && number < 0x1p63)) stack::throwBadArgument(L, index, "number of 64 bits");
    return static_cast<std::uint64_t>(static_cast<std::int64_t>(number));
}

int pack(lua_State* L) {
    Format format(Convert<std::string_view>::read(L, 1));
    std::string bytes;
    int nextArgument = 2;
    const auto takeArgument = [&] {
        if (nextArgument > lua_gettop(L))
            throw ArgumentError("the format wants more than {} values", nextArgument - 2);
        return nextArgument++;
    };
    for (FormatItem item{}; format.next(item);) {
        bytes.append(paddingSize(bytes.size(), item.alignment), '\0');
        switch (item.letter) {
            case 'x': bytes += '\0'; break;
            case 'f':
                appendIntegerBytes(bytes,
                                   std::bit_cast<std::uint32_t>(Convert<float>::read(L, takeArgument())), 4,
                                   format.isBigEndian);
                break;
            case 'd':
                appendIntegerBytes(bytes,
                                   std::bit_cast<std::uint64_t>(Convert<double>::read(L, takeArgument())), 8,
                                   format.isBigEndian);
                break;
            case 's':
                bytes += Convert<std::string_view>::read(L, takeArgument());
                bytes += '\0';
                break;
            case 'c': {
                const std::string_view text = Convert<std::string_view>::read(L, takeArgument());
                const std::size_t size = item.size == 0 ? text.size() : item.size;
                if (text.size() < size)
                    throw ArgumentError("a string of {} bytes is too short for c{}", text.size(), size);
                bytes += text.substr(0, size);
                break;
            }
            default: appendIntegerBytes(bytes, integerBits(L, takeArgument()), item.size, format.isBigEndian);
        }
    }
    stack::pushText(L, bytes);
    return 1;
}

int unpack(lua_State* L) {
    Format format(Convert<std::string_view>::read(L, 1));
    const std::string_view bytes = Convert<std::string_view>::read(L, 2);
    const std::int64_t start = lua_isnoneornil(L, 3) ? 1 : Convert<std::int64_t>::read(L, 3);
    if (start < 1 || static_cast<std::size_t>(start) > bytes.size() + 1)
        throw ArgumentError("position {} lies outside the string", start);
    std::size_t position = static_cast<std::size_t>(start - 1);
    lua_settop(L, 2);

    const auto takeBytes = [&](std::size_t size) {
        if (bytes.size() - position < size) throw ArgumentError("the string is too short");
        const std::string_view taken = bytes.substr(position, size);
        position += size;
        return taken;
    };
    for (FormatItem item{}; format.next(item);) {
        luaL_checkstack(L, 2, "too many results");
        takeBytes(paddingSize(position, item.alignment));
        switch (item.letter) {
            case 'x': takeBytes(1); break;
            case 'f':
                lua_pushnumber(L, std::bit_cast<float>(static_cast<std::uint32_t>(
                                      integerFromBytes(takeBytes(4), format.isBigEndian))));
                break;
            case 'd':
                lua_pushnumber(L, std::bit_cast<double>(integerFromBytes(takeBytes(8), format.isBigEndian)));
                break;
            case 's': {
                const std::size_t end = bytes.find('\0', position);
                if (end == bytes.npos) throw ArgumentError("a text has no closing zero byte");
                stack::pushText(L, takeBytes(end - position));
                takeBytes(1);
                break;
            }
            case 'c': {
                std::size_t size = item.size;
                if (size == 0) {  // "c0": the value before it is the text's size, and isn't returned
                    if (lua_gettop(L) < 3 || lua_type(L, -1) != LUA_TNUMBER || lua_tonumber(L, -1) < 0)
                        throw ArgumentError("c0 needs a size before it");
                    const double precedingSize = lua_tonumber(L, -1);
                    if (precedingSize > static_cast<double>(bytes.size()))
                        throw ArgumentError("the string is too short");
                    size = static_cast<std::size_t>(precedingSize);
                    lua_pop(L, 1);
                }
                stack::pushText(L, takeBytes(size));
                break;
            }
            default: {
                const std::uint64_t bits = integerFromBytes(takeBytes(item.size), format.isBigEndian);
                const int unusedBits = static_cast<int>(64 - 8 * item.size);
                const bool isSigned = std::islower(static_cast<unsigned char>(item.letter));
                lua_pushnumber(L, isSigned ? static_cast<double>(
                                                 static_cast<std::int64_t>(bits << unusedBits) >> unusedBits)
                                           : static_cast<double>(bits));
            }
        }
    }
    lua_pushnumber(L, static_cast<double>(position + 1));
    return lua_gettop(L) - 2;
}

int packedSize(lua_State* L) {
    Format format(Convert<std::string_view>::read(L, 1));
    std::size_t total = 0;
    for (FormatItem item{}; format.next(item);) {
        if (item.size == 0) throw ArgumentError("\"s\" and \"c0\" have no fixed size");
        total += paddingSize(total, item.alignment) + item.size;
    }
    lua_pushnumber(L, static_cast<double>(total));
    return 1;
}

}  // namespace

int detail::openStructModule(lua_State* L) {
    lua_newtable(L);
    lua_pushcfunction(L, &guard<&pack>);
    lua_setfield(L, -2, "pack");
    lua_pushcfunction(L, &guard<&unpack>);
    lua_setfield(L, -2, "unpack");
    lua_pushcfunction(L, &guard<&packedSize>);
    lua_setfield(L, -2, "size");
    return 1;
}

}  // namespace engine::script
