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
struct LightmapPart {
    Vector3 origin{}, right{}, up{};
    Vector2 size{};
    std::vector<Vector2> corners{};
    float pixelsPerMetre = 1;
    std::size_t modelIndex = 0;
    int x = 0, y = 0, width = 0, height = 0;
};

LightmapPart makeLightmapPart(const Polygon& polygon) {
    LightmapPart part;
    part.modelIndex = polygon.modelIndex;
    float longest = 0;
    for (std::size_t i = 0; i < polygon.corners.size(); ++i) {
        const Vector3 edge = polygon.corners[(i + 1) % polygon.corners.size()] - polygon.corners[i];
        if (glm::length(edge) <= longest) continue;
        longest = glm::length(edge);
        part.right = edge / longest;
    }
    part.up = glm::cross(polygon.normal(), part.right);
    Vector2 lowerCorner(std::numeric_limits<float>::max()), upperCorner(std::numeric_limits<float>::lowest());
    for (const Vector3& corner : polygon.corners) {
        const Vector2 planePosition{glm::dot(corner, part.right), glm::dot(corner, part.up)};
        part.corners.push_back(planePosition);
        lowerCorner = glm::min(lowerCorner, planePosition);
        upperCorner = glm::max(upperCorner, planePosition);
    }
    for (Vector2& corner : part.corners) corner -= lowerCorner;
    part.size = upperCorner - lowerCorner;
    part.origin = polygon.corners[0] - part.right * part.corners[0].x - part.up * part.corners[0].y;
    return part;
}

/// Places the parts of one model in rows, the highest first. Returns false if they don't fit.
bool arrangeLightmapParts(std::vector<LightmapPart>& parts, std::size_t modelIndex, int sideLength) {
    std::vector<std::size_t> order;
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (parts[i].modelIndex == modelIndex) order.push_back(i);
    std::ranges::stable_sort(order, std::ranges::greater(), [&](std::size_t i) { return parts[i].height; });
    int x = 0, y = 0, rowHeight = 0;
    for (const std::size_t i : order) {
        LightmapPart& part = parts[i];
        if (part.width > sideLength) return false;
        if (x + part.width > sideLength) {
            x = 0;
            y += std::exchange(rowHeight, 0);
        }
        part.x = x;
        part.y = y;
        x += part.width;
        rowHeight = std::max(rowHeight, part.height);
        if (y + rowHeight > sideLength) return false;
    }
    return true;
}

/// Gives each polygon a part of the lightmap. The parts have the highest resolution at which those of the
/// place itself fit. Polygons far from the middle of the place get a lower resolution.
std::vector<LightmapPart> makeLightmapParts(const Place& place, int sideLength) {
    std::vector<LightmapPart> parts;
    std::vector<float> relativeResolutions;
    for (const Polygon& polygon : place.polygons) {
        parts.push_back(makeLightmapPart(polygon));
        float distance = std::numeric_limits<float>::max();
        for (const Vector3& corner : polygon.corners) distance = std::min(distance, glm::length(corner));
        relativeResolutions.push_back(std::min(1.0f, place.shadowDistance / 2 / std::max(distance, 1.0f)));
    }
    for (float pixelsPerMetre = 64; pixelsPerMetre > 0.2f; pixelsPerMetre *= 0.95f) {
        for (std::size_t i = 0; i < parts.size(); ++i) {
            LightmapPart& part = parts[i];
            part.pixelsPerMetre = pixelsPerMetre * relativeResolutions[i];
            part.width = static_cast<int>(std::ceil(part.size.x * part.pixelsPerMetre)) + 2;
            part.height = static_cast<int>(std::ceil(part.size.y * part.pixelsPerMetre)) + 2;
        }
        if (arrangeLightmapParts(parts, 0, sideLength)) return parts;
    }
    throw engine::Error("the lightmap is too small");
}

