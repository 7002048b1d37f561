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

/// One texture with every letter that was drawn lately, in each of its sizes, so that all texts of the game
/// are drawn in one go. Main thread only.
class LetterSheet : public Permanent {
public:
    static LetterSheet& getInstance();

    struct Look {
        FontFace::Form form;
        /// By so many pixels it is wider on each side, with round corners or with full ones.
        Vector2 outline{};
        bool hasFullCorners = false;
    };
    struct Stamp {
        Rect uv;
        Rect place;  ///< in pixels, from where the letter stands on its line; without size for a blank
    };
    /// Draws the letter if it isn't there yet.
    Stamp stamp(const FontFace& face, std::uint32_t glyph, const Look& look);

    /// Before anything is drawn: letters for which there was no room get another chance now and then.
    void beginFrame();

    /// In a white area, for lines and surfaces between the letters.
    Vector2 white();

    const Handle<Texture>& texture();

    /// A full sheet grows, or begins anew without letters that nobody sees any more. Either way this
    /// counts on, and whoever keeps places on it has to ask for them again.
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
    std::int64_t beginning = 0;  ///< the frame in which it began anew
    bool hasLost = false;        ///< since then some found no room

    // Letters stand in rows, each as high as its highest one.
    Spot next{};
    int rowHeight = 0;
};

}  // namespace engine
