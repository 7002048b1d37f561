#include "engine/render/Mesh.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

std::uint8_t channelToByte(float value) {
    // The comparison is written so that NaN becomes 0.
    return value > 0 ? static_cast<std::uint8_t>(std::min(value, 1.0f) * 255 + 0.5f) : 0;
}

}  // namespace

PackedColour::PackedColour(const Colour& colour)
    : r(channelToByte(colour.r)),
      g(channelToByte(colour.g)),
      b(channelToByte(colour.b)),
      a(channelToByte(colour.a)) {}

void Mesh::Shape::clear() {
    vertices.clear();
    triangles.clear();
    partStarts.clear();
    lightingData.clear();
    weights.clear();
    inverseBindPoses.clear();
}

void Mesh::Shape::addQuadTriangles() {
    const auto first = static_cast<std::uint32_t>(vertices.size()) - 4;
    triangles.insert(triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

void Mesh::Shape::addRectangle(const Rect& rectangle, const Rect& uv, const PackedColour& colour) {
    for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)})
        vertices.push_back(
            {{rectangle.x + corner.x * rectangle.width, rectangle.y + corner.y * rectangle.height, 0},
             {uv.x + corner.x * uv.width, uv.y + corner.y * uv.height},
             colour});
    addQuadTriangles();
}

Mesh::Mesh(std::string name, Shape shape) : Asset(std::move(name)), ownShape(std::move(shape)) {}

Mesh::Shape& Mesh::editShape() {
    areBoundsUpToDate = false;
    isGpuCopyStale = true;
    return ownShape;
}

const Bounds& Mesh::bounds() const {
    if (!areBoundsUpToDate) updateBounds();
    return ownBounds;
}

const std::vector<std::optional<Bounds>>& Mesh::boneBounds() const {
    if (!areBoundsUpToDate) updateBounds();
    return ownBoneBounds;
}

void Mesh::updateBounds() const {
    areBoundsUpToDate = true;
    ownBounds = {};
    if (!ownShape.vertices.empty())
        ownBounds = {ownShape.vertices[0].position, ownShape.vertices[0].position};
    for (const Vertex& vertex : ownShape.vertices) ownBounds.grow(vertex.position);

    ownBoneBounds.assign(ownShape.inverseBindPoses.size(), std::nullopt);
    for (std::size_t i = 0; i < std::min(ownShape.weights.size(), ownShape.vertices.size()); ++i) {
        const Vector3& point = ownShape.vertices[i].position;
        for (std::size_t slot = 0; slot < 4; ++slot) {
            const std::size_t bone = ownShape.weights[i].bones[slot];
            if (ownShape.weights[i].shares[slot] <= 0 || bone >= ownBoneBounds.size()) continue;
            if (!ownBoneBounds[bone]) ownBoneBounds[bone] = Bounds{point, point};
            ownBoneBounds[bone]->grow(point);
        }
    }
}

}  // namespace engine
