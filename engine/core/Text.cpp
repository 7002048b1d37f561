#include "engine/core/Text.h"

#include <unicode/uchar.h>
#include <unicode/utf16.h>
#include <unicode/utf8.h>

#include <algorithm>

namespace engine::text {
namespace {

/// Returns the character at `position`, and moves `position` to the next one.
char32_t nextCharacter(std::string_view text, std::size_t& position) {
    UChar32 character;
    U8_NEXT_OR_FFFD(text.data(), position, text.size(), character);
    return static_cast<char32_t>(character);
}

std::size_t utf16UnitCount(char32_t character) {
    return character > 0xFFFF ? 2 : 1;
}

void appendCharacter(std::string& text, char32_t character) {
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

std::size_t byteOffset(std::string_view text, std::size_t unitPosition) {
    std::size_t passedUnits = 0;
    std::size_t bytePosition = 0;
    while (bytePosition < text.size() && passedUnits < unitPosition) {
        const std::size_t start = bytePosition;
        passedUnits += utf16UnitCount(nextCharacter(text, bytePosition));
        if (passedUnits > unitPosition) return start;
    }
    return bytePosition;
}

std::size_t utf16Offset(std::string_view text, std::size_t bytePosition) {
    std::size_t count = 0;
    for (std::size_t position = 0; position < text.size() && position < bytePosition;) {
        const std::size_t characterUnits = utf16UnitCount(nextCharacter(text, position));
        if (position <= bytePosition) count += characterUnits;
    }
    return count;
}

std::u16string toUtf16Units(std::string_view text) {
    std::u16string result;
    result.reserve(text.size());
    for (std::size_t position = 0; position < text.size();) {
        const char32_t character = nextCharacter(text, position);
        if (character > 0xFFFF) {
            result += static_cast<char16_t>(U16_LEAD(character));
            result += static_cast<char16_t>(U16_TRAIL(character));
        } else {
            result += static_cast<char16_t>(character);
        }
    }
    return result;
}

std::u32string toCharacters(std::string_view text) {
    std::u32string result;
    for (std::size_t position = 0; position < text.size();) result += nextCharacter(text, position);
    return result;
}

std::string fromUtf16Units(std::u16string_view units) {
    std::string result;
    result.reserve(units.size());
    for (std::size_t position = 0; position < units.size();) {
        UChar32 character;
        U16_NEXT_OR_FFFD(units.data(), position, units.size(), character);
        appendCharacter(result, static_cast<char32_t>(character));
    }
    return result;
}

std::string fromCharacter(char32_t character) {
    std::string result;
    appendCharacter(result, character);
    return result;
}

bool isNumber(char32_t character) {
    return U_GET_GC_MASK(static_cast<UChar32>(character)) & (U_GC_ND_MASK | U_GC_NL_MASK | U_GC_NO_MASK);
}

bool isWhiteSpace(char32_t character) {
    return u_isUWhiteSpace(static_cast<UChar32>(character));
}

std::string toLowerCase(std::string_view text) {
    std::string result;
    result.reserve(text.size());
    for (std::size_t position = 0; position < text.size();)
        appendCharacter(
            result, static_cast<char32_t>(u_tolower(static_cast<UChar32>(nextCharacter(text, position)))));
    return result;
}

bool equalIgnoringCase(std::string_view left, std::string_view right) {
    return compareIgnoringCase(left, right) == 0;
}

int compareIgnoringCase(std::string_view left, std::string_view right) {
    std::size_t leftPosition = 0;
    std::size_t rightPosition = 0;
    while (leftPosition < left.size() && rightPosition < right.size()) {
        const char32_t a = foldCase(nextCharacter(left, leftPosition));
        const char32_t b = foldCase(nextCharacter(right, rightPosition));
        if (a != b) return a < b ? -1 : 1;
    }
    return static_cast<int>(leftPosition < left.size()) - static_cast<int>(rightPosition < right.size());
}

std::size_t HashIgnoringCase::operator()(std::string_view text) const {
    std::uint64_t hash = 14695981039346656037u;  // the start value of the hash function FNV-1a
    for (std::size_t position = 0; position < text.size();)
        hash = (hash ^ foldCase(nextCharacter(text, position))) * 1099511628211u;
    return static_cast<std::size_t>(hash);
}

std::string_view trim(std::string_view text) {
    std::size_t start = text.size();
    std::size_t end = text.size();
    for (std::size_t position = 0; position < text.size();) {
        const std::size_t characterStart = position;
        if (isWhiteSpace(nextCharacter(text, position))) continue;
        start = std::min(start, characterStart);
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

std::string replaceAll(std::string_view text, std::string_view searchedText, std::string_view replacement) {
    std::string result;
    const auto parts = split(text, searchedText);
    for (const std::string_view part : parts) {
        if (part.data() != parts.front().data()) result += replacement;
        result += part;
    }
    return result;
}

}  // namespace engine::text
