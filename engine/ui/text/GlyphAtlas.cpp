#include "engine/ui/text/GlyphAtlas.h"

#include "engine/app/Clock.h"
#include "engine/assets/Asset.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace engine {
namespace {

constexpr int initialTextureSize = 1024;
// When the texture has no room for a new glyph, it is enlarged up to this size. After that, it is cleared
// instead, or enlarged further if it was cleared a short time ago.
constexpr int preferredTextureSize = 2048;
constexpr int maxTextureSize = 4096;  // such a texture takes 64 MB
// Empty pixels around each glyph. Without them, an enlarged glyph would show a bit of its neighbours.
constexpr int glyphPadding = 1;
constexpr int whiteAreaSize = 4;

// The texture is cleared at most once in this number of frames, because all glyphs have to be drawn again
// then. If the glyphs of a single frame don't fit, some of them aren't drawn.
constexpr std::int64_t minFramesBetweenClears = 600;

Image whiteImage(int width, int height) {
    return {width, height, std::vector<std::uint8_t>(static_cast<std::size_t>(width) * height * 4, 255)};
}

/// Returns the shape of a glyph's outline: the glyph, made wider on all sides. Each pixel gets the highest
/// value of all pixels of the glyph within reach.
FontFace::GlyphBitmap outlined(const FontFace::GlyphBitmap& glyph, const GlyphAtlas::GlyphStyle& style) {
    const Vector2 reach = style.outline;
    const int extraColumns = static_cast<int>(std::ceil(reach.x)),
              extraRows = static_cast<int>(std::ceil(reach.y));
    FontFace::GlyphBitmap outlinedGlyph{.left = glyph.left - extraColumns,
                                        .bottom = glyph.bottom - extraRows,
                                        .width = glyph.width + 2 * extraColumns,
                                        .height = glyph.height + 2 * extraRows,
                                        .coverage = {}};
    outlinedGlyph.coverage.resize(static_cast<std::size_t>(outlinedGlyph.width) * outlinedGlyph.height);
    // The outline covers everything up to `reach`, and then fades out within one pixel.
    const auto coverageAt = [](float distance, float reach) {
        return std::clamp(reach + 1 - distance, 0.0f, 1.0f);
    };
    for (int y = -extraRows; y <= extraRows; ++y)
        for (int x = -extraColumns; x <= extraColumns; ++x) {
            const Vector2 distance(std::abs(x), std::abs(y));
            const float radius = std::min(reach.x, reach.y) + 1;
            const float ellipseDepth = 1 - std::hypot(distance.x / (reach.x + 1), distance.y / (reach.y + 1));
            const float weight = style.outlineHasSquareCorners
                                     ? coverageAt(distance.x, reach.x) * coverageAt(distance.y, reach.y)
                                     : std::clamp(ellipseDepth * radius, 0.0f, 1.0f);
            for (int row = 0; weight > 0 && row < glyph.height; ++row) {
                const std::uint8_t* sourceRow = &glyph.coverage[static_cast<std::size_t>(row) * glyph.width];
                std::uint8_t* targetRow =
                    &outlinedGlyph
                         .coverage[static_cast<std::size_t>(row + y + extraRows) * outlinedGlyph.width + x +
                                   extraColumns];
                for (int column = 0; column < glyph.width; ++column)
                    targetRow[column] = std::max(
                        targetRow[column], static_cast<std::uint8_t>(sourceRow[column] * weight + 0.5f));
            }
        }
    return outlinedGlyph;
}

Image glyphImage(const FontFace::GlyphBitmap& bitmap) {
    std::vector<std::uint8_t> data;
    data.reserve(bitmap.coverage.size() * 4);
    for (const std::uint8_t coverage : bitmap.coverage) data.insert(data.end(), {255, 255, 255, coverage});
    return {bitmap.width, bitmap.height, std::move(data)};
}

}  // namespace

GlyphAtlas& GlyphAtlas::getInstance() {
    static GlyphAtlas& instance = *new GlyphAtlas;
    return instance;
}

std::size_t GlyphAtlas::Hash::operator()(const Key& key) const {
    std::uint64_t hash = (key.packedStyle ^ std::uint64_t{key.glyphIndex} << 43) * 0x9E3779B97F4A7C15u;
    hash = (hash ^ hash >> 29 ^ key.faceId) * 0xBF58476D1CE4E5B9u;
    return hash ^ hash >> 32;
}

const Handle<Texture>& GlyphAtlas::texture() {
    if (!ownTexture) reset();
    return ownTexture;
}

void GlyphAtlas::beginFrame() {
    texture();  // creates the texture again if somebody has destroyed it
    if (hasOverflowed && mayBeCleared()) reset();
}

Vector2 GlyphAtlas::whiteUv() {
    texture();
    return Vector2(whiteAreaSize / 2.0f) / static_cast<float>(textureSize);
}

