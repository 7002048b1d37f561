#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// Numbers look the same on every machine: "." for decimals, "," between groups where they are asked for.

/// "True", "5", "0.25", "1000000000": no trailing zeros and no exponent. A float shows up to 7 significant
/// digits, a double as many as it needs.
std::string toText(std::integral auto value) {
    if constexpr (std::same_as<decltype(value), bool>)
        return value ? "True" : "False";
    else
        return std::to_string(value);
}
std::string toText(float value);
std::string toText(double value);

/// Always with this number of decimals: fixedText(3.5, 2) gives "3.50".
std::string fixedText(double value, int decimals);

/// "1,234,567". With fewer digits than minimumDigits zeros go in front: 5 gives "05".
std::string groupedText(std::int64_t value, int minimumDigits = 1);

template <class T>
concept ReadableNumber = std::same_as<T, bool> || std::same_as<T, std::int16_t> ||
    std::same_as<T, std::int32_t> || std::same_as<T, std::uint32_t> || std::same_as<T, std::int64_t> ||
    std::same_as<T, std::uint64_t> || std::same_as<T, float> || std::same_as<T, double>;

/// readNumber<std::int32_t>(" 42 ") gives 42. Blanks around it are allowed, anything else, also a number too
/// large for the type, throws FormatError. A bool is "true" or "false" in any letter case.
template <ReadableNumber T>
T readNumber(std::string_view text);

/// The same, but a text that is no such number gives none instead of an error.
template <ReadableNumber T>
std::optional<T> tryReadNumber(std::string_view text);

}  // namespace engine
