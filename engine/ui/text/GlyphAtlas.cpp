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
// When the texture has no room for a new letter, it is enlarged up to this size. After that, it is cleared
// instead, or enlarged further if it was cleared a short time ago.
constexpr int preferredTextureSize = 2048;
constexpr int maxTextureSize = 4096;  // such a texture takes 64 MB
// Empty pixels around each letter. Without them, an enlarged letter would show a bit of its neighbours.
constexpr int gap = 1;
constexpr int whiteAreaSize = 4;

// The texture is cleared at most once in this number of frames, because all letters have to be drawn again
// then. If the letters of a single frame don't fit, some of them aren't drawn.
constexpr std::int64_t minFramesBetweenClears = 600;

Image white(int width, int height) {
    return {width, height, std::vector<std::uint8_t>(static_cast<std::size_t>(width) * height * 4, 255)};
}

/// Returns the shape of a letter's outline: the letter, made wider on all sides. Each pixel gets the highest
/// value of all pixels of the letter within reach.
FontFace::Picture outlined(const FontFace::Picture& letter, const GlyphAtlas::Look& look) {
    const Vector2 reach = look.outline;
    const int across = static_cast<int>(std::ceil(reach.x)), upward = static_cast<int>(std::ceil(reach.y));
    FontFace::Picture wide{.left = letter.left - across,
                           .bottom = letter.bottom - upward,
                           .width = letter.width + 2 * across,
                           .height = letter.height + 2 * upward,
                           .cover = {}};
    wide.cover.resize(static_cast<std::size_t>(wide.width) * wide.height);
    // The outline covers everything up to `reach`, and then fades out within one pixel.
    const auto share = [](float distance, float reach) {
        return std::clamp(reach + 1 - distance, 0.0f, 1.0f);
    };
    for (int y = -upward; y <= upward; ++y)
        for (int x = -across; x <= across; ++x) {
            const Vector2 step(std::abs(x), std::abs(y));
            const float radius = std::min(reach.x, reach.y) + 1;
            const float round = 1 - std::hypot(step.x / (reach.x + 1), step.y / (reach.y + 1));
            const float weight = look.outlineHasSquareCorners
                                     ? share(step.x, reach.x) * share(step.y, reach.y)
                                     : std::clamp(round * radius, 0.0f, 1.0f);
            for (int row = 0; weight > 0 && row < letter.height; ++row) {
                const std::uint8_t* from = &letter.cover[static_cast<std::size_t>(row) * letter.width];
                std::uint8_t* to =
                    &wide.cover[static_cast<std::size_t>(row + y + upward) * wide.width + x + across];
                for (int column = 0; column < letter.width; ++column)
                    to[column] =
                        std::max(to[column], static_cast<std::uint8_t>(from[column] * weight + 0.5f));
            }
        }
    return wide;
}

Image letterImage(const FontFace::Picture& picture) {
    std::vector<std::uint8_t> data;
    data.reserve(picture.cover.size() * 4);
    for (const std::uint8_t cover : picture.cover) data.insert(data.end(), {255, 255, 255, cover});
    return {picture.width, picture.height, std::move(data)};
}

}  // namespace

GlyphAtlas& GlyphAtlas::getInstance() {
    static GlyphAtlas& instance = *new GlyphAtlas;
    return instance;
}

std::size_t GlyphAtlas::Hash::operator()(const Key& key) const {
    std::uint64_t mixed = (key.look ^ std::uint64_t{key.glyph} << 43) * 0x9E3779B97F4A7C15u;
    mixed = (mixed ^ mixed >> 29 ^ key.face) * 0xBF58476D1CE4E5B9u;
    return mixed ^ mixed >> 32;
}

const Handle<Texture>& GlyphAtlas::texture() {
    if (!atlas) begin();
    return atlas;
}

void GlyphAtlas::beginFrame() {
    texture();  // creates the texture again if somebody has destroyed it
    if (hasOverflowed && mayBeCleared()) begin();
}

Vector2 GlyphAtlas::white() {
    texture();
    return Vector2(whiteAreaSize / 2.0f) / static_cast<float>(size);
}

