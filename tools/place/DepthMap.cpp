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
constexpr float nothing = std::numeric_limits<float>::lowest();

/// Returns a rotation after which `forward` is the z axis.
Matrix viewAlong(const Vector3& forward) {
    const Vector3 other = std::abs(forward.y) > 0.9f ? engine::axis::right : engine::axis::up;
    const Vector3 right = normalized(glm::cross(other, forward)), up = glm::cross(forward, right);
    return glm::transpose(Matrix({right, 0}, {up, 0}, {forward, 0}, {0, 0, 0, 1}));
}

}  // namespace

DepthMap DepthMap::along(const Vector3& ray, float near, int pixels, const std::vector<Vector3>& triangles) {
    DepthMap map;
    map.size = pixels;
    Side& side = map.sides.emplace_back();
    const float scale = static_cast<float>(map.size) / 2 / near;
    side.view = Matrix({scale, 0, 0, 0}, {0, scale, 0, 0}, {0, 0, 1, 0},
                       {static_cast<float>(map.size) / 2, static_cast<float>(map.size) / 2, 0, 1}) *
                viewAlong(ray);
    side.reversedDepth.assign(static_cast<std::size_t>(map.size * map.size), nothing);
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) map.draw(side, &triangles[i]);
    return map;
}

DepthMap DepthMap::around(const Vector3& place, float reach, const std::vector<Vector3>& triangles) {
    DepthMap map;
    map.size = 128;
    map.isPointLight = true;
    for (const Vector3& forward : {Vector3(1, 0, 0), Vector3(-1, 0, 0), Vector3(0, 1, 0), Vector3(0, -1, 0),
                                   Vector3(0, 0, 1), Vector3(0, 0, -1)}) {
        Matrix view = viewAlong(forward);
        view[3] = view * engine::Vector4(-place, 1);
        map.sides.push_back(
            {view, std::vector<float>(static_cast<std::size_t>(map.size * map.size), nothing)});
    }
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
        const Vector3* const corners = &triangles[i];
        const Vector3 least = glm::min(glm::min(corners[0], corners[1]), corners[2]),
                      most = glm::max(glm::max(corners[0], corners[1]), corners[2]);
        if (glm::distance(glm::clamp(place, least, most), place) > reach) continue;
        for (Side& side : map.sides) map.draw(side, corners);
    }
    return map;
}

void DepthMap::draw(Side& side, const Vector3* corners) const {
    std::array<Vector3, 3> at;
    for (std::size_t i = 0; i < 3; ++i) at[i] = transformPoint(side.view, corners[i]);
    if (!isPointLight) {
        for (Vector3& corner : at) corner.z = -corner.z;
        return fill(side, at[0], at[1], at[2]);
    }
    // Cuts off the part of the triangle that is behind the lamp or too near to it. That leaves up to four
    // corners.
    std::array<Vector3, 4> kept;
    std::size_t count = 0;
    const float half = static_cast<float>(size) / 2;
    const auto keep = [&](const Vector3& corner) {
        kept[count++] = {corner.x / corner.z * half + half, corner.y / corner.z * half + half, 1 / corner.z};
    };
    for (std::size_t i = 0; i < 3; ++i) {
        const Vector3 from = at[i], to = at[(i + 1) % 3];
        if (from.z > minShadowCasterDistance) keep(from);
        if ((from.z > minShadowCasterDistance) != (to.z > minShadowCasterDistance))
            keep(glm::mix(from, to, (minShadowCasterDistance - from.z) / (to.z - from.z)));
    }
    for (std::size_t i = 2; i < count; ++i) fill(side, kept[0], kept[i - 1], kept[i]);
}

void DepthMap::fill(Side& side, const Vector3& a, const Vector3& b, const Vector3& c) const {
    const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    if (std::abs(area) < 1e-6f) return;
    const auto edge = static_cast<float>(size);
    const auto bound = [edge](float place) { return static_cast<int>(std::clamp(place, 0.0f, edge)); };
    const int left = bound(std::min({a.x, b.x, c.x})), right = bound(std::max({a.x, b.x, c.x}) + 1),
              low = bound(std::min({a.y, b.y, c.y})), high = bound(std::max({a.y, b.y, c.y}) + 1);
    // How much the weights of the corners b and c change from one pixel to the next.
    const float bx = (c.y - a.y) / area, by = (a.x - c.x) / area, cx = (a.y - b.y) / area,
                cy = (b.x - a.x) / area;
    for (int y = low; y < high; ++y) {
        const float down = static_cast<float>(y) + 0.5f - a.y;
        float* const row = &side.reversedDepth[static_cast<std::size_t>(y * size)];
        for (int x = left; x < right; ++x) {
            const float along = static_cast<float>(x) + 0.5f - a.x;
            const float weightB = along * bx + down * by, weightC = along * cx + down * cy;
            if (weightB < 0 || weightC < 0 || weightB + weightC > 1) continue;
            row[x] = std::max(row[x], a.z + (b.z - a.z) * weightB + (c.z - a.z) * weightC);
        }
    }
}

float DepthMap::seen(const Vector3& place) const {
    if (!isPointLight) return lightShareOnSide(sides[0], transformPoint(sides[0].view, place));
    for (const Side& side : sides) {
        const Vector3 at = transformPoint(side.view, place);
        if (at.z >= std::abs(at.x) && at.z >= std::abs(at.y) && at.z > 0) return lightShareOnSide(side, at);
    }
    return 1;
}

/// Mixes the results of four pixels, so that the edge of a shadow is smooth.
float DepthMap::lightShareOnSide(const Side& side, const Vector3& at) const {
    const float half = static_cast<float>(size) / 2;
    const float x = (isPointLight ? at.x / at.z * half + half : at.x) - 0.5f,
                y = (isPointLight ? at.y / at.z * half + half : at.y) - 0.5f;
    const float reversedDepth = isPointLight ? 1 / std::max(at.z * 0.98f - 0.05f, 0.01f) : -at.z + 0.08f;
    const float left = std::floor(x), low = std::floor(y);
    const auto lit = [&](int right, int up) {
        int column = static_cast<int>(left) + right, row = static_cast<int>(low) + up;
        if (isPointLight) {  // beyond the edge of this side of the cube, its nearest pixel is used
            column = std::clamp(column, 0, size - 1);
            row = std::clamp(row, 0, size - 1);
        }
        if (column < 0 || row < 0 || column >= size || row >= size) return 1.0f;
        return side.reversedDepth[static_cast<std::size_t>(row * size + column)] > reversedDepth ? 0.0f
                                                                                                 : 1.0f;
    };
    const float right = x - left, up = y - low;
    return glm::mix(glm::mix(lit(0, 0), lit(1, 0), right), glm::mix(lit(0, 1), lit(1, 1), right), up);
}
