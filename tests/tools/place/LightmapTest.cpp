#include "engine/core/Error.h"
#include "tools/place/Lightmap.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <string>

namespace {

using engine::Colour;

/// Reads a place and computes its lightmap. The sky is black: only suns and lamps in the text give light.
struct PlaceWithLightmap {
    explicit PlaceWithLightmap(const std::string& text)
        : place(Place::read(
              "sky 000000 000000 0\nmap 128\ncolour white FFFFFF\ncolour lit FFFFFF glows\n" + text, "yard")),
          lightmap(Lightmap::bake(place)) {}

    /// The light in the middle of the polygon that has this corner.
    Colour lightOfPolygonWithCorner(const engine::Vector3& corner) const {
        const auto matchingPolygon = std::ranges::find_if(place.polygons, [&](const Polygon& polygon) {
            return std::ranges::count(polygon.corners, corner) > 0;
        });
        if (matchingPolygon == place.polygons.end()) throw engine::Error("no polygon has this corner");
        const auto& lightmapCorners =
            lightmap.uv[static_cast<std::size_t>(matchingPolygon - place.polygons.begin())];
        engine::Vector2 middle(0);
        for (const engine::Vector2& lightmapCorner : lightmapCorners)
            middle += lightmapCorner / static_cast<float>(lightmapCorners.size());
        const engine::Image& picture = lightmap.pictures[matchingPolygon->modelIndex];
        const auto pictureWidth = static_cast<float>(picture.width());
        return picture.pixel(static_cast<int>(middle.x * pictureWidth),
                             static_cast<int>(middle.y * pictureWidth));
    }

    Place place;
    Lightmap lightmap;
};

TEST(Lightmap, aLightmapIsDarkWhereObjectsBlockTheSun) {
    const PlaceWithLightmap yard(
        "sun FF8000 0.8 90 0 1\nshape yard\n mat white 0 0 0 1 1\n mat white 4 0 0 1 1\n"
        " box white 4 1 0 3 0.2 3\n");
    EXPECT_NEAR(yard.lightOfPolygonWithCorner({0.5f, 0, 0.5f}).r, 0.4f, 0.02f)
        << "the lightmap should store half the brightness, to leave room for brighter light";
    EXPECT_NEAR(yard.lightOfPolygonWithCorner({0.5f, 0, 0.5f}).g, 0.2f, 0.02f);
    EXPECT_LT(yard.lightOfPolygonWithCorner({4.5f, 0, 0.5f}).r, 0.03f);
}

TEST(Lightmap, lampsShineThroughTheirGlassButNotThroughWalls) {
    const PlaceWithLightmap yard(
        "shape yard\n tube lit 6 0 0.8 0 0.5 0.4 0.5\n lamp FFFFFF 1 6 0 1 0\n"
        " mat white 0 0 0 0.2 0.2\n mat white 2 0 0 0.2 0.2\n mat white -2 0 0 0.2 0.2\n"
        " box white -1 0 0 0.2 2 2\n");
    const float brightnessBelowLamp = yard.lightOfPolygonWithCorner({0.1f, 0, 0.1f}).r,
                brightnessBesideLamp = yard.lightOfPolygonWithCorner({2.1f, 0, 0.1f}).r;
    EXPECT_GT(brightnessBelowLamp, 0.3f);
    EXPECT_GT(brightnessBesideLamp, 0.02f);
    EXPECT_LT(brightnessBesideLamp, brightnessBelowLamp / 4);
    EXPECT_LT(yard.lightOfPolygonWithCorner({-2.1f, 0, 0.1f}).r, 0.01f);
}

TEST(Lightmap, eachModelHasItsOwnLightmapWithTheShadowsOfOthers) {
    const PlaceWithLightmap yard(
        "sun FFFFFF 0.8 90 0 1\nshape step\n box white 0 0 0 1 1 1\nshape roof\n box white 0 3 0 2 0.2 2\n"
        "shape yard\n put step 0 0 0\n model roof 4 0 0\n model step 4 0 0 90 0.5\n mat white 4 0 4 1 1\n");
    EXPECT_NEAR(yard.lightOfPolygonWithCorner({0.5f, 1, 0.5f}).r, 0.4f, 0.02f);
    EXPECT_LT(yard.lightOfPolygonWithCorner({4.25f, 0.5f, 0.25f}).r, 0.03f)
        << "another model should cast its shadow here";
    EXPECT_NEAR(yard.lightOfPolygonWithCorner({4.5f, 0, 4.5f}).r, 0.4f, 0.02f);
    ASSERT_EQ(yard.place.models.size(), 3u);
    EXPECT_EQ(yard.place.models[2].name, "step");
    EXPECT_EQ(engine::transformPoint(yard.place.models[2].transform, {0, 1, 0}), engine::Vector3(4, 0.5f, 0));
    EXPECT_LT(yard.lightmap.pictures[2].width(), yard.lightmap.pictures[0].width());
}

TEST(Lightmap, hiddenSurfacesAreLeftOutOfTheLightmap) {
    const PlaceWithLightmap yard(
        "sun FFFFFF 1 90 0 1\nshape yard\n box white 0 0 0 2 2 2\n box white 0 0.5 0 1 1 1\n");
    EXPECT_EQ(yard.place.polygons.size(), 6u) << "the polygons of the inner box should be removed";
    EXPECT_EQ(yard.lightmap.uv.size(), 6u);
}

TEST(Lightmap, theSamePlaceAlwaysGetsTheSameLightmap) {
    const std::string text =
        "sun FFFFFF 1 40 30 9\nshape yard\n ball white 7 0 1 0 1 1 1 0.2\n mat white 0 0 0 6 6\n";
    EXPECT_EQ(PlaceWithLightmap(text).lightmap.pictures[0].data(),
              PlaceWithLightmap(text).lightmap.pictures[0].data());
}

TEST(Place, errorsInAPlaceFileReportTheLineNumber) {
    try {
        Place::read("colour white FFFFFF\nshape yard\n box red 0 0 0 1 1 1\n", "yard");
        FAIL();
    } catch (const engine::FormatError& error) {
        EXPECT_THAT(error.what(), testing::HasSubstr("line 3: there is no colour \"red\""));
    }
}

}  // namespace
