#include "tools/place/Lightmap.h"

#include "engine/core/Error.h"
#include "tools/place/DepthMap.h"
#include "tools/place/Rays.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <numbers>
#include <utility>

using engine::normalized;
using engine::Vector2;
using engine::Vector3;

namespace {

constexpr float pi = std::numbers::pi_v<float>;

/// The rectangle of a lightmap that belongs to one polygon, with a border of one pixel around the polygon.
struct Part {
    Vector3 origin{}, right{}, up{};
    Vector2 size{};
    std::vector<Vector2> corners{};
    float pixelsPerMetre = 1;
    std::size_t model = 0;
    int x = 0, y = 0, width = 0, height = 0;
};

Part makeLightmapPart(const Polygon& polygon) {
    Part part;
    part.model = polygon.model;
    float longest = 0;
    for (std::size_t i = 0; i < polygon.corners.size(); ++i) {
        const Vector3 edge = polygon.corners[(i + 1) % polygon.corners.size()] - polygon.corners[i];
        if (glm::length(edge) <= longest) continue;
        longest = glm::length(edge);
        part.right = edge / longest;
    }
    part.up = glm::cross(polygon.normal(), part.right);
    Vector2 least(std::numeric_limits<float>::max()), most(std::numeric_limits<float>::lowest());
    for (const Vector3& corner : polygon.corners) {
        const Vector2 flat{glm::dot(corner, part.right), glm::dot(corner, part.up)};
        part.corners.push_back(flat);
        least = glm::min(least, flat);
        most = glm::max(most, flat);
    }
    for (Vector2& corner : part.corners) corner -= least;
    part.size = most - least;
    part.origin = polygon.corners[0] - part.right * part.corners[0].x - part.up * part.corners[0].y;
    return part;
}

/// Places the parts of one model in rows, the highest first. Returns false if they don't fit.
bool arrangeLightmapParts(std::vector<Part>& parts, std::size_t model, int side) {
    std::vector<std::size_t> order;
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (parts[i].model == model) order.push_back(i);
    std::ranges::stable_sort(order, std::ranges::greater(), [&](std::size_t i) { return parts[i].height; });
    int x = 0, y = 0, row = 0;
    for (const std::size_t i : order) {
        Part& part = parts[i];
        if (part.width > side) return false;
        if (x + part.width > side) {
            x = 0;
            y += std::exchange(row, 0);
        }
        part.x = x;
        part.y = y;
        x += part.width;
        row = std::max(row, part.height);
        if (y + row > side) return false;
    }
    return true;
}

/// Gives each polygon a part of the lightmap. The parts have the highest resolution at which all of them fit.
/// Polygons far from the middle of the place get a lower resolution.
std::vector<Part> makeLightmapParts(const Place& place, int side) {
    std::vector<Part> parts;
    std::vector<float> relativeResolutions;
    for (const Polygon& polygon : place.polygons) {
        parts.push_back(makeLightmapPart(polygon));
        float distance = std::numeric_limits<float>::max();
        for (const Vector3& corner : polygon.corners) distance = std::min(distance, glm::length(corner));
        relativeResolutions.push_back(std::min(1.0f, place.near / 2 / std::max(distance, 1.0f)));
    }
    for (float pixelsPerMetre = 64; pixelsPerMetre > 0.2f; pixelsPerMetre *= 0.95f) {
        for (std::size_t i = 0; i < parts.size(); ++i) {
            Part& part = parts[i];
            part.pixelsPerMetre = pixelsPerMetre * relativeResolutions[i];
            part.width = static_cast<int>(std::ceil(part.size.x * part.pixelsPerMetre)) + 2;
            part.height = static_cast<int>(std::ceil(part.size.y * part.pixelsPerMetre)) + 2;
        }
        if (arrangeLightmapParts(parts, 0, side)) return parts;
    }
    throw engine::Error("the lightmap is too small");
}

/// The point of a convex shape that is nearest to `point`.
Vector2 nearest(const std::vector<Vector2>& corners, const Vector2& point) {
    bool isInside = true;
    float least = std::numeric_limits<float>::max();
    Vector2 result = point;
    float around = 0;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vector2 from = corners[i], way = corners[(i + 1) % corners.size()] - from, to = point - from;
        const float side = way.x * to.y - way.y * to.x;
        if (around * side < 0) isInside = false;
        if (side != 0) around = side;
        const float squaredLength = glm::dot(way, way);
        const Vector2 pointOnEdge =
            from + way * (squaredLength > 0 ? std::clamp(glm::dot(to, way) / squaredLength, 0.0f, 1.0f) : 0);
        const Vector2 off = pointOnEdge - point;
        if (glm::dot(off, off) >= least) continue;
        least = glm::dot(off, off);
        result = pointOnEdge;
    }
    return isInside ? point : result;
}

