#pragma once

#include "engine/math/Colour.h"
#include "engine/math/Vector.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

/// The palette of one kind of surface, like gold.
struct SurfacePalette {
    engine::Colour top, bottom;
    engine::Colour edge;
    engine::Colour ink;  ///< for letters and icons on the surface
};

/// A simple symbol on a square of 24 x 24 units, y downward.
class Icon {
public:
    static constexpr float gridSize = 24;

    /// The distance from this position to the icon. It is negative inside the icon.
    float signedDistanceTo(const engine::Vector2& position) const;

private:
    friend struct Look;

    using Polyline = std::vector<engine::Vector2>;
    struct Circle {
        engine::Vector2 centre;
        float radius;
    };
    struct Part {
        bool isCutOut = false;
        float lineWidth = 0;  ///< 0 if the shape is filled
        std::vector<Polyline> lines;
        std::vector<Circle> circles;

        float signedDistanceTo(const engine::Vector2& position) const;
    };
    static Part readPart(const std::vector<std::string_view>& words);

    std::vector<Part> parts;
};

/// The colours and icons that all atlases of a game share. They are read from a text like
/// sample/art/look.txt, whose comments explain it.
struct Look {
    std::map<std::string, SurfacePalette, std::less<>> palettes;
    std::map<std::string, Icon, std::less<>> icons;

    /// Throws a FormatError if something in the text is wrong.
    static Look read(std::string_view text);

    /// The colours with this name, like "gold". "night:60" are the colours "night" with an opacity of 60 %,
    /// except for the ink.
    SurfacePalette findSurfacePalette(std::string_view name) const;
};