/// The point of a convex shape that is nearest to `point`.
Vector2 nearestPointOfShape(const std::vector<Vector2>& corners, const Vector2& point) {
    bool isInside = true;
    float minSquaredDistance = std::numeric_limits<float>::max();
    Vector2 result = point;
    float windingSign = 0;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const Vector2 from = corners[i], edge = corners[(i + 1) % corners.size()] - from,
                      toPoint = point - from;
        const float crossProduct = edge.x * toPoint.y - edge.y * toPoint.x;
        if (windingSign * crossProduct < 0) isInside = false;
        if (crossProduct != 0) windingSign = crossProduct;
        const float squaredLength = glm::dot(edge, edge);
        const Vector2 pointOnEdge =
            from +
            edge * (squaredLength > 0 ? std::clamp(glm::dot(toPoint, edge) / squaredLength, 0.0f, 1.0f) : 0);
        const Vector2 offset = pointOnEdge - point;
        if (glm::dot(offset, offset) >= minSquaredDistance) continue;
        minSquaredDistance = glm::dot(offset, offset);
        result = pointOnEdge;
    }
    return isInside ? point : result;
}

/// The point of a surface that belongs to one pixel of a lightmap.
struct SurfacePoint {
    Vector3 position;
    Vector3 normal;
    Vector3 light{};
    std::uint32_t pixel = 0;
    std::uint32_t polygon = 0;
    float area = 0;
};

class LightmapBaker {
public:
    LightmapBaker(const Place& place, int sideLength)
        : place(place), parts(makeLightmapParts(place, sideLength)), sideLengths{sideLength} {
        // The lightmap of a model has the same resolution as that of the place, and is as small as possible.
        while (sideLengths.size() < place.models.size()) {
            int neededLength = 16;
            while (!arrangeLightmapParts(parts, sideLengths.size(), neededLength)) neededLength += 16;
            sideLengths.push_back(neededLength);
        }
        for (std::size_t i = 0; i < parts.size(); ++i) addSurfacePoints(i);
        for (const Polygon& polygon : place.polygons) {
            if (place.paints[polygon.paintIndex].glows) continue;
            for (std::size_t i = 1; i + 1 < polygon.corners.size(); ++i)
                shadowCasters.insert(shadowCasters.end(),
                                     {polygon.corners[0], polygon.corners[i], polygon.corners[i + 1]});
        }
    }

    void computeLight() {
        addSkyLight();
        for (const Sun& sun : place.suns) addSunlight(sun);
        for (const Lamp& lamp : place.lamps)
            addLampLight(lamp.position, Vector3(0), rgb(lamp.colour) * lamp.strength, lamp.reach, 0.3f);
        addReflectedLight();
    }

    /// Finds the polygons that can't be seen from any direction.
    std::vector<bool> findHiddenPolygons() {
        constexpr int count = 50;
        for (int i = 0; i < count; ++i) addLightFromDirection(skyDirection(i, count, -1), Vector3(1));
        std::vector<bool> isPolygonHidden(place.polygons.size(), true);
        for (const SurfacePoint& point : surfacePoints)
            if (point.light.x > 0.02f) isPolygonHidden[point.polygon] = false;
        return isPolygonHidden;
    }

