#include "engine/core/Text.h"

#include <unicode/uchar.h>
#include <unicode/utf16.h>
#include <unicode/utf8.h>

#include <algorithm>

namespace engine::text {
namespace {

/// Returns the character at `position`, and moves `position` to the next one.
char32_t next(std::string_view text, std::size_t& position) {
    UChar32 character;
    U8_NEXT_OR_FFFD(text.data(), position, text.size(), character);
    return static_cast<char32_t>(character);
}

std::size_t utf16UnitCount(char32_t character) {
    return character > 0xFFFF ? 2 : 1;
}

void append(std::string& text, char32_t character) {
    char bytes[U8_MAX_LENGTH];
    std::size_t size = 0;
    if (character > 0x10FFFF || U_IS_SURROGATE(character)) character = 0xFFFD;
    U8_APPEND_UNSAFE(bytes, size, character);
    text.append(bytes, size);
}

char32_t foldCase(char32_t character) {
    if (character < 0x80) return character >= 'A' && character <= 'Z' ? character + 32 : character;
    return static_cast<char32_t>(u_foldCase(static_cast<UChar32>(character), U_FOLD_CASE_DEFAULT));
}

}  // namespace

std::size_t length(std::string_view text) {
    return utf16Offset(text, text.size());
}

std::string_view slice(std::string_view text, std::size_t start, std::size_t count) {
    const std::size_t from = byteOffset(text, start);
    const std::size_t to = count > untilEnd - start ? text.size() : byteOffset(text, start + count);
    return text.substr(from, to - from);
}

std::size_t byteOffset(std::string_view text, std::size_t unit) {
    std::size_t passed = 0;
    std::size_t byte = 0;
    while (byte < text.size() && passed < unit) {
        const std::size_t start = byte;
        passed += utf16UnitCount(next(text, byte));
        if (passed > unit) return start;
    }
    return byte;
}

std::size_t utf16Offset(std::string_view text, std::size_t byte) {
    std::size_t count = 0;
    for (std::size_t position = 0; position < text.size() && position < byte;) {
        const std::size_t width = utf16UnitCount(next(text, position));
        if (position <= byte) count += width;
    }
    return count;
}

std::u16string units(std::string_view text) {
    std::u16string result;
    result.reserve(text.size());
    for (std::size_t position = 0; position < text.size();) {
        const char32_t character = next(text, position);
        if (character > 0xFFFF) {
            result += static_cast<char16_t>(U16_LEAD(character));
            result += static_cast<char16_t>(U16_TRAIL(character));
        } else {
            result += static_cast<char16_t>(character);
        }
    }
    return result;
}

std::u32string characters(std::string_view text) {
    std::u32string result;
    for (std::size_t position = 0; position < text.size();) result += next(text, position);
    return result;
}

std::string fromUtf16Units(std::u16string_view units) {
    std::string result;
    result.reserve(units.size());
    for (std::size_t position = 0; position < units.size();) {
        UChar32 character;
        U16_NEXT_OR_FFFD(units.data(), position, units.size(), character);
        append(result, static_cast<char32_t>(character));
    }
    return result;
}

std::string fromCharacter(char32_t character) {
    std::string result;
    append(result, character);
    return result;
}

bool isNumber(char32_t character) {
    return U_GET_GC_MASK(static_cast<UChar32>(character)) & (U_GC_ND_MASK | U_GC_NL_MASK | U_GC_NO_MASK);
}

bool isWhiteSpace(char32_t character) {
    return u_isUWhiteSpace(static_cast<UChar32>(character));
}

std::string lower(std::string_view text) {
    std::string result;
    result.reserve(text.size());
    for (std::size_t position = 0; position < text.size();)
        append(result, static_cast<char32_t>(u_tolower(static_cast<UChar32>(next(text, position)))));
    return result;
}

bool equalIgnoringCase(std::string_view left, std::string_view right) {
    return compareIgnoringCase(left, right) == 0;
}

int compareIgnoringCase(std::string_view left, std::string_view right) {
    std::size_t leftPosition = 0;
    std::size_t rightPosition = 0;
    while (leftPosition < left.size() && rightPosition < right.size()) {
        const char32_t a = foldCase(next(left, leftPosition));
        const char32_t b = foldCase(next(right, rightPosition));
        if (a != b) return a < b ? -1 : 1;
    }
    return static_cast<int>(leftPosition < left.size()) - static_cast<int>(rightPosition < right.size());
}

std::size_t HashIgnoringCase::operator()(std::string_view text) const {
    std::uint64_t hash = 14695981039346656037u;  // the start value of the hash function FNV-1a
    for (std::size_t position = 0; position < text.size();)
        hash = (hash ^ foldCase(next(text, position))) * 1099511628211u;
    return static_cast<std::size_t>(hash);
}

std::string_view trim(std::string_view text) {
    std::size_t start = text.size();
    std::size_t end = text.size();
    for (std::size_t position = 0; position < text.size();) {
        const std::size_t before = position;
        if (isWhiteSpace(next(text, position))) continue;
        start = std::min(start, before);
        end = position;
    }
    return text.substr(start, end - start);
}

std::vector<std::string_view> split(std::string_view text, std::string_view separator) {
    std::vector<std::string_view> parts;
    if (!separator.empty()) {
        for (std::size_t end; (end = text.find(separator)) != text.npos;) {
            parts.push_back(text.substr(0, end));
            text.remove_prefix(end + separator.size());
        }
    }
    parts.push_back(text);
    return parts;
}

std::string replaceAll(std::string_view text, std::string_view what, std::string_view by) {
    std::string result;
    const auto parts = split(text, what);
    for (const std::string_view part : parts) {
        if (part.data() != parts.front().data()) result += by;
        result += part;
    }
    return result;
}

}  // namespace engine::text
