#pragma once

#include "engine/math/Colour.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// A text taken apart: what is shown, and how.
///
///     [ff8800]Two[-] [b]fat[/b] hens on [url=shop/7]offer[/url]
///
/// Colours can lie inside each other; "[-]" goes back to the one before. [i], [u] and [s] slant, underline
/// and strike letters. All other brackets are shown.
struct MarkedText {
    struct Style {
        std::optional<Colour> colour;  ///< in place of the text's own, but with its opacity
        bool isBold = false;
        bool isItalic = false;
        bool isUnderlined = false;
        bool isStruck = false;
        int link = -1;  ///< among `links`

        bool operator==(const Style&) const = default;
    };

    std::u32string characters;         ///< without the marks
    std::vector<std::uint32_t> units;  ///< where each one lies in the text, in UTF-16 units
    std::vector<std::uint16_t> looks;  ///< of each one, among `styles`
    std::vector<Style> styles;
    std::vector<std::string> links;

    static MarkedText read(std::string_view text);
    /// Shows all brackets.
    static MarkedText plain(std::string_view text);

private:
    MarkedText(std::string_view text, bool hasMarks);
};

}  // namespace engine