    Lightmap makeLightmap() const {
        std::vector<std::vector<std::uint8_t>> pictures;
        for (const int sideLength : sideLengths)
            pictures.emplace_back(static_cast<std::size_t>(sideLength * sideLength) * 4, 128);
        for (const SurfacePoint& point : surfacePoints) {
            const std::size_t modelIndex = parts[point.polygon].modelIndex;
            const auto sideLength = static_cast<std::uint32_t>(sideLengths[modelIndex]);
            // Dithering: the rounding changes from pixel to pixel, so that dark areas show no steps.
            const std::uint32_t x = point.pixel % sideLength, y = point.pixel / sideLength;
            const float rounding = (static_cast<float>((x * 7 + y * 13) % 16) + 0.5f) / 16;
            // Surfaces close to a lamp keep the colour of its light instead of turning white.
            const float brightestChannel = std::max({point.light.x, point.light.y, point.light.z});
            const float colourScale =
                brightestChannel > 1 ? (1 + 0.6f * (1 - std::exp(1 - brightestChannel))) / brightestChannel
                                     : 1;
            std::uint8_t* const pixel = &pictures[modelIndex][std::size_t{point.pixel} * 4];
            for (int i = 0; i < 3; ++i)
                pixel[i] = static_cast<std::uint8_t>(point.light[i] * colourScale * 127.5f + rounding);
        }
        Lightmap result;
        for (std::size_t modelIndex = 0; modelIndex < sideLengths.size(); ++modelIndex) {
            for (std::size_t i = 3; i < pictures[modelIndex].size(); i += 4) pictures[modelIndex][i] = 255;
            result.pictures.emplace_back(sideLengths[modelIndex], sideLengths[modelIndex],
                                         std::move(pictures[modelIndex]));
        }
        for (const LightmapPart& part : parts) {
            auto& corners = result.uv.emplace_back();
            for (const Vector2& corner : part.corners)
                corners.push_back((corner * part.pixelsPerMetre + 1.0f +
                                   Vector2(static_cast<float>(part.x), static_cast<float>(part.y))) /
                                  static_cast<float>(sideLengths[part.modelIndex]));
        }
        return result;
    }

private:
    void addSurfacePoints(std::size_t index) {
        const LightmapPart& part = parts[index];
        const Vector3 normal = place.polygons[index].normal();
        for (int y = 0; y < part.height; ++y)
            for (int x = 0; x < part.width; ++x) {
                // A pixel beside the polygon gets the light of the polygon's nearest point, so that no seam
                // is visible.
                const Vector2 planePosition = nearestPointOfShape(
                    part.corners,
                    (Vector2(static_cast<float>(x), static_cast<float>(y)) - 0.5f) / part.pixelsPerMetre);
                surfacePoints.push_back(
                    {.position = part.origin + part.right * planePosition.x + part.up * planePosition.y,
                     .normal = normal,
                     .pixel =
                         static_cast<std::uint32_t>((part.y + y) * sideLengths[part.modelIndex] + part.x + x),
                     .polygon = static_cast<std::uint32_t>(index),
                     .area = 1 / (part.pixelsPerMetre * part.pixelsPerMetre)});
            }
    }

    /// Adds light from one direction. A surface that faces this direction gets all of `light`.
    void addLightFromDirection(const Vector3& directionToLight, const Vector3& light, int resolution = 512) {
        const DepthMap map =
            DepthMap::forParallelLight(-directionToLight, place.shadowDistance, resolution, shadowCasters);
        for (SurfacePoint& point : surfacePoints)
            if (const float facing = glm::dot(point.normal, directionToLight); facing > 0)
                point.light +=
                    light * (facing * map.lightShareAt(point.position + point.normal * shadowRayOffset));
    }

    void addSkyLight() {
        if (!(place.skyBrightness > 0)) return;
        constexpr int count = 90;
        for (int i = 0; i < count; ++i) {
            const Vector3 directionToLight = skyDirection(i, count, 0);
            const Vector3 light = glm::mix(rgb(place.horizonColour), rgb(place.zenithColour),
                                           std::pow(directionToLight.y, 0.6f));
            addLightFromDirection(directionToLight, light * (place.skyBrightness * 2 / count));
        }
    }

    void addSunlight(const Sun& sun) {
        const bool hasSoftShadows = sun.angularRadius > 8;
        const int count = hasSoftShadows ? 40 : 16;
        for (int i = 0; i < count; ++i)
            addLightFromDirection(sunDirection(i, count, sun.tilt, sun.turn, sun.angularRadius),
                                  rgb(sun.colour) * (sun.strength / static_cast<float>(count)),
                                  hasSoftShadows ? 512 : 1024);
    }

