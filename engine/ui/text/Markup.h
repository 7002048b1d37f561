#pragma once

#include "engine/math/Colour.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// A text with marks in brackets, taken apart: what is shown, and how.
///
///     [ff8800]Two[-] [b]fat[/b] hens on [url=shop/7]offer[/url]
///
/// Colours can be nested; "[-]" goes back to the outer one. [i], [u] and [s] slant, underline and strike out
/// letters. All other brackets are shown.
struct MarkedText {
    struct Style {
        std::optional<Colour> colour;  ///< replaces the text's own colour, but not its opacity
        bool isBold = false;
        bool isItalic = false;
        bool isUnderlined = false;
        bool isStruck = false;
        int link = -1;  ///< index in `links`, -1 for none

        bool operator==(const Style&) const = default;
    };

    std::u32string characters;         ///< without the marks
    std::vector<std::uint32_t> units;  ///< where each character lies in the text, in UTF-16 units
    std::vector<std::uint16_t> looks;  ///< the style of each character, as an index in `styles`
    std::vector<Style> styles;
    std::vector<std::string> links;

    static MarkedText read(std::string_view text);
    /// Shows all brackets.
    static MarkedText plain(std::string_view text);

private:
    MarkedText(std::string_view text, bool hasMarks);
};

}  // namespace engine