GlyphAtlas::DrawnLetter GlyphAtlas::stamp(const FontFace& face, std::uint32_t glyph, const Look& look) {
    texture();
    Look known = look;  // `look` with rounded values, so that similar texts can use the same letters
    std::uint64_t key = 0;
    const auto roundAndAddToKey = [&key](float& value, float stepsPerUnit, int bits) {
        const float most = static_cast<float>((1 << bits) - 1);
        const float steps = value * stepsPerUnit;
        const auto step = static_cast<std::uint64_t>(steps > 0 ? std::lround(std::min(steps, most)) : 0);
        value = static_cast<float>(step) / stepsPerUnit;
        key = key << bits | step;
    };
    roundAndAddToKey(known.form.size, 64, 20);
    roundAndAddToKey(known.form.moved, stepsPerPixel, 3);
    roundAndAddToKey(known.outline.x, stepsPerPixel, 6);
    roundAndAddToKey(known.outline.y, stepsPerPixel, 6);
    key = key << 3 | look.form.isBold << 2 | look.form.isItalic << 1 | int{look.outlineHasSquareCorners};
    auto found = letters.find({face.number(), glyph, key});
    if (found == letters.end()) {
        const StoredLetter letter = draw(face, glyph, known);
        found = letters.emplace(Key{face.number(), glyph, key}, letter).first;
    }
    const auto& [spot, place] = found->second;
    const float pixel = 1.0f / static_cast<float>(size);
    return {{static_cast<float>(spot.x) * pixel, static_cast<float>(spot.y) * pixel, place.width * pixel,
             place.height * pixel},
            place};
}

GlyphAtlas::StoredLetter GlyphAtlas::draw(const FontFace& face, std::uint32_t glyph, const Look& look) {
    FontFace::Picture picture = face.draw(glyph, look.form);
    if (look.outline != Vector2() && !picture.cover.empty()) picture = outlined(picture, look);
    PixelPosition spot{};
    if (picture.cover.empty() || !findFreeArea(picture.width + 2 * gap, picture.height + 2 * gap, spot))
        return {};
    atlas->replace(spot.x + gap, spot.y + gap, letterImage(picture));
    // The rectangle includes the empty pixels around the letter, so that the letter has soft edges when it
    // stands between two pixels.
    return {spot,
            Rect{static_cast<float>(picture.left - gap), static_cast<float>(picture.bottom - gap),
                 static_cast<float>(picture.width + 2 * gap), static_cast<float>(picture.height + 2 * gap)}};
}

void GlyphAtlas::begin() {
    if (!atlas) {
        size = initialTextureSize;
        atlas = Texture::make(size, size);
        atlas->name("letters");
        atlas->hasMipmaps = false;
    } else {
        atlas->image(Image(size, size));
    }
    letters.clear();
    hasOverflowed = false;
    ++changes;
    beginning = Clock::getInstance().frameCount();
    atlas->replace(0, 0, engine::white(whiteAreaSize, whiteAreaSize));
    next = {whiteAreaSize + gap, 0};
    rowHeight = whiteAreaSize + gap;
}

bool GlyphAtlas::mayBeCleared() const {
    return Clock::getInstance().frameCount() - beginning >= minFramesBetweenClears;
}

bool GlyphAtlas::grow() {
    if (size * 2 > maxTextureSize) return false;
    Image larger(size * 2, size * 2);
    larger.paste(0, 0, atlas->image());
    size *= 2;
    atlas->image(std::move(larger));
    ++changes;
    return true;
}

bool GlyphAtlas::findFreeArea(int width, int height, PixelPosition& spot) {
    if (width > maxTextureSize || height > maxTextureSize) return false;
    while (true) {
        if (next.x + width > size) {
            next = {0, next.y + rowHeight};
            rowHeight = 0;
        }
        if (std::max(width, next.y + height) <= size) break;
        if (size >= preferredTextureSize && mayBeCleared()) {
            begin();
        } else if (!grow()) {
            hasOverflowed = true;
            static bool isOverflowReported = false;
            if (!std::exchange(isOverflowReported, true))
                log::warn("letters: too many at once, some aren't drawn");
            return false;
        }
    }
    spot = next;
    next.x += width;
    rowHeight = std::max(rowHeight, height);
    return true;
}

}  // namespace engine
