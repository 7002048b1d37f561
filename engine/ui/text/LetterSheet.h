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

/// One texture with every letter that was drawn lately, in each of its sizes. Because all texts use it, they
/// can share draw calls. Main thread only.
class LetterSheet : public Permanent {
public:
    static LetterSheet& getInstance();

    struct Look {
        FontFace::Form form;
        /// How many pixels the letter is wider on each side, with round corners or with square ones.
        Vector2 outline{};
        bool hasFullCorners = false;
    };
    struct Stamp {
        Rect uv;
        Rect place;  ///< in pixels, from where the letter stands on its line; without size for a blank
    };
    /// Draws the letter if it isn't there yet.
    Stamp stamp(const FontFace& face, std::uint32_t glyph, const Look& look);

    /// Called before anything is drawn. Empties the sheet now and then if letters have found no room on it.
    void beginFrame();

    /// The uv of a white area, for lines and surfaces that are drawn together with letters.
    Vector2 white();

    const Handle<Texture>& texture();

    /// A full sheet grows, or is emptied to get rid of letters that nobody sees any more. Both increase this
    /// number, and earlier stamps are invalid then: call stamp() again.
    std::uint32_t version() const { return changes; }

private:
    struct Key {
        std::uint32_t face;
        std::uint32_t glyph;
        std::uint64_t look;
        bool operator==(const Key&) const = default;
    };
    struct Hash {
        std::size_t operator()(const Key& key) const;
    };
    struct Spot {
        int x, y;  ///< on the sheet, in pixels
    };
    struct Letter {
        Spot spot;
        Rect place;
    };

    void begin();
    bool mayBeginAnew() const;
    bool grow();
    bool findRoom(int width, int height, Spot& spot);
    Letter draw(const FontFace& face, std::uint32_t glyph, const Look& look);

    std::unordered_map<Key, Letter, Hash> letters;
    Handle<Texture> sheet;
    int size = 0;
    std::uint32_t changes = 0;
    std::int64_t beginning = 0;  ///< the frame in which the sheet was emptied last
    bool hasOverflowed = false;  ///< since then, letters have found no room

    // Letters stand in rows. Each row is as high as its highest letter.
    Spot next{};
    int rowHeight = 0;
};

}  // namespace engine
