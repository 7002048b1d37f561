#pragma once

#include "engine/image/Image.h"
#include "engine/math/Vector.h"
#include "tools/place/Place.h"

#include <vector>

/// All light that falls on the surfaces of a place: sky, suns, lamps, and what the surfaces reflect once onto
/// each other.
struct Lightmap {
    /// Computes the light, which takes some seconds. The same place always gets the same pictures. Polygons
    /// that can't be seen from outside, like those in the ground, are removed from the place.
    static Lightmap bake(Place& place);

    /// One lightmap for each model. Its colours are half as bright as the light, so that light can be
    /// brighter than white.
    std::vector<engine::Image> pictures;
    /// For each polygon, the positions of its corners in the picture.
    std::vector<std::vector<engine::Vector2>> uv;
};
