#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

struct FT_FaceRec_;
struct hb_font_t;

namespace engine {

/// The letters of one font file: how wide they are and what they look like. All lengths but those of pictures
/// are in heights of the letters, so they hold for every size. Main thread only.
class FontFace {
public:
    /// Anything but a font that can be scaled is a FormatError.
    explicit FontFace(std::string bytes);
    ~FontFace();
    FontFace(const FontFace&) = delete;
    FontFace& operator=(const FontFace&) = delete;

    /// With Latin and Chinese letters. It stands in for fonts that are missing, and for letters that they
    /// lack. Without its file, which is logged once, this is null and there are no letters.
    static const std::shared_ptr<const FontFace>& builtIn();

    /// Never given to another face.
    std::uint32_t number() const { return ownNumber; }

    bool has(char32_t character) const;
    /// How far the baseline lies below the middle of a line.
    float baseline() const { return ownBaseline; }

    struct Glyph {
        std::uint32_t number;   ///< in the font
        std::size_t character;  ///< the first of those that it shows
        float advance;          ///< from here to the next one
        float right, up;        ///< moved by this from where it would stand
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
