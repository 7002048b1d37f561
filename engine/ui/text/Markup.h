#pragma once

#include "engine/math/Colour.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// The result of reading a text that has formatting marks in brackets: its characters without the marks, and
/// their styles.
///
///     [ff8800]Two[-] [b]fat[/b] hens on [url=shop/7]offer[/url]
///
/// Colours can be nested, and "[-]" returns to the outer one. [i], [u] and [s] make characters italic,
/// underlined and struck out. All other brackets are shown as text.
struct FormattedText {
    struct Style {
        std::optional<Colour> colour;  ///< replaces the text's own colour, but not its opacity
        bool isBold = false;
        bool isItalic = false;
        bool isUnderlined = false;
        bool isStrikethrough = false;
        int linkIndex = -1;  ///< index in `links`, -1 for none

        bool operator==(const Style&) const = default;
    };

    std::u32string characters;
    /// The index of each character in the original text, in UTF-16 units.
    std::vector<std::uint32_t> utf16Indices;
    std::vector<std::uint16_t> styleIndices;  ///< the style of each character, as an index in `styles`
    std::vector<Style> styles;
    std::vector<std::string> links;

    static FormattedText read(std::string_view text);
    /// Doesn't look for marks, so all brackets are shown as text.
    static FormattedText plain(std::string_view text);

private:
    FormattedText(std::string_view text, bool hasMarks);
};

}  // namespace engine
