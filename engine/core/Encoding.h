#pragma once

#include <string>
#include <string_view>

namespace engine {

/// Between text, which is UTF-8 in here, and the bytes of files and servers. from...() reads such bytes as
/// text, to...() writes them. What the other side can't express becomes U+FFFD in text and "?" in bytes.

/// For bytes that should be UTF-8 already: mends broken sequences.
std::string fromUtf8(std::string_view bytes);
std::string fromUtf16le(std::string_view bytes);
std::string toUtf16le(std::string_view text);
/// With its extension GBK, as everybody who says GB2312 uses it.
std::string toGb2312(std::string_view text);

/// The mark that some files begin with. Text that came over the network keeps it, files lose it.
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
