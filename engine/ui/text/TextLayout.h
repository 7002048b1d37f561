#pragma once

#include "engine/core/Handle.h"
#include "engine/math/Vector.h"
#include "engine/ui/Font.h"
#include "engine/ui/text/Markup.h"

#include <cstdint>
#include <limits>
#include <memory>
#include <string_view>
#include <vector>

namespace engine {

enum class TextAlignment : std::int32_t { automatic = 0, left = 1, centre = 2, right = 3, justified = 4 };

/// How a text is written, and the space that it has.
struct TextSettings {
    Handle<Font> font;  ///< none: the built-in letters
    int size = 20;
    Vector2 spacing;       ///< more room after each letter, and below each line
    bool hasMarks = true;  ///< see MarkedText

    float width = std::numeric_limits<float>::infinity();
    float height = std::numeric_limits<float>::infinity();
    int lineLimit = 0;  ///< 0: none
    /// A text that is too large is written smaller. Its words are broken only if one couldn't read them
    /// otherwise. When off, the lines that don't fit are left out.
    bool shrinks = false;
    bool endsInDots = true;  ///< where something was left out

    TextAlignment alignment = TextAlignment::left;
    float lift = 0;  ///< where the lines stand if there is more height: 0 at the top, 1 at the bottom
};

/// A text with the place of each letter. Places count from the upper left corner of its space, y upward.
///
/// A line is as high as the letter size plus the line spacing, in every font. Without any spacing, lines
/// stand a little apart if there is room. A line ends at a line feed or where the width ends: after a blank,
/// after any Chinese character, or else within a word. Punctuation stays with the text that it belongs to.
class TextLayout {
public:
    TextLayout(std::string_view text, const TextSettings& settings);

    /// The size of all lines that are shown.
    const Vector2& size() const { return printedSize; }
    /// The size of the letters; less than was asked for when they have shrunk.
    int letterSize() const { return finalSize; }

    struct Letter {
        Vector2 place;  ///< where it begins, on the baseline
        float middle;   ///< y of the middle of its line
        float width;
        std::uint32_t unit;  ///< its index in the text with all marks, in UTF-16 units
        std::uint32_t glyph;
        std::uint16_t look;  ///< index in `styles()`
        std::uint16_t face;  ///< index in `faces()`
    };
    const std::vector<Letter>& letters() const { return shown; }
    const std::vector<MarkedText::Style>& styles() const { return text.styles; }
    const std::vector<std::shared_ptr<const FontFace>>& faces() const { return usedFaces; }

    /// The address of the link at this place; empty where none is.
    const std::string& linkAt(const Vector2& place) const;

private:
    struct Piece;
    struct Lines;

    std::vector<Piece> shape(const TextSettings& settings);
    void endInDots(std::vector<Piece>& pieces, Lines& lines, const TextSettings& settings) const;
    void place(const std::vector<Piece>& pieces, const Lines& lines, const TextSettings& settings);

    MarkedText text;
    std::vector<std::shared_ptr<const FontFace>> usedFaces;  ///< the first is that of the font
    std::vector<Letter> shown;
    Vector2 printedSize;
    int finalSize = 0;
};

}  // namespace engine