/// The point of a surface that belongs to one pixel of a lightmap.
struct SurfacePoint {
    Vector3 place;
    Vector3 normal;
    Vector3 light{};
    std::uint32_t pixel = 0;
    std::uint32_t polygon = 0;
    float area = 0;
};

class LightmapBaker {
public:
    LightmapBaker(const Place& place, int side)
        : place(place), parts(makeLightmapParts(place, side)), sides{side} {
        // The lightmap of a model has the same resolution as that of the place, and is as small as possible.
        while (sides.size() < place.models.size()) {
            int needed = 16;
            while (!arrangeLightmapParts(parts, sides.size(), needed)) needed += 16;
            sides.push_back(needed);
        }
        for (std::size_t i = 0; i < parts.size(); ++i) addSurfacePoints(i);
        for (const Polygon& polygon : place.polygons) {
            if (place.paints[polygon.paint].glows) continue;
            for (std::size_t i = 1; i + 1 < polygon.corners.size(); ++i)
                casters.insert(casters.end(),
                               {polygon.corners[0], polygon.corners[i], polygon.corners[i + 1]});
        }
    }

    void run() {
        addSkyLight();
        for (const Sun& sun : place.suns) addSunlight(sun);
        for (const Lamp& lamp : place.lamps)
            addLampLight(lamp.place, Vector3(0), rgb(lamp.colour) * lamp.strength, lamp.reach, 0.3f);
        addReflectedLight();
    }

    /// Finds the polygons that can't be seen from any direction.
    std::vector<bool> findHiddenPolygons() {
        constexpr int count = 50;
        for (int i = 0; i < count; ++i) addLightFromDirection(skyDirection(i, count, -1), Vector3(1));
        std::vector<bool> isPolygonHidden(place.polygons.size(), true);
        for (const SurfacePoint& spot : surfacePoints)
            if (spot.light.x > 0.02f) isPolygonHidden[spot.polygon] = false;
        return isPolygonHidden;
    }

    Lightmap finished() const {
        std::vector<std::vector<std::uint8_t>> pictures;
        for (const int side : sides) pictures.emplace_back(static_cast<std::size_t>(side * side) * 4, 128);
        for (const SurfacePoint& spot : surfacePoints) {
            const std::size_t model = parts[spot.polygon].model;
            const auto side = static_cast<std::uint32_t>(sides[model]);
            // Dithering: the rounding changes from pixel to pixel, so that dark areas show no steps.
            const std::uint32_t x = spot.pixel % side, y = spot.pixel / side;
            const float rounding = (static_cast<float>((x * 7 + y * 13) % 16) + 0.5f) / 16;
            // Surfaces close to a lamp keep the colour of its light instead of turning white.
            const float most = std::max({spot.light.x, spot.light.y, spot.light.z});
            const float held = most > 1 ? (1 + 0.6f * (1 - std::exp(1 - most))) / most : 1;
            std::uint8_t* const pixel = &pictures[model][std::size_t{spot.pixel} * 4];
            for (int i = 0; i < 3; ++i)
                pixel[i] = static_cast<std::uint8_t>(spot.light[i] * held * 127.5f + rounding);
        }
        Lightmap result;
        for (std::size_t model = 0; model < sides.size(); ++model) {
            for (std::size_t i = 3; i < pictures[model].size(); i += 4) pictures[model][i] = 255;
            result.pictures.emplace_back(sides[model], sides[model], std::move(pictures[model]));
        }
        for (const Part& part : parts) {
            auto& corners = result.uv.emplace_back();
            for (const Vector2& corner : part.corners)
                corners.push_back((corner * part.pixelsPerMetre + 1.0f +
                                   Vector2(static_cast<float>(part.x), static_cast<float>(part.y))) /
                                  static_cast<float>(sides[part.model]));
        }
        return result;
    }

private:
    void addSurfacePoints(std::size_t index) {
        const Part& part = parts[index];
        const Vector3 normal = place.polygons[index].normal();
        for (int y = 0; y < part.height; ++y)
            for (int x = 0; x < part.width; ++x) {
                // A pixel beside the polygon gets the light of the polygon's nearest point, so that no seam
                // is visible.
                const Vector2 flat =
                    nearest(part.corners, (Vector2(static_cast<float>(x), static_cast<float>(y)) - 0.5f) /
                                              part.pixelsPerMetre);
                surfacePoints.push_back(
                    {.place = part.origin + part.right * flat.x + part.up * flat.y,
                     .normal = normal,
                     .pixel = static_cast<std::uint32_t>((part.y + y) * sides[part.model] + part.x + x),
                     .polygon = static_cast<std::uint32_t>(index),
                     .area = 1 / (part.pixelsPerMetre * part.pixelsPerMetre)});
            }
    }

