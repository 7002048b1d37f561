#pragma once

#include "engine/core/Handle.h"
#include "engine/core/Shared.h"
#include "engine/math/Rect.h"
#include "engine/math/Vector.h"
#include "engine/ui/text/FontFace.h"

#include <cstddef>
#include <cstdint>
#include <unordered_map>

namespace engine {

class Texture;

/// One texture that contains every glyph drawn recently, in each of its sizes. Because all texts use this
/// texture, they can share draw calls. Main thread only.
class GlyphAtlas : public Permanent {
public:
    static GlyphAtlas& getInstance();

    /// Glyphs can stand at quarters of a pixel.
    static constexpr float stepsPerPixel = 4;

    struct GlyphStyle {
        FontFace::RasterOptions rasterOptions;
        /// Width of the outline in pixels, at the sides (x) and above and below (y).
        Vector2 outline{};
        bool outlineHasSquareCorners = false;
    };
    struct DrawnGlyph {
        Rect uv;
        /// In pixels, counted from the glyph's origin on the baseline. The size is 0 for a blank, and
        /// for a glyph that has no room on the texture.
        Rect bounds;
    };
    /// Returns where the glyph is in the texture, and draws it first if it isn't there yet.
    DrawnGlyph findOrDrawGlyph(const FontFace& face, std::uint32_t glyphIndex, const GlyphStyle& style);

    /// Called in each frame before anything is drawn. Clears the texture if glyphs had no room on it, unless
    /// it was cleared a short time ago.
    void beginFrame();

    /// The texture coordinates of a white area, for lines and rectangles in the same draw call as glyphs.
    Vector2 whiteUv();

    const Handle<Texture>& texture();

    /// Increases when the texture is enlarged or cleared, which makes earlier results of findOrDrawGlyph()
    /// invalid.
    std::uint32_t version() const { return ownVersion; }

private:
    struct Key {
        std::uint32_t faceId;
        std::uint32_t glyphIndex;
        std::uint64_t packedStyle;
        bool operator==(const Key&) const = default;
    };
    struct Hash {
        std::size_t operator()(const Key& key) const;
    };
    struct PixelPosition {
        int x, y;  ///< in the texture, in pixels
    };
    struct StoredGlyph {
        PixelPosition position;
        Rect bounds;
    };

    /// Creates the texture, or clears it if it exists.
    void reset();
    bool mayBeCleared() const;
    bool grow();
    bool findFreeArea(int width, int height, PixelPosition& position);
    StoredGlyph draw(const FontFace& face, std::uint32_t glyphIndex, const GlyphStyle& style);

    std::unordered_map<Key, StoredGlyph, Hash> glyphs;
    Handle<Texture> ownTexture;
    int textureSize = 0;
    std::uint32_t ownVersion = 0;
    std::int64_t lastClearFrame = 0;
    bool hasOverflowed = false;  ///< glyphs had no room since the texture was last cleared

    // Glyphs stand in rows on the texture. Each row is as high as its highest glyph.
    PixelPosition nextPosition{};
    int rowHeight = 0;
};

}  // namespace engine
