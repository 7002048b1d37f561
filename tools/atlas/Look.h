#pragma once

#include "engine/math/Colour.h"
#include "engine/math/Vector.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

/// The colours of one material.
struct Paint {
    engine::Colour top, bottom;
    engine::Colour edge;
    engine::Colour ink;  ///< for letters and icons on it
};

/// One bold shape on a field of 24 x 24, y downward.
class Icon {
public:
    static constexpr float fieldSize = 24;

    /// How far outside the icon a place lies; below 0 inside.
    float outside(const engine::Vector2& place) const;

private:
    friend struct Look;

    using Line = std::vector<engine::Vector2>;
    struct Circle {
        engine::Vector2 centre;
        float radius;
    };
    struct Part {
        bool isCut = false;
        float pen = 0;  ///< width of the line; 0 for a filled shape
        std::vector<Line> lines;
        std::vector<Circle> circles;

        float outside(const engine::Vector2& place) const;
    };
    static Part readPart(const std::vector<std::string_view>& words);

    std::vector<Part> parts;
};

/// What all atlases of a game have in common, read from a text that explains itself: sample/art/look.txt.
struct Look {
    std::map<std::string, Paint, std::less<>> colours;
    std::map<std::string, Icon, std::less<>> icons;

    /// What can't be understood is a FormatError.
    static Look read(std::string_view text);

    /// "gold", or "night:60" for 60 % of opacity.
    Paint paint(std::string_view name) const;
};
