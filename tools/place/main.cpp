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
std::string makeMeshJson(const Place& place, std::size_t modelIndex, const Lightmap& lightmap) {
    const engine::Matrix worldToModel = glm::inverse(place.models[modelIndex].transform);
    std::string points, colours, lightmapUvs, triangles;
    std::size_t pointCount = 0;
    const auto addTuple = [](std::string& list, auto... numbers) {
        if (!list.empty()) list += ',';
        list += '[';
        const std::size_t firstComma = list.size();
        (fmt::format_to(std::back_inserter(list), ",{:.5g}", numbers), ...);
        list.erase(firstComma, 1);
        list += ']';
    };
    for (std::size_t i = 0; i < place.polygons.size(); ++i) {
        const Polygon& polygon = place.polygons[i];
        if (polygon.modelIndex != modelIndex) continue;
        const SurfacePaint& paint = place.paints[polygon.paintIndex];
        for (std::size_t k = 0; k < polygon.corners.size(); ++k) {
            const engine::Vector3 position = engine::transformPoint(worldToModel, polygon.corners[k]);
            addTuple(points, position.x, position.y, position.z);
            const engine::Colour& colour = paint.colour;
            paint.glows ? addTuple(colours, colour.r, colour.g, colour.b, 0.0f)
                        : addTuple(colours, colour.r, colour.g, colour.b);
            addTuple(lightmapUvs, lightmap.uv[i][k].x, lightmap.uv[i][k].y);
            if (k >= 2)
                triangles += fmt::format("{}{},{},{}", triangles.empty() ? "" : ",", pointCount,
                                         pointCount + k - 1, pointCount + k);
        }
        pointCount += polygon.corners.size();
    }
    return fmt::format(R"({{"points":[{}],"colours":[{}],"lightmapUv":[{}],"triangles":[{}]}})", points,
                       colours, lightmapUvs, triangles);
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
        const Lightmap lightmap = Lightmap::bake(place);
        for (std::size_t i = 0; i < place.models.size(); ++i) {
            const std::string basePath = std::string(arguments[2]) + "/" + place.models[i].name;
            engine::files::write(basePath + ".mesh.json", makeMeshJson(place, i, lightmap));
            engine::files::write(basePath + "_light.png", lightmap.pictures[i].encodePng());
        }
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", arguments[1], error.what());
        return 1;
    }
}