GlyphAtlas::DrawnGlyph GlyphAtlas::findOrDrawGlyph(const FontFace& face, std::uint32_t glyphIndex,
                                                   const GlyphStyle& style) {
    texture();
    // `style` with rounded values, so that similar texts can use the same glyphs
    GlyphStyle roundedStyle = style;
    std::uint64_t packedStyle = 0;
    const auto roundAndAddToKey = [&packedStyle](float& value, float stepsPerUnit, int bits) {
        const float maxSteps = static_cast<float>((1 << bits) - 1);
        const float steps = value * stepsPerUnit;
        const auto roundedSteps =
            static_cast<std::uint64_t>(steps > 0 ? std::lround(std::min(steps, maxSteps)) : 0);
        value = static_cast<float>(roundedSteps) / stepsPerUnit;
        packedStyle = packedStyle << bits | roundedSteps;
    };
    roundAndAddToKey(roundedStyle.rasterOptions.size, 64, 20);
    roundAndAddToKey(roundedStyle.rasterOptions.subpixelOffset, stepsPerPixel, 3);
    roundAndAddToKey(roundedStyle.outline.x, stepsPerPixel, 6);
    roundAndAddToKey(roundedStyle.outline.y, stepsPerPixel, 6);
    packedStyle = packedStyle << 3 | style.rasterOptions.isBold << 2 | style.rasterOptions.isItalic << 1 |
                  int{style.outlineHasSquareCorners};
    auto found = glyphs.find({face.id(), glyphIndex, packedStyle});
    if (found == glyphs.end()) {
        const StoredGlyph glyph = draw(face, glyphIndex, roundedStyle);
        found = glyphs.emplace(Key{face.id(), glyphIndex, packedStyle}, glyph).first;
    }
    const auto& [position, bounds] = found->second;
    const float uvPerPixel = 1.0f / static_cast<float>(textureSize);
    return {{static_cast<float>(position.x) * uvPerPixel, static_cast<float>(position.y) * uvPerPixel,
             bounds.width * uvPerPixel, bounds.height * uvPerPixel},
            bounds};
}

GlyphAtlas::StoredGlyph GlyphAtlas::draw(const FontFace& face, std::uint32_t glyphIndex,
                                         const GlyphStyle& style) {
    FontFace::GlyphBitmap bitmap = face.draw(glyphIndex, style.rasterOptions);
    if (style.outline != Vector2() && !bitmap.coverage.empty()) bitmap = outlined(bitmap, style);
    PixelPosition position{};
    if (bitmap.coverage.empty() ||
        !findFreeArea(bitmap.width + 2 * glyphPadding, bitmap.height + 2 * glyphPadding, position))
        return {};
    ownTexture->replace(position.x + glyphPadding, position.y + glyphPadding, glyphImage(bitmap));
    // The rectangle includes the empty pixels around the glyph, so that the glyph has soft edges when it
    // stands between two pixels.
    return {position, Rect{static_cast<float>(bitmap.left - glyphPadding),
                           static_cast<float>(bitmap.bottom - glyphPadding),
                           static_cast<float>(bitmap.width + 2 * glyphPadding),
                           static_cast<float>(bitmap.height + 2 * glyphPadding)}};
}

void GlyphAtlas::reset() {
    if (!ownTexture) {
        textureSize = initialTextureSize;
        ownTexture = Texture::make(textureSize, textureSize);
        ownTexture->name("letters");
        ownTexture->hasMipmaps = false;
    } else {
        ownTexture->image(Image(textureSize, textureSize));
    }
    glyphs.clear();
    hasOverflowed = false;
    ++ownVersion;
    lastClearFrame = Clock::getInstance().frameCount();
    ownTexture->replace(0, 0, engine::whiteImage(whiteAreaSize, whiteAreaSize));
    nextPosition = {whiteAreaSize + glyphPadding, 0};
    rowHeight = whiteAreaSize + glyphPadding;
}

bool GlyphAtlas::mayBeCleared() const {
    return Clock::getInstance().frameCount() - lastClearFrame >= minFramesBetweenClears;
}

bool GlyphAtlas::grow() {
    if (textureSize * 2 > maxTextureSize) return false;
    Image largerImage(textureSize * 2, textureSize * 2);
    largerImage.paste(0, 0, ownTexture->image());
    textureSize *= 2;
    ownTexture->image(std::move(largerImage));
    ++ownVersion;
    return true;
}

bool GlyphAtlas::findFreeArea(int width, int height, PixelPosition& position) {
    if (width > maxTextureSize || height > maxTextureSize) return false;
    while (true) {
        if (nextPosition.x + width > textureSize) {
            nextPosition = {0, nextPosition.y + rowHeight};
            rowHeight = 0;
        }
        if (std::max(width, nextPosition.y + height) <= textureSize) break;
        if (textureSize >= preferredTextureSize && mayBeCleared()) {
            reset();
        } else if (!grow()) {
            hasOverflowed = true;
            static bool isOverflowReported = false;
            if (!std::exchange(isOverflowReported, true))
                log::warn("letters: too many at once, some aren't drawn");
            return false;
        }
    }
    position = nextPosition;
    nextPosition.x += width;
    rowHeight = std::max(rowHeight, height);
    return true;
}

}  // namespace engine
