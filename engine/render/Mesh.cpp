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
    parts.clear();
    surfaces.clear();
    weights.clear();
    inverseBindPoses.clear();
}

void Mesh::Shape::addQuadTriangles() {
    const auto first = static_cast<std::uint32_t>(vertices.size()) - 4;
    triangles.insert(triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

void Mesh::Shape::addRectangle(const Rect& place, const Rect& uv, const PackedColour& colour) {
    for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)})
        vertices.push_back({{place.x + corner.x * place.width, place.y + corner.y * place.height, 0},
                            {uv.x + corner.x * uv.width, uv.y + corner.y * uv.height},
                            colour});
    addQuadTriangles();
}

Mesh::Mesh(std::string name, Shape shape) : Asset(std::move(name)), content(std::move(shape)) {}

Mesh::Shape& Mesh::change() {
    areBoundsUpToDate = false;
    isGpuCopyStale = true;
    return content;
}

const Bounds& Mesh::bounds() const {
    if (!areBoundsUpToDate) measure();
    return box;
}

const std::vector<std::optional<Bounds>>& Mesh::boneBounds() const {
    if (!areBoundsUpToDate) measure();
    return boneBoxes;
}

void Mesh::measure() const {
    areBoundsUpToDate = true;
    box = {};
    if (!content.vertices.empty()) box = {content.vertices[0].position, content.vertices[0].position};
    for (const Vertex& vertex : content.vertices) box.grow(vertex.position);

    boneBoxes.assign(content.inverseBindPoses.size(), std::nullopt);
    for (std::size_t i = 0; i < std::min(content.weights.size(), content.vertices.size()); ++i) {
        const Vector3& point = content.vertices[i].position;
        for (std::size_t slot = 0; slot < 4; ++slot) {
            const std::size_t bone = content.weights[i].bones[slot];
            if (content.weights[i].shares[slot] <= 0 || bone >= boneBoxes.size()) continue;
            if (!boneBoxes[bone]) boneBoxes[bone] = Bounds{point, point};
            boneBoxes[bone]->grow(point);
        }
    }
}

}  // namespace engine
