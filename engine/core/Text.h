#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace engine {

/// Text is UTF-8 in std::string; == and < compare it by character code.
/// Lengths and positions that players, scripts and servers see count UTF-16 units instead: a character above
/// U+FFFF counts 2. A position inside such a character means its start, so no cut leaves half of one.
/// A broken sequence counts as one U+FFFD.
namespace text {

inline constexpr std::size_t toEnd = std::string_view::npos;

/// In UTF-16 units.
std::size_t length(std::string_view text);

/// `count` units from `start` on, fewer at the end of the text. Borrowed from `text`.
std::string_view slice(std::string_view text, std::size_t start, std::size_t count = toEnd);

/// Convert a position in UTF-16 units to one in bytes, and back. A position past the end gives the end.
std::size_t byteOffset(std::string_view text, std::size_t unit);
std::size_t unitOffset(std::string_view text, std::size_t byte);

/// The text as UTF-16 units or as whole characters, to loop over them or pick some, and the way back.
std::u16string units(std::string_view text);
std::u32string characters(std::string_view text);
std::string fromUnits(std::u16string_view units);
std::string fromCharacter(char32_t character);

/// A digit or any other number, in the writing system of any language. False for half of a surrogate pair.
bool isNumber(char32_t character);
bool isWhiteSpace(char32_t character);

/// In lower case, by the same rules on every machine and in every language. Each character gives exactly one.
std::string lower(std::string_view text);

/// Character by character, without regard to letter case.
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
/// A map whose names are found in any letter case.
template <class T>
using MapIgnoringCase = std::unordered_map<std::string, T, HashIgnoringCase, EqualIgnoringCase>;

/// Without the white space at both ends, of every kind that Unicode has. Borrowed from `text`.
std::string_view trim(std::string_view text);

/// "a,,b" gives "a", "" and "b"; an empty text gives one empty part. Borrowed from `text`.
std::vector<std::string_view> split(std::string_view text, std::string_view separator);

std::string replaceAll(std::string_view text, std::string_view what, std::string_view by);

}  // namespace text
}  // namespace engine
