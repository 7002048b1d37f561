#pragma once

#include "engine/image/Image.h"
#include "engine/math/Vector.h"
#include "tools/place/Place.h"

#include <vector>

/// All light that falls on the surfaces of a place: sky, suns, lamps, and what the surfaces reflect once onto
/// each other.
struct Lightmap {
    /// The same picture each time. Takes some seconds. Facets that no light reaches are in the ground or
    /// inside something, where nobody sees them: they are taken out of the place.
    static Lightmap of(Place& place);

    /// One for each model, half as bright as the light is, so that it can be twice as bright as white.
    std::vector<engine::Image> pictures;
    std::vector<std::vector<engine::Vector2>> uv;  ///< for each facet, where its corners lie
};
