#pragma once

#include <string>
#include <string_view>

namespace engine {

/// Conversions between text, which is always UTF-8 in this program, and the bytes of files and servers.
/// fromUtf8() and fromUtf16le() convert such bytes to text, toUtf16le() and toGb2312() convert text to bytes.
/// What can't be converted becomes U+FFFD, or "?" in GB2312.

/// For bytes that should be UTF-8 already: replaces invalid sequences.
std::string fromUtf8(std::string_view bytes);
std::string fromUtf16le(std::string_view bytes);
std::string toUtf16le(std::string_view text);
/// Converts to GB2312 with its extension GBK, since the name GB2312 mostly means both.
std::string toGb2312(std::string_view text);

/// The byte order mark, with which some text files begin. fromUtf8() keeps it, so code that reads such files
/// must remove it.
inline constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
inline std::string_view withoutByteOrderMark(std::string_view text) {
    return text.starts_with(byteOrderMark) ? text.substr(byteOrderMark.size()) : text;
}

/// Any bytes as printable text. fromBase64() skips blanks and line ends, and throws FormatError if the text
/// isn't Base64.
std::string toBase64(std::string_view bytes);
std::string fromBase64(std::string_view text);

/// Hexadecimal text with two digits for each byte: toHex() writes "0aff", toUpperHex() "0AFF". fromHex()
/// reads both, and throws FormatError for any other text.
std::string toHex(std::string_view bytes);
std::string toUpperHex(std::string_view bytes);
std::string fromHex(std::string_view text);

}  // namespace engine
