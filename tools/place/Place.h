#pragma once

#include "engine/math/Colour.h"
#include "engine/math/Matrix.h"
#include "engine/math/Vector.h"

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

/// A flat piece of a surface, without dents. Its corners go clockwise as seen from its front.
struct Facet {
    std::vector<engine::Vector3> corners;
    std::size_t paint = 0;
    std::size_t model = 0;

    engine::Vector3 normal() const;
};

struct Paint {
    std::string name;
    engine::Colour colour;
    bool glows = false;  ///< shines by itself, and lets the light of lamps through
};

/// Shines from its place on what lies around, as point lights do.
struct Lamp {
    engine::Vector3 place;
    engine::Colour colour;
    float strength = 1;
    float reach = 5;
};

/// So far away that its rays are parallel: a sun, a moon, the glow where the sun has set.
struct Sun {
    engine::Colour colour;
    float strength = 1;
    float tilt = 45, turn = 0;  ///< like the angles of a light in a scene
    float size = 4;             ///< in degrees, half its width: the larger, the softer the shadows
};

/// What has a mesh and a lightmap of its own: the place, and buildings in it that are clicked or change.
struct Model {
    std::string name;
    engine::Matrix standing{1};  ///< in the place
};

/// A place where heroes stand: its surfaces, and the light that is computed for them beforehand.
///
/// It is written as a text. Lines that are indented belong to the shape above them. Places are in metres, x
/// to the right, y up, z away from the viewer; angles in degrees.
///
///     colour wall  D8C4A8
///     colour light FFD98A glows
///     shape house
///         box    wall 0 0 0  4 2 3             colour, foot, width, height, depth
///         box    wall 0 0 0  4 2 3  0.8        ... and how much of that is left at its top
///         roof   tile 0 2 0  5 2 4  0.5        ... a ridge along x, and how far its ends lean in
///         tube   wall 8  0 0 0  1 3 0.8        sides, foot, radius there, height, radius on top
///         tube   rock 8  0 0 0  1 3 0.8  0.2   ... and how far its corners lie out of place
///         ball   leaf 7  0 1 0  1 1.2 1  0.1   sides, middle, half its size along each axis, disorder
///         disc   sand 8  0 0 0  3  0.2         flat on the ground: sides, middle, radius, disorder
///         mat    rug  0 0 0  2 5               ... with four corners: width, depth
///         arch   wall 0 0 0  2 3 0.5  0.3      width and height up to the bend, depth, how strong
///         arch   wall 0 0 0  2 3 0.5  0.3  5   ... in a wall that is 5 high
///         stairs wall 0 0 0  2 1.5 3  6        six steps that rise along z
///         rope   line 0 3 0  5 3 0  0.6        from here to there, and how far it sags
///         rope   line 0 3 0  5 3 0  0.6  4 lantern     ... with four other shapes hanging from it
///         lamp   FFB547 2 6  0 1.5 0           colour, strength, reach, place
///         put    tree 3 0 1  45 1.2 leaf=gold  another shape: place, turn, size, other colours
///         model  inn  3 0 1  45 1.2     the same, as a model of its own, which the game must put there
///         round  9 pillar 0 0 0  8  10 170     nine that look outward: middle, radius, from angle to angle
///         row    5 post 0 0 0  8 0 0  90       five on a line, and their turn
///
/// Lines of their own tell of the light:
///
///     sky   26304F F2A66B 0.6     above, at the horizon, how strong
///     sun   FFB070 0.8 12 215 9   colour, strength, tilt, turn, size: as many as one likes
///     near  30                    how far from the middle there are shadows
///     map   1024                  pixels along a side of the lightmap
struct Place {
    /// The shape of that name is the whole place. Throws when the text can't be read, and says where.
    static Place read(std::string_view text, std::string_view shape);

    std::vector<Facet> facets;
    std::vector<Lamp> lamps;
    std::vector<Paint> paints;
    std::vector<Model> models = std::vector<Model>(1);  ///< the first one is the place itself

    engine::Colour zenith, horizon;
    float skyStrength = 0.5f;
    std::vector<Sun> suns;
    float near = 30;
    int mapSize = 1024;
};
