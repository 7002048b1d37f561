#pragma once

#include "engine/math/Colour.h"
#include "engine/math/Matrix.h"
#include "engine/math/Vector.h"

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

/// A flat, convex piece of a surface. Its corners are in clockwise order, as seen from its front.
struct Polygon {
    std::vector<engine::Vector3> corners;
    std::size_t paintIndex = 0;
    std::size_t modelIndex = 0;

    engine::Vector3 normal() const;
};

/// A named colour for surfaces, like "wall".
struct SurfacePaint {
    std::string name;
    engine::Colour colour;
    bool glows = false;  ///< shines by itself, and casts no shadow
};

/// A point light.
struct Lamp {
    engine::Vector3 position;
    engine::Colour colour;
    float strength = 1;
    float reach = 5;
};

/// A distant light with parallel rays, like the sun, the moon, or the glow after sunset.
struct Sun {
    engine::Colour colour;
    float strength = 1;
    float tilt = 45, turn = 0;  ///< how far its light points down and to the side, in degrees
    float angularRadius = 4;    ///< half its width in degrees; a larger sun makes softer shadows
};

/// A part with a mesh and a lightmap of its own: the place itself, or a building in it that players click or
/// that changes.
struct Model {
    std::string name;
    engine::Matrix transform{1};  ///< its position, rotation and size in the place
};

/// A place where heroes stand: its surfaces, and the light that is computed for them beforehand.
///
/// It is read from a text. Indented lines belong to the shape above them. Positions are in metres, x to the
/// right, y up, z away from the viewer. Angles are in degrees. "..." means the same numbers as in the line
/// above.
///
///     colour wall  D8C4A8
///     colour light FFD98A glows
///     shape house
///         box    wall 0 0 0  4 2 3             colour, middle of the bottom, width, height, depth
///         box    wall 0 0 0  4 2 3  0.8        ... and how much of width and depth is left at the top
///         roof   tile 0 2 0  5 2 4  0.5        ... a ridge along x, and how far its ends lean in
///         tube   wall 8  0 0 0  1 3 0.8        sides, middle and radius of the bottom, height, top radius
///         tube   rock 8  0 0 0  1 3 0.8  0.2   ... and how far the corners are moved at random
///         ball   leaf 7  0 1 0  1 1.2 1  0.1   sides, middle, half the size along each axis, random offset
///         disc   sand 8  0 0 0  3  0.2         flat on the ground: sides, middle, radius, random offset
///         mat    rug  0 0 0  2 5               flat on the ground, with four corners: middle, width, depth
///         arch   wall 0 0 0  2 3 0.5  0.3      width, height up to the bend, depth, thickness of the stones
///         arch   wall 0 0 0  2 3 0.5  0.3  5   ... in a wall that is 5 high
///         stairs wall 0 0 0  2 1.5 3  6        six steps that rise along z
///         rope   line 0 3 0  5 3 0  0.6        from one point to another, and how far it hangs down
///         rope   line 0 3 0  5 3 0  0.6  4 lantern     ... with four copies of another shape on it
///         lamp   FFB547 2 6  0 1.5 0           colour, strength, reach, position
///         put    tree 3 0 1  45 1.2 leaf=gold  another shape: position, angle, size, replaced colours
///         model  inn  3 0 1  45 1.2            the same, as a separate model that the game must put there
///         round  9 pillar 0 0 0  8  10 170     nine copies on a circle: middle, radius, first and last angle
///         row    5 post 0 0 0  8 0 0  90       five copies between two points, and their angle
///
/// These lines describe the light:
///
///     sky   26304F F2A66B 0.6     colour above, colour at the horizon, strength
///     sun   FFB070 0.8 12 215 9   colour, strength, tilt, turn, size; there may be several suns
///     near  30                    the distance from the middle within which there are shadows
///     map   1024                  pixels along a side of the lightmap
struct Place {
    /// `shapeName` is the name of the shape that contains the whole place. If the text has a mistake, this
    /// throws an error with its line.
    static Place read(std::string_view text, std::string_view shapeName);

    std::vector<Polygon> polygons;
    std::vector<Lamp> lamps;
    std::vector<SurfacePaint> paints;
    std::vector<Model> models = std::vector<Model>(1);  ///< the first one is the place itself

    engine::Colour zenithColour, horizonColour;
    float skyBrightness = 0.5f;
    std::vector<Sun> suns;
    float shadowDistance = 30;
    int lightmapSize = 1024;
};
