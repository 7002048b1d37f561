#include "engine/app/Files.h"
#include "tools/place/Lightmap.h"
#include "tools/place/Place.h"

#include <fmt/format.h>
#include <glm/matrix.hpp>

#include <cmath>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <iterator>
#include <string>

// Builds a place of the sample game from its description: a mesh, "town.mesh.json", and a lightmap,
// "town_light.png". Each model in the place gets such a pair of files, too. Place.h explains the description.
// It consists of named shapes. The shape with the same name as the file, like "town", is the whole place.

namespace {

/// All surfaces have the same material. If a surface glows, the fourth number of its colour is 0.
std::string makeMeshJson(const Place& place, std::size_t model, const Lightmap& light) {
    const engine::Matrix worldToModel = glm::inverse(place.models[model].standing);
    std::string points, colours, places, triangles;
    std::size_t count = 0;
    const auto add = [](std::string& list, auto... numbers) {
        if (!list.empty()) list += ',';
        list += '[';
        const std::size_t first = list.size();
        (fmt::format_to(std::back_inserter(list), ",{:.5g}", numbers), ...);
        list.erase(first, 1);
        list += ']';
    };
    for (std::size_t i = 0; i < place.polygons.size(); ++i) {
        const Polygon& polygon = place.polygons[i];
        if (polygon.model != model) continue;
        const SurfacePalette& paint = place.paints[polygon.paint];
        for (std::size_t k = 0; k < polygon.corners.size(); ++k) {
            const engine::Vector3 at = engine::transformPoint(worldToModel, polygon.corners[k]);
            add(points, at.x, at.y, at.z);
            const engine::Colour& colour = paint.colour;
            paint.glows ? add(colours, colour.r, colour.g, colour.b, 0.0f)
                        : add(colours, colour.r, colour.g, colour.b);
            add(places, light.uv[i][k].x, light.uv[i][k].y);
            if (k >= 2)
                triangles +=
                    fmt::format("{}{},{},{}", triangles.empty() ? "" : ",", count, count + k - 1, count + k);
        }
        count += polygon.corners.size();
    }
    return fmt::format(R"({{"points":[{}],"colours":[{}],"lightmapUv":[{}],"triangles":[{}]}})", points,
                       colours, places, triangles);
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs(
            "usage: buildplace PLACE FOLDER\n"
            "Builds the town or room that the text file PLACE describes, and writes its meshes and\n"
            "lightmaps into FOLDER.\n",
            stderr);
        return 2;
    }
    try {
        const std::string name = std::filesystem::path(arguments[1]).stem();
        Place place = Place::read(engine::files::readText(arguments[1]), name);
        const Lightmap light = Lightmap::of(place);
        for (std::size_t i = 0; i < place.models.size(); ++i) {
            const std::string built = std::string(arguments[2]) + "/" + place.models[i].name;
            engine::files::write(built + ".mesh.json", makeMeshJson(place, i, light));
            engine::files::write(built + "_light.png", light.pictures[i].encodePng());
        }
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", arguments[1], error.what());
        return 1;
    }
}
