#pragma once

#include <string>
#include <string_view>

namespace engine {

/// Conversions between text, which is UTF-8 in here, and the bytes of files and servers. from...() reads such
/// bytes as text, to...() writes them. What can't be converted becomes U+FFFD in text and "?" in bytes.

/// For bytes that should be UTF-8 already: mends broken sequences.
std::string fromUtf8(std::string_view bytes);
std::string fromUtf16le(std::string_view bytes);
std::string toUtf16le(std::string_view text);
/// Includes GBK, the extension of GB2312, since that name mostly means both.
std::string toGb2312(std::string_view text);

/// The mark that some text files begin with. fromUtf8() keeps it, so code that reads such files removes it.
inline constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
inline std::string_view withoutByteOrderMark(std::string_view text) {
    return text.starts_with(byteOrderMark) ? text.substr(byteOrderMark.size()) : text;
}

/// Any bytes as printable text. Reading skips blanks and line ends; anything else throws FormatError.
std::string toBase64(std::string_view bytes);
std::string fromBase64(std::string_view text);

/// Two digits a byte: "0aff" and "0AFF". Reading takes both; anything else throws FormatError.
std::string toHex(std::string_view bytes);
std::string toUpperHex(std::string_view bytes);
std::string fromHex(std::string_view text);

}  // namespace engine
