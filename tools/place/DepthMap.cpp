#include "tools/place/DepthMap.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

using engine::Matrix;
using engine::normalized;
using engine::transformPoint;
using engine::Vector3;

namespace {

constexpr float minShadowCasterDistance = 0.3f;
constexpr float noSurface = std::numeric_limits<float>::lowest();

/// Returns a rotation after which `forward` is the z axis.
Matrix viewAlong(const Vector3& forward) {
    const Vector3 referenceAxis = std::abs(forward.y) > 0.9f ? engine::axis::right : engine::axis::up;
    const Vector3 right = normalized(glm::cross(referenceAxis, forward)), up = glm::cross(forward, right);
    return glm::transpose(Matrix({right, 0}, {up, 0}, {forward, 0}, {0, 0, 0, 1}));
}

}  // namespace

DepthMap DepthMap::forParallelLight(const Vector3& ray, float shadowDistance, int resolution,
                                    const std::vector<Vector3>& triangles) {
    DepthMap map;
    map.size = resolution;
    Side& side = map.sides.emplace_back();
    const float scale = static_cast<float>(map.size) / 2 / shadowDistance;
    side.view = Matrix({scale, 0, 0, 0}, {0, scale, 0, 0}, {0, 0, 1, 0},
                       {static_cast<float>(map.size) / 2, static_cast<float>(map.size) / 2, 0, 1}) *
                viewAlong(ray);
    side.reversedDepth.assign(static_cast<std::size_t>(map.size * map.size), noSurface);
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) map.drawTriangle(side, &triangles[i]);
    return map;
}

DepthMap DepthMap::forPointLight(const Vector3& lampPosition, float reach,
                                 const std::vector<Vector3>& triangles) {
    DepthMap map;
    map.size = 128;
    map.isPointLight = true;
    for (const Vector3& forward : {Vector3(1, 0, 0), Vector3(-1, 0, 0), Vector3(0, 1, 0), Vector3(0, -1, 0),
                                   Vector3(0, 0, 1), Vector3(0, 0, -1)}) {
        Matrix view = viewAlong(forward);
        view[3] = view * engine::Vector4(-lampPosition, 1);
        map.sides.push_back(
            {view, std::vector<float>(static_cast<std::size_t>(map.size * map.size), noSurface)});
    }
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
        const Vector3* const corners = &triangles[i];
        const Vector3 boxMin = glm::min(glm::min(corners[0], corners[1]), corners[2]),
                      boxMax = glm::max(glm::max(corners[0], corners[1]), corners[2]);
        if (glm::distance(glm::clamp(lampPosition, boxMin, boxMax), lampPosition) > reach) continue;
        for (Side& side : map.sides) map.drawTriangle(side, corners);
    }
    return map;
}

void DepthMap::drawTriangle(Side& side, const Vector3* corners) const {
    std::array<Vector3, 3> cornersInView;
    for (std::size_t i = 0; i < 3; ++i) cornersInView[i] = transformPoint(side.view, corners[i]);
    if (!isPointLight) {
        for (Vector3& corner : cornersInView) corner.z = -corner.z;
        return fillTriangle(side, cornersInView[0], cornersInView[1], cornersInView[2]);
    }
    // Cuts off the part of the triangle that is behind the lamp or too near to it. That leaves up to four
    // corners.
    std::array<Vector3, 4> clippedCorners;
    std::size_t count = 0;
    const float halfSize = static_cast<float>(size) / 2;
    const auto addCorner = [&](const Vector3& corner) {
        clippedCorners[count++] = {corner.x / corner.z * halfSize + halfSize,
                                   corner.y / corner.z * halfSize + halfSize, 1 / corner.z};
    };
    for (std::size_t i = 0; i < 3; ++i) {
        const Vector3 from = cornersInView[i], to = cornersInView[(i + 1) % 3];
        if (from.z > minShadowCasterDistance) addCorner(from);
        if ((from.z > minShadowCasterDistance) != (to.z > minShadowCasterDistance))
            addCorner(glm::mix(from, to, (minShadowCasterDistance - from.z) / (to.z - from.z)));
    }
    for (std::size_t i = 2; i < count; ++i)
        fillTriangle(side, clippedCorners[0], clippedCorners[i - 1], clippedCorners[i]);
}

