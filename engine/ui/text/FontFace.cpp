#include "engine/ui/text/FontFace.h"

#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"

#include <ft2build.h>
#include <hb.h>

#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <cmath>

namespace engine {
namespace {

constexpr float boldExtraWidth = 1.0f / 26;  // a bold glyph is wider by this part of the font size
constexpr float italicSlant = 0.21f;

FT_Library library() {
    static const FT_Library instance = [] {
        FT_Library newLibrary = nullptr;
        if (FT_Init_FreeType(&newLibrary) != 0) throw Error("the font library doesn't start");
        return newLibrary;
    }();
    return instance;
}

}  // namespace

FontFace::FontFace(std::string fileBytes) : bytes(std::move(fileBytes)) {
    static std::uint32_t lastId = 0;
    ownId = ++lastId;
    const auto* data = reinterpret_cast<const FT_Byte*>(bytes.data());
    if (FT_New_Memory_Face(library(), data, static_cast<FT_Long>(bytes.size()), 0, &face) != 0)
        throw FormatError("this is no font");
    if (!FT_IS_SCALABLE(face) || face->units_per_EM == 0) {
        FT_Done_Face(face);
        throw FormatError("this font can't be scaled");
    }
    ownBaseline = static_cast<float>(face->ascender + face->descender) / 2 / face->units_per_EM;

    hb_blob_t* blob = hb_blob_create(bytes.data(), static_cast<unsigned>(bytes.size()),
                                     HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* shaperFace = hb_face_create(blob, 0);
    shaper = hb_font_create(shaperFace);  // its lengths are in the units of the font file
    hb_face_destroy(shaperFace);
    hb_blob_destroy(blob);
}

FontFace::~FontFace() {
    hb_font_destroy(shaper);
    FT_Done_Face(face);
}

const std::shared_ptr<const FontFace>& FontFace::builtInFont() {
    static const std::shared_ptr<const FontFace>& instance = *new std::shared_ptr<const FontFace>([] {
        std::shared_ptr<const FontFace> font;
        runGuarded("built-in font", [&] { font = std::make_shared<FontFace>(files::read(BUILT_IN_FONT)); });
        return font;
    }());
    return instance;
}

bool FontFace::hasGlyphFor(char32_t character) const {
    return FT_Get_Char_Index(face, character) != 0;
}

void FontFace::shape(const char32_t* characters, std::size_t count, std::vector<Glyph>& glyphs) const {
    static hb_buffer_t* const buffer = hb_buffer_create();
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf32(buffer, reinterpret_cast<const std::uint32_t*>(characters), static_cast<int>(count),
                        0, static_cast<int>(count));
    hb_buffer_guess_segment_properties(buffer);
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    // No ligatures: each character gets its own glyph, so that its spacing and position are right.
    static const hb_feature_t features[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, HB_FEATURE_GLOBAL_END},
                                            {HB_TAG('c', 'l', 'i', 'g'), 0, 0, HB_FEATURE_GLOBAL_END}};
    hb_shape(shaper, buffer, features, std::size(features));

    unsigned glyphCount = 0;
    const hb_glyph_info_t* glyphInfos = hb_buffer_get_glyph_infos(buffer, &glyphCount);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &glyphCount);
    const float unit = 1.0f / face->units_per_EM;
    for (unsigned i = 0; i < glyphCount; ++i)
        glyphs.push_back({glyphInfos[i].codepoint, glyphInfos[i].cluster, positions[i].x_advance * unit,
                          positions[i].x_offset * unit, positions[i].y_offset * unit});
}

FontFace::GlyphBitmap FontFace::draw(std::uint32_t glyphIndex, const RasterOptions& options) const {
    GlyphBitmap glyphBitmap;
    const auto size = static_cast<FT_F26Dot6>(std::lround(options.size * 64));
    if (FT_Set_Char_Size(face, size, size, 72, 72) != 0 ||
        // Light hinting aligns only heights with the pixels. Widths stay exact, so that the text looks even.
        FT_Load_Glyph(face, glyphIndex, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0 ||
        face->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
        return glyphBitmap;

    FT_Outline& outline = face->glyph->outline;
    if (options.isBold) {
        const auto extraWidth = static_cast<FT_Pos>(std::lround(options.size * 64 * boldExtraWidth));
        FT_Outline_EmboldenXY(&outline, extraWidth, extraWidth / 2);
        FT_Outline_Translate(&outline, -extraWidth / 2, -extraWidth / 4);
    }
    if (options.isItalic) {
        const FT_Matrix shear{0x10000, static_cast<FT_Fixed>(italicSlant * 0x10000), 0, 0x10000};
        FT_Outline_Transform(&outline, &shear);
    }
    FT_Outline_Translate(&outline, static_cast<FT_Pos>(std::lround(options.subpixelOffset * 64)), 0);
    FT_BBox box;
    FT_Outline_Get_CBox(&outline, &box);
    // If a glyph is larger than this, the font is damaged.
    const FT_Pos maxSize = static_cast<FT_Pos>(options.size * 64) * 8;
    if (box.xMax - box.xMin > maxSize || box.yMax - box.yMin > maxSize ||
        FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL) != 0)
        return glyphBitmap;

    const FT_Bitmap& bitmap = face->glyph->bitmap;
    glyphBitmap.width = static_cast<int>(bitmap.width);
    glyphBitmap.height = static_cast<int>(bitmap.rows);
    glyphBitmap.left = face->glyph->bitmap_left;
    glyphBitmap.bottom = face->glyph->bitmap_top - glyphBitmap.height;
    glyphBitmap.coverage.reserve(bitmap.width * bitmap.rows);
    for (int row = glyphBitmap.height - 1; row >= 0; --row) {
        const unsigned char* pixels = bitmap.buffer + static_cast<std::ptrdiff_t>(row) * bitmap.pitch;
        glyphBitmap.coverage.insert(glyphBitmap.coverage.end(), pixels, pixels + glyphBitmap.width);
    }
    return glyphBitmap;
}

}  // namespace engine
