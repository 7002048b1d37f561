#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// Conversions between numbers and text, with "." before the decimals in every language.

/// The value as text, like "True", "5", "0.25" or "1000000000". There is never an exponent, nor a zero at the
/// end of the decimals. A float shows up to 7 significant digits, a double as many as it needs.
std::string toText(std::integral auto value) {
    if constexpr (std::same_as<decltype(value), bool>)
        return value ? "True" : "False";
    else
        return std::to_string(value);
}
std::string toText(float value);
std::string toText(double value);

/// toTextWithDecimals(3.5, 2) gives "3.50".
std::string toTextWithDecimals(double value, int decimals);

/// The number with "," between groups of three digits, like "1,234,567". A short number gets leading zeros
/// until it has `minDigits`: toTextWithCommas(5, 2) gives "05".
std::string toTextWithCommas(std::int64_t value, int minDigits = 1);

template <class T>
concept ReadableFromText = std::same_as<T, bool> || std::same_as<T, std::int16_t> ||
    std::same_as<T, std::int32_t> || std::same_as<T, std::uint32_t> || std::same_as<T, std::int64_t> ||
    std::same_as<T, std::uint64_t> || std::same_as<T, float> || std::same_as<T, double>;

/// Converts a text to a number: readNumber<std::int32_t>(" 42 ") gives 42. Blanks around the number are
/// allowed. Any other text throws FormatError, even a number that is too large for the type. A bool is "true"
/// or "false", in upper or lower case.
template <ReadableFromText T>
T readNumber(std::string_view text);

/// Like readNumber(), but returns an empty optional instead of throwing FormatError.
template <ReadableFromText T>
std::optional<T> tryReadNumber(std::string_view text);

}  // namespace engine
