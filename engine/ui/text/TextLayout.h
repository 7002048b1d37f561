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

/// The font and format of a text, and the room that it has.
struct TextSettings {
    Handle<Font> font;  ///< null: the built-in font
    int size = 20;
    Vector2 spacing;       ///< additional space after each character (x) and below each line (y)
    bool hasMarks = true;  ///< the text has formatting marks, see FormattedText

    float width = std::numeric_limits<float>::infinity();
    float height = std::numeric_limits<float>::infinity();
    int lineLimit = 0;  ///< the greatest number of lines; 0: no limit
    /// If this is true, a text that is too large gets a smaller font size. If this is false, lines that don't
    /// fit are left out.
    bool shrinksToFit = false;
    bool showsEllipsis = true;  ///< a text that doesn't fit ends with "…"

    TextAlignment alignment = TextAlignment::left;
    float verticalAlignment =
        0;  ///< position of a text that doesn't fill the height: 0 at the top, 1 at the bottom
};

/// Calculates the position of each character of a text, counted from the upper left corner, with y upward.
///
/// A line is as high as the font size plus the line spacing, in every font. If no spacing is set, there is a
/// small gap between lines if there is room. A line ends at a line feed or where the width ends: after a
/// blank, before or after any Chinese character, or else within a word. Some punctuation is only separated
/// from its text if the line has no other place to end.
class TextLayout {
public:
    TextLayout(std::string_view sourceText, const TextSettings& settings);

    /// The size of the shown text.
    const Vector2& size() const { return printedSize; }
    /// The font size, which is smaller than TextSettings::size if the text had to shrink.
    int fontSize() const { return ownFontSize; }

    /// A character with the glyph that shows it. Line feeds and formatting marks have no entry.
    struct Character {
        Vector2 position;  ///< the left end of the character, on the baseline
        float lineMiddle;  ///< y of the middle of the character's line
        float width;
        std::uint32_t utf16Index;  ///< the character's index in the text with all marks, in UTF-16 units
        std::uint32_t glyphIndex;
        std::uint16_t styleIndex;  ///< index in `styles()`
        std::uint16_t faceIndex;   ///< index in `faces()`
    };
    const std::vector<Character>& characters() const { return ownCharacters; }
    const std::vector<FormattedText::Style>& styles() const { return text.styles; }
    const std::vector<std::shared_ptr<const FontFace>>& faces() const { return usedFontFaces; }

    /// The address of the link at this position; empty if there is no link.
    const std::string& linkAt(const Vector2& point) const;

private:
    struct ShapedGlyph;
    struct Lines;

    std::vector<ShapedGlyph> shape(const TextSettings& settings);
    void addEllipsis(std::vector<ShapedGlyph>& shapedGlyphs, Lines& lines,
                     const TextSettings& settings) const;
    void placeCharacters(const std::vector<ShapedGlyph>& shapedGlyphs, const Lines& lines,
                         const TextSettings& settings);

    FormattedText text;
    /// The font of the settings, then the built-in one for characters that the first one lacks.
    std::vector<std::shared_ptr<const FontFace>> usedFontFaces;
    std::vector<Character> ownCharacters;
    Vector2 printedSize;
    int ownFontSize = 0;
};

}  // namespace engine
