#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct FT_FaceRec_;
struct hb_font_t;

namespace engine {

/// The glyphs of one font file: the pictures of characters, and their widths. All lengths except those in
/// RasterOptions and GlyphBitmap are multiples of the font size, so they fit every size. Main thread only.
class FontFace {
public:
    /// Throws a FormatError if `fileBytes` isn't a font file, or if the font can't be scaled.
    explicit FontFace(std::string fileBytes);
    ~FontFace();
    FontFace(const FontFace&) = delete;
    FontFace& operator=(const FontFace&) = delete;

    /// The built-in font, with Latin and Chinese glyphs. It replaces missing fonts, and supplies glyphs
    /// that other fonts lack. Null when its file can't be read, which is logged once.
    static const std::shared_ptr<const FontFace>& builtInFont();

    /// Identifies this FontFace. No other one ever gets the same number.
    std::uint32_t id() const { return ownId; }

    bool hasGlyphFor(char32_t character) const;
    /// How far the baseline lies below the middle of a line.
    float baseline() const { return ownBaseline; }

    struct Glyph {
        std::uint32_t index;         ///< the glyph's index in the font
        std::size_t characterIndex;  ///< index of the first character that the glyph shows
        float advance;               ///< distance to the next glyph
        float xOffset, yOffset;      ///< how far the glyph is moved from its normal position
    };
    /// Appends the glyphs that show these characters side by side.
    void shape(const char32_t* characters, std::size_t count, std::vector<Glyph>& glyphs) const;

    struct RasterOptions {
        float size;                ///< in pixels
        float subpixelOffset = 0;  ///< how far the glyph is moved to the right, less than a pixel
        bool isBold = false;
        bool isItalic = false;
    };
    /// A drawn glyph. `coverage` has a value from 0 to 255 for each pixel, and begins with the lowest row.
    struct GlyphBitmap {
        /// Position of the lower left pixel, counted from the glyph's origin on the baseline.
        int left = 0;
        int bottom = 0;
        int width = 0;
        int height = 0;
        std::vector<std::uint8_t> coverage;
    };
    GlyphBitmap draw(std::uint32_t glyphIndex, const RasterOptions& options) const;

private:
    const std::string bytes;  // `face` and `shaper` read from these bytes
    FT_FaceRec_* face = nullptr;
    hb_font_t* shaper = nullptr;
    std::uint32_t ownId;
    float ownBaseline = 0;
};

}  // namespace engine