void DepthMap::fillTriangle(Side& side, const Vector3& a, const Vector3& b, const Vector3& c) const {
    const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    if (std::abs(area) < 1e-6f) return;
    const auto maxCoordinate = static_cast<float>(size);
    const auto toPixelBound = [maxCoordinate](float coordinate) {
        return static_cast<int>(std::clamp(coordinate, 0.0f, maxCoordinate));
    };
    const int left = toPixelBound(std::min({a.x, b.x, c.x})),
              right = toPixelBound(std::max({a.x, b.x, c.x}) + 1),
              bottom = toPixelBound(std::min({a.y, b.y, c.y})),
              top = toPixelBound(std::max({a.y, b.y, c.y}) + 1);
    // How much the weights of the corners b and c change from one pixel to the next.
    const float bx = (c.y - a.y) / area, by = (a.x - c.x) / area, cx = (a.y - b.y) / area,
                cy = (b.x - a.x) / area;
    for (int y = bottom; y < top; ++y) {
        const float offsetY = static_cast<float>(y) + 0.5f - a.y;
        float* const row = &side.reversedDepth[static_cast<std::size_t>(y * size)];
        for (int x = left; x < right; ++x) {
            const float offsetX = static_cast<float>(x) + 0.5f - a.x;
            const float weightB = offsetX * bx + offsetY * by, weightC = offsetX * cx + offsetY * cy;
            if (weightB < 0 || weightC < 0 || weightB + weightC > 1) continue;
            row[x] = std::max(row[x], a.z + (b.z - a.z) * weightB + (c.z - a.z) * weightC);
        }
    }
}

float DepthMap::lightShareAt(const Vector3& position) const {
    if (!isPointLight) return lightShareOnSide(sides[0], transformPoint(sides[0].view, position));
    for (const Side& side : sides) {
        const Vector3 positionInView = transformPoint(side.view, position);
        if (positionInView.z >= std::abs(positionInView.x) &&
            positionInView.z >= std::abs(positionInView.y) && positionInView.z > 0)
            return lightShareOnSide(side, positionInView);
    }
    return 1;
}

/// Mixes the results of four pixels, so that the edge of a shadow is smooth.
float DepthMap::lightShareOnSide(const Side& side, const Vector3& positionInView) const {
    const float halfSize = static_cast<float>(size) / 2;
    const float x = (isPointLight ? positionInView.x / positionInView.z * halfSize + halfSize
                                  : positionInView.x) -
                    0.5f,
                y = (isPointLight ? positionInView.y / positionInView.z * halfSize + halfSize
                                  : positionInView.y) -
                    0.5f;
    const float reversedDepth =
        isPointLight ? 1 / std::max(positionInView.z * 0.98f - 0.05f, 0.01f) : -positionInView.z + 0.08f;
    const float leftColumn = std::floor(x), lowerRow = std::floor(y);
    const auto lightShareOfPixel = [&](int columnOffset, int rowOffset) {
        int column = static_cast<int>(leftColumn) + columnOffset,
            row = static_cast<int>(lowerRow) + rowOffset;
        if (isPointLight) {  // beyond the edge of this side of the cube, its nearest pixel is used
            column = std::clamp(column, 0, size - 1);
            row = std::clamp(row, 0, size - 1);
        }
        if (column < 0 || row < 0 || column >= size || row >= size) return 1.0f;
        return side.reversedDepth[static_cast<std::size_t>(row * size + column)] > reversedDepth ? 0.0f
                                                                                                 : 1.0f;
    };
    const float horizontalWeight = x - leftColumn, verticalWeight = y - lowerRow;
    return glm::mix(glm::mix(lightShareOfPixel(0, 0), lightShareOfPixel(1, 0), horizontalWeight),
                    glm::mix(lightShareOfPixel(0, 1), lightShareOfPixel(1, 1), horizontalWeight),
                    verticalWeight);
}