    /// Adds light from one direction. A surface that faces this direction gets all of `light`.
    void addLightFromDirection(const Vector3& towards, const Vector3& light, int pixels = 512) {
        const DepthMap map = DepthMap::along(-towards, place.near, pixels, casters);
        for (SurfacePoint& spot : surfacePoints)
            if (const float facing = glm::dot(spot.normal, towards); facing > 0)
                spot.light += light * (facing * map.seen(spot.place + spot.normal * lift));
    }

    void addSkyLight() {
        if (!(place.skyBrightness > 0)) return;
        constexpr int count = 90;
        for (int i = 0; i < count; ++i) {
            const Vector3 towards = skyDirection(i, count, 0);
            const Vector3 light =
                glm::mix(rgb(place.horizonColour), rgb(place.zenithColour), std::pow(towards.y, 0.6f));
            addLightFromDirection(towards, light * (place.skyBrightness * 2 / count));
        }
    }

    void addSunlight(const Sun& sun) {
        const bool hasSoftShadows = sun.size > 8;
        const int count = hasSoftShadows ? 40 : 16;
        for (int i = 0; i < count; ++i)
            addLightFromDirection(sunDirection(i, count, sun.tilt, sun.turn, sun.size),
                                  rgb(sun.colour) * (sun.strength / static_cast<float>(count)),
                                  hasSoftShadows ? 512 : 1024);
    }

    /// Adds the light of a lamp. It fades with the distance like that of the engine's own lamps, and
    /// `smallest` makes it weaker close to the lamp. If `normal` isn't 0, the lamp shines only to that side,
    /// like a lit surface.
    void addLampLight(const Vector3& at, const Vector3& normal, const Vector3& light, float reach,
                      float smallest) {
        const bool isOneSided = normal != Vector3(0);
        const DepthMap map = DepthMap::around(at, reach, casters);
        for (SurfacePoint& spot : surfacePoints) {
            const Vector3 way = at - spot.place;
            const float squaredDistance = glm::dot(way, way);
            if (squaredDistance > reach * reach) continue;
            const Vector3 towards = way / std::max(std::sqrt(squaredDistance), 1e-4f);
            float strength = glm::dot(spot.normal, towards);
            if (isOneSided) strength *= -glm::dot(normal, towards);
            if (!(strength > 0) || (isOneSided && glm::dot(normal, towards) > 0)) continue;
            const float end = squaredDistance / (reach * reach), fading = 1 - end * end;
            strength *= fading * fading / (squaredDistance + smallest);
            spot.light += light * (strength * map.seen(spot.place + spot.normal * lift));
        }
    }

    /// Adds the light that surfaces reflect. To save time, only a few chosen spots reflect light, and each of
    /// them reflects the light of many.
    void addReflectedLight() {
        constexpr int count = 100;
        const auto thrown = [&](const SurfacePoint& spot) {
            const SurfacePalette& paint = place.paints[place.polygons[spot.polygon].paint];
            return paint.glows ? Vector3(0) : rgb(paint.colour) * spot.light;
        };
        const auto weight = [&](const SurfacePoint& spot) {
            const Vector3 light = thrown(spot);
            return glm::length(spot.place) > place.near ? 0.0
                                                        : double{light.x + light.y + light.z} * spot.area;
        };
        double all = 0;
        for (const SurfacePoint& spot : surfacePoints) all += weight(spot);
        if (!(all > 0)) return;
        std::vector<std::pair<SurfacePoint, Vector3>> chosen;
        double sum = 0;
        for (const SurfacePoint& spot : surfacePoints) {
            sum += weight(spot);
            if (sum < all * (static_cast<double>(chosen.size()) + 0.5) / count) continue;
            const Vector3 light = thrown(spot);
            chosen.emplace_back(spot,
                                light / (light.x + light.y + light.z) * static_cast<float>(all / count));
        }
        // Each chosen spot reflects the light of a large surface. This number weakens its light nearby, or
        // surfaces close to the spot would be far too bright.
        constexpr float smallest = 14;
        for (const auto& [spot, light] : chosen)
            addLampLight(spot.place + spot.normal * lift, spot.normal, light / pi, place.near / 2, smallest);
    }

    static constexpr float lift = 0.04f;  ///< distance from a surface, so that it casts no shadow on itself

    const Place& place;
    std::vector<Part> parts;
    std::vector<int> sides;  ///< side lengths of the models' lightmaps, in pixels
    std::vector<SurfacePoint> surfacePoints;
    std::vector<Vector3> casters;  ///< three corners for each triangle that casts a shadow
};

}  // namespace

Lightmap Lightmap::of(Place& place) {
    const std::vector<bool> isPolygonHidden =
        LightmapBaker(place, place.lightmapSize / 2).findHiddenPolygons();
    std::size_t index = 0;
    std::erase_if(place.polygons, [&](const Polygon&) { return isPolygonHidden[index++]; });
    LightmapBaker baker(place, place.lightmapSize);
    baker.run();
    return baker.finished();
}
