#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct FT_FaceRec_;
struct hb_font_t;

namespace engine {

/// The letters of one font file: how wide they are and what they look like. All lengths except those of
/// pictures are multiples of the font size, so they hold for every size. Main thread only.
class FontFace {
public:
    /// Throws a FormatError for anything but a font that can be scaled.
    explicit FontFace(std::string bytes);
    ~FontFace();
    FontFace(const FontFace&) = delete;
    FontFace& operator=(const FontFace&) = delete;

    /// The built-in font, with Latin and Chinese letters. It replaces missing fonts, and supplies letters
    /// that other fonts lack. Null when its file can't be read, which is logged once.
    static const std::shared_ptr<const FontFace>& builtIn();

    /// Never given to another face.
    std::uint32_t number() const { return ownNumber; }

    bool has(char32_t character) const;
    /// How far the baseline lies below the middle of a line.
    float baseline() const { return ownBaseline; }

    struct Glyph {
        std::uint32_t number;   ///< in the font
        std::size_t character;  ///< index of the first character that it shows
        float advance;          ///< from here to the next one
        float right, up;        ///< offset from where it would stand otherwise
    };
    /// Appends the glyphs that show these characters side by side.
    void shape(const char32_t* characters, std::size_t count, std::vector<Glyph>& glyphs) const;

    struct Form {
        float size;       ///< in pixels
        float moved = 0;  ///< to the right, by a part of a pixel
        bool isBold = false;
        bool isItalic = false;
    };
    /// How much of each pixel a glyph covers, the lowest row first.
    struct Picture {
        int left = 0;  ///< from the place where the glyph stands to its lower left pixel
        int bottom = 0;
        int width = 0;
        int height = 0;
        std::vector<std::uint8_t> cover;
    };
    Picture draw(std::uint32_t glyph, const Form& form) const;

private:
    const std::string bytes;  // the two below read from it
    FT_FaceRec_* face = nullptr;
    hb_font_t* shaper = nullptr;
    std::uint32_t ownNumber;
    float ownBaseline = 0;
};

}  // namespace engine
