#include "engine/core/Number.h"

#include "engine/core/Error.h"
#include "engine/core/Text.h"

#include <fast_float/fast_float.h>
#include <fmt/format.h>

#include <charconv>
#include <cmath>
#include <cstdlib>
#include <type_traits>

namespace engine {
namespace {

/// Writes a number without its exponent: "-1.25e-03" becomes "-0.00125".
std::string withoutExponent(std::string_view scientificNotation) {
    const bool isNegative = scientificNotation.starts_with('-');
    if (isNegative) scientificNotation.remove_prefix(1);
    const std::size_t exponentMark = scientificNotation.find('e');
    const int exponent = std::atoi(std::string(scientificNotation.substr(exponentMark + 1)).c_str());

    std::string digits(1, scientificNotation[0]);
    if (exponentMark > 2) digits += scientificNotation.substr(2, exponentMark - 2);
    digits.erase(digits.find_last_not_of('0') + 1);
    if (digits.empty()) return "0";

    const int wholeDigitCount = exponent + 1;  // the number of digits before the point
    const int digitCount = static_cast<int>(digits.size());
    if (wholeDigitCount <= 0)
        digits = "0." + std::string(static_cast<std::size_t>(-wholeDigitCount), '0') + digits;
    else if (wholeDigitCount < digitCount)
        digits.insert(static_cast<std::size_t>(wholeDigitCount), 1, '.');
    else
        digits.append(static_cast<std::size_t>(wholeDigitCount - digitCount), '0');
    return isNegative ? '-' + digits : digits;
}

std::string nonFiniteText(double value) {
    return std::isnan(value) ? "NaN" : value > 0 ? "Infinity" : "-Infinity";
}

template <class T>
std::optional<T> parse(std::string_view digits) {
    T value{};
    const char* end = digits.data() + digits.size();
    if constexpr (std::is_floating_point_v<T>) {
        // Phones lack std::from_chars() for floating-point numbers. fast_float returns infinity for numbers
        // that are too large, and 0 for those that are too small.
        const auto [parsedEnd, error] = fast_float::from_chars(digits.data(), end, value);
        const bool isNumber =
            parsedEnd == end && error != std::errc::invalid_argument && std::isfinite(value);
        return isNumber ? std::optional(value) : std::nullopt;
    } else {
        const auto [parsedEnd, error] = std::from_chars(digits.data(), end, value);
        return parsedEnd == end && error == std::errc() ? std::optional(value) : std::nullopt;
    }
}

}  // namespace

std::string toText(float value) {
    return std::isfinite(value) ? withoutExponent(fmt::format("{:.6e}", value)) : nonFiniteText(value);
}

std::string toText(double value) {
    if (!std::isfinite(value)) return nonFiniteText(value);
    char text[32];
    const auto end = std::to_chars(text, text + sizeof(text), value, std::chars_format::scientific).ptr;
    return withoutExponent({text, end});
}

std::string toTextWithDecimals(double value, int decimals) {
    return fmt::format("{:.{}f}", value, decimals);
}

std::string toTextWithCommas(std::int64_t value, int minDigits) {
    std::string text = fmt::format("{:0{}d}", value, minDigits + (value < 0 ? 1 : 0));
    const std::size_t firstDigit = value < 0 ? 1 : 0;
    for (std::size_t commaPosition = text.size(); commaPosition > firstDigit + 3;)
        text.insert(commaPosition -= 3, 1, ',');
    return text;
}

template <ReadableFromText T>
std::optional<T> tryReadNumber(std::string_view text) {
    text = text::trim(text);
    if constexpr (std::is_same_v<T, bool>) {
        if (text::equalIgnoringCase(text, "true")) return true;
        if (text::equalIgnoringCase(text, "false")) return false;
        return std::nullopt;
    } else {
        if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
        return parse<T>(text);
    }
}

template <ReadableFromText T>
T readNumber(std::string_view text) {
    if (const auto number = tryReadNumber<T>(text)) return *number;
    constexpr std::string_view expectedFormat = std::is_same_v<T, bool>       ? "True or False"
                                                : std::is_floating_point_v<T> ? "a number"
                                                                              : "a whole number in range";
    throw FormatError("\"{}\" isn't {}", text::slice(text, 0, 40), expectedFormat);
}

template std::optional<bool> tryReadNumber(std::string_view);
template std::optional<std::int16_t> tryReadNumber(std::string_view);
template std::optional<std::int32_t> tryReadNumber(std::string_view);
template std::optional<std::uint32_t> tryReadNumber(std::string_view);
template std::optional<std::int64_t> tryReadNumber(std::string_view);
template std::optional<std::uint64_t> tryReadNumber(std::string_view);
template std::optional<float> tryReadNumber(std::string_view);
template std::optional<double> tryReadNumber(std::string_view);

template bool readNumber(std::string_view);
template std::int16_t readNumber(std::string_view);
template std::int32_t readNumber(std::string_view);
template std::uint32_t readNumber(std::string_view);
template std::int64_t readNumber(std::string_view);
template std::uint64_t readNumber(std::string_view);
template float readNumber(std::string_view);
template double readNumber(std::string_view);

}  // namespace engine
