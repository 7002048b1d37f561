#include "engine/core/Encoding.h"

#include "engine/core/Error.h"
#include "engine/core/Text.h"

#include <unicode/ucnv.h>
#include <unicode/utf8.h>

#include <array>
#include <cstdint>
#include <cstring>
#include <memory>

namespace engine {
namespace {

constexpr std::string_view base64Digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::array<std::int8_t, 256> base64Values = [] {
    std::array<std::int8_t, 256> values{};
    values.fill(-1);
    for (std::size_t i = 0; i < base64Digits.size(); ++i)
        values[static_cast<unsigned char>(base64Digits[i])] = static_cast<std::int8_t>(i);
    return values;
}();

struct ConverterDeleter {
    void operator()(UConverter* converter) const { ucnv_close(converter); }
};

std::unique_ptr<UConverter, ConverterDeleter> gb2312Converter() {
    UErrorCode status = U_ZERO_ERROR;
    std::unique_ptr<UConverter, ConverterDeleter> converter(ucnv_open("windows-936-2000", &status));
    if (converter) ucnv_setSubstChars(converter.get(), "?", 1, &status);
    if (U_FAILURE(status)) throw Error("no table for GB2312: {}", u_errorName(status));
    return converter;
}

/// Converts a size for ICU, which takes sizes as 32-bit numbers.
std::int32_t sizeForIcu(std::size_t size) {
    if (size > (1u << 29)) throw FormatError("a text of {} bytes is too long", size);
    return static_cast<std::int32_t>(size);
}

std::string encodeHex(std::string_view bytes, std::string_view digits) {
    std::string text;
    text.reserve(bytes.size() * 2);
    for (const unsigned char byte : bytes) {
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

int hexValue(char digit) {
    if (digit >= '0' && digit <= '9') return digit - '0';
    if (digit >= 'a' && digit <= 'f') return digit - 'a' + 10;
    if (digit >= 'A' && digit <= 'F') return digit - 'A' + 10;
    throw FormatError("not a hexadecimal text");
}

bool isUtf8(std::string_view bytes) {
    std::size_t position = 0;
    while (position < bytes.size()) {
        // Most text is ASCII, of which eight bytes are checked at once.
        std::uint64_t eightBytes = ~std::uint64_t{0};
        if (bytes.size() - position >= sizeof(eightBytes))
            std::memcpy(&eightBytes, bytes.data() + position, sizeof(eightBytes));
        if ((eightBytes & 0x8080808080808080) == 0) {
            position += sizeof(eightBytes);
            continue;
        }
        std::int32_t character = 0;
        U8_NEXT(bytes.data(), position, bytes.size(), character);
        if (character < 0) return false;
    }
    return true;
}

}  // namespace

std::string fromUtf8(std::string_view bytes) {
    // Nearly all text is valid, and checking it is faster than converting it.
    return isUtf8(bytes) ? std::string(bytes) : text::fromUtf16Units(text::toUtf16Units(bytes));
}

std::string fromUtf16le(std::string_view bytes) {
    std::u16string units;
    units.reserve(bytes.size() / 2 + 1);
    for (std::size_t i = 0; i + 1 < bytes.size(); i += 2)
        units += static_cast<char16_t>(static_cast<unsigned char>(bytes[i]) |
                                       static_cast<unsigned char>(bytes[i + 1]) << 8);
    if (bytes.size() % 2 == 1) units += u'\uFFFD';
    return text::fromUtf16Units(units);
}

std::string toUtf16le(std::string_view text) {
    std::string bytes;
    bytes.reserve(text.size() * 2);
    for (const char16_t unit : text::toUtf16Units(text)) {
        bytes += static_cast<char>(unit & 0xFF);
        bytes += static_cast<char>(unit >> 8);
    }
    return bytes;
}

std::string toGb2312(std::string_view text) {
    const auto converter = gb2312Converter();
    const std::u16string units = text::toUtf16Units(text);
    std::string bytes(units.size() * 2, 0);
    UErrorCode status = U_ZERO_ERROR;
    const std::int32_t size = ucnv_fromUChars(converter.get(), bytes.data(), sizeForIcu(bytes.size()),
                                              units.data(), sizeForIcu(units.size()), &status);
    if (U_FAILURE(status)) throw FormatError("no GB2312 for this text: {}", u_errorName(status));
    bytes.resize(static_cast<std::size_t>(size));
    return bytes;
}

std::string toBase64(std::string_view bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        std::uint32_t group = 0;
        for (std::size_t j = i; j < i + 3; ++j)
            group = group << 8 | (j < bytes.size() ? static_cast<unsigned char>(bytes[j]) : 0u);
        for (int digit = 0; digit < 4; ++digit)
            text += i + static_cast<std::size_t>(digit) <= bytes.size()
                        ? base64Digits[group >> (18 - 6 * digit) & 63]
                        : '=';
    }
    return text;
}

std::string fromBase64(std::string_view text) {
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    std::uint32_t group = 0;
    int digitsInGroup = 0;
    int paddingCount = 0;
    for (const char character : text) {
        if (character == ' ' || character == '\t' || character == '\r' || character == '\n') continue;
        const int value = base64Values[static_cast<unsigned char>(character)];
        if (character == '=' && digitsInGroup >= 2)
            ++paddingCount;
        else if (value < 0 || paddingCount > 0)
            throw FormatError("not a Base64 text");
        group = group << 6 | static_cast<std::uint32_t>(value < 0 ? 0 : value);
        if (++digitsInGroup < 4) continue;
        for (int byte = 0; byte < 3 - paddingCount; ++byte)
            bytes += static_cast<char>(group >> (16 - 8 * byte));
        group = 0;
        digitsInGroup = 0;
    }
    if (digitsInGroup != 0) throw FormatError("a Base64 text was cut");
    return bytes;
}

std::string toHex(std::string_view bytes) {
    return encodeHex(bytes, "0123456789abcdef");
}

std::string toUpperHex(std::string_view bytes) {
    return encodeHex(bytes, "0123456789ABCDEF");
}

std::string fromHex(std::string_view text) {
    if (text.size() % 2 != 0) throw FormatError("a hexadecimal text was cut");
    std::string bytes;
    bytes.reserve(text.size() / 2);
    for (std::size_t i = 0; i < text.size(); i += 2)
        bytes += static_cast<char>(hexValue(text[i]) << 4 | hexValue(text[i + 1]));
    return bytes;
}

}  // namespace engine