    /// Adds the light of a lamp. It fades with the distance like that of the engine's own lamps, and
    /// `softening` makes it weaker close to the lamp. If `normal` isn't 0, the lamp shines only to that side,
    /// like a lit surface.
    void addLampLight(const Vector3& lampPosition, const Vector3& normal, const Vector3& light, float reach,
                      float softening) {
        const bool isOneSided = normal != Vector3(0);
        const DepthMap map = DepthMap::forPointLight(lampPosition, reach, shadowCasters);
        for (SurfacePoint& point : surfacePoints) {
            const Vector3 toLamp = lampPosition - point.position;
            const float squaredDistance = glm::dot(toLamp, toLamp);
            if (squaredDistance > reach * reach) continue;
            const Vector3 directionToLamp = toLamp / std::max(std::sqrt(squaredDistance), 1e-4f);
            float strength = glm::dot(point.normal, directionToLamp);
            if (isOneSided) strength *= -glm::dot(normal, directionToLamp);
            if (!(strength > 0) || (isOneSided && glm::dot(normal, directionToLamp) > 0)) continue;
            const float squaredRatio = squaredDistance / (reach * reach),
                        fading = 1 - squaredRatio * squaredRatio;
            strength *= fading * fading / (squaredDistance + softening);
            point.light +=
                light * (strength * map.lightShareAt(point.position + point.normal * shadowRayOffset));
        }
    }

    /// Adds the light that surfaces reflect. To save time, only a few chosen spots reflect light, and each of
    /// them reflects the light of many.
    void addReflectedLight() {
        constexpr int count = 100;
        const auto reflectedLight = [&](const SurfacePoint& point) {
            const SurfacePaint& paint = place.paints[place.polygons[point.polygon].paintIndex];
            return paint.glows ? Vector3(0) : rgb(paint.colour) * point.light;
        };
        const auto weight = [&](const SurfacePoint& point) {
            const Vector3 light = reflectedLight(point);
            return glm::length(point.position) > place.shadowDistance
                       ? 0.0
                       : double{light.x + light.y + light.z} * point.area;
        };
        double totalWeight = 0;
        for (const SurfacePoint& point : surfacePoints) totalWeight += weight(point);
        if (!(totalWeight > 0)) return;
        std::vector<std::pair<SurfacePoint, Vector3>> reflectors;
        double sum = 0;
        for (const SurfacePoint& point : surfacePoints) {
            sum += weight(point);
            if (sum < totalWeight * (static_cast<double>(reflectors.size()) + 0.5) / count) continue;
            const Vector3 light = reflectedLight(point);
            reflectors.emplace_back(
                point, light / (light.x + light.y + light.z) * static_cast<float>(totalWeight / count));
        }
        // Each chosen spot reflects the light of a large surface. This number weakens its light nearby, or
        // surfaces close to the spot would be far too bright.
        constexpr float softening = 14;
        for (const auto& [point, light] : reflectors)
            addLampLight(point.position + point.normal * shadowRayOffset, point.normal, light / pi,
                         place.shadowDistance / 2, softening);
    }

    static constexpr float shadowRayOffset =
        0.04f;  ///< distance from a surface, so that it casts no shadow on itself

    const Place& place;
    std::vector<LightmapPart> parts;
    std::vector<int> sideLengths;  ///< side lengths of the models' lightmaps, in pixels
    std::vector<SurfacePoint> surfacePoints;
    std::vector<Vector3> shadowCasters;  ///< three corners for each triangle that casts a shadow
};

}  // namespace

Lightmap Lightmap::bake(Place& place) {
    const std::vector<bool> isPolygonHidden =
        LightmapBaker(place, place.lightmapSize / 2).findHiddenPolygons();
    std::size_t index = 0;
    std::erase_if(place.polygons, [&](const Polygon&) { return isPolygonHidden[index++]; });
    LightmapBaker baker(place, place.lightmapSize);
    baker.computeLight();
    return baker.makeLightmap();
}
