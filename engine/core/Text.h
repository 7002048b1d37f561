#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace engine {

/// Text is UTF-8 in std::string; == and < compare it by character code. Lengths and positions that players,
/// scripts and servers see are counted in UTF-16 units instead: a character above U+FFFF counts as 2. A
/// position inside such a character means its start, so that no function cuts a character in half. An invalid
/// byte sequence counts as one U+FFFD.
namespace text {

inline constexpr std::size_t untilEnd = std::string_view::npos;

/// The length in UTF-16 units.
std::size_t length(std::string_view text);

/// `count` UTF-16 units from `start` on, or fewer if the text ends before. The result points into `text`.
std::string_view slice(std::string_view text, std::size_t start, std::size_t count = untilEnd);

/// These functions convert a position in UTF-16 units to one in bytes, and back. A position past the end
/// gives the end.
std::size_t byteOffset(std::string_view text, std::size_t unitPosition);
std::size_t utf16Offset(std::string_view text, std::size_t bytePosition);

/// These functions convert a text to UTF-16 units or whole characters, for example for a loop, and back.
std::u16string toUtf16Units(std::string_view text);
std::u32string toCharacters(std::string_view text);
std::string fromUtf16Units(std::u16string_view units);
std::string fromCharacter(char32_t character);

/// True for digits of all languages and for characters like "Ⅷ" and "½". False for Chinese numerals like
/// "三", and for half of a surrogate pair.
bool isNumber(char32_t character);
bool isWhiteSpace(char32_t character);

/// The text in lower case, by the same rules on every machine and in every language. The number of characters
/// stays the same.
std::string toLowerCase(std::string_view text);

bool equalIgnoringCase(std::string_view left, std::string_view right);
int compareIgnoringCase(std::string_view left, std::string_view right);

struct HashIgnoringCase {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const;
};
struct EqualIgnoringCase {
    using is_transparent = void;
    bool operator()(std::string_view left, std::string_view right) const {
        return equalIgnoringCase(left, right);
    }
};
template <class T>
using MapIgnoringCase = std::unordered_map<std::string, T, HashIgnoringCase, EqualIgnoringCase>;

/// The text without white space at its start and its end. The result points into `text`.
std::string_view trim(std::string_view text);

/// The parts between the separators: "a,,b" gives "a", "" and "b". An empty text gives one empty part. The
/// parts point into `text`.
std::vector<std::string_view> split(std::string_view text, std::string_view separator);

std::string replaceAll(std::string_view text, std::string_view searchedText, std::string_view replacement);

}  // namespace text
}  // namespace engine
