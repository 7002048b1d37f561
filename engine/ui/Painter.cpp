#include "engine/ui/Painter.h"

#include "engine/scene/SceneObject.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <map>
#include <set>
#include <utility>

namespace engine {

std::optional<Placement> Placement::of(const SceneObject& object, const SceneObject& space) {
    Placement place;
    for (const SceneObject* inner = &object; inner != &space; inner = inner->parent().get()) {
        if (!inner) return {};
        const Transform& transform = inner->transform();
        if (const Vector3& scale = transform.localScale(); scale != Vector3(1, 1, 1)) {
            place.origin *= scale;
            place.right *= scale;
            place.up *= scale;
        }
        if (const Rotation& rotation = transform.localRotation(); rotation != Rotation()) {
            place.origin = rotation * place.origin;
            place.right = rotation * place.right;
            place.up = rotation * place.up;
        }
        place.origin += transform.localPosition();
    }
    return place;
}

float chooseLetterResolution(float drawn, float seen, bool isWidgetStationary) {
    constexpr float smallest = 0.25f, largest = 8;
    seen = seen > smallest ? std::min(seen, largest) : smallest;  // written so that NaN becomes `smallest`
    if (isWidgetStationary || drawn <= 0) return seen;
    while (drawn * 1.5f < seen) drawn *= 2;
    return drawn;
}

Painter::Painter(std::vector<Mesh::Vertex>& vertices, const Placement& placement, const PixelGrid& grid,
                 bool isWidgetStationary)
    : vertices(vertices),
      placement(placement),
      grid(grid),
      scale(grid.scale * (placement.up == axis::up ? 1 : glm::length(placement.up))),
      ownIsWidgetStationary(isWidgetStationary) {}

void Painter::snapToPixels(const Vector2& place) {
    const bool isUnrotated = placement.right.y == 0 && placement.up.x == 0;
    if (!ownIsWidgetStationary || !grid.isScreenAligned || !isUnrotated) return;
    const Vector2 pixel = Vector2(placement.at(place)) * grid.scale + grid.origin;
    // Half a pixel is always rounded up, even with small calculation errors. Otherwise neighbouring widgets
    // could be rounded in opposite directions.
    const Vector2 nearest(std::floor(pixel.x + 0.51f), std::floor(pixel.y + 0.51f));
    placement.origin += Vector3((nearest - pixel) / grid.scale, 0);
}

void Painter::rectangle(const Rect& place, const Rect& uv, const PackedColour& top,
                        const PackedColour& bottom) {
    const Vector3 lowerLeft = placement.at({place.x, place.y});
    const Vector3 across = placement.right * place.width, upward = placement.up * place.height;
    const float left = uv.x, right = uv.x + uv.width, low = uv.y, high = uv.y + uv.height;
    vertices.insert(vertices.end(), {{lowerLeft, {left, low}, bottom},
                                     {lowerLeft + upward, {left, high}, top},
                                     {lowerLeft + upward + across, {right, high}, top},
                                     {lowerLeft + across, {right, low}, bottom}});
}

void Painter::shape(const Corner (&corners)[4], const PackedColour& colour) {
    PackedColour faded = colour;
    faded.a = 0;
    for (const Corner& corner : corners)
        vertices.push_back({placement.at(corner.place), corner.uv, corner.isTransparent ? faded : colour});
}

void triangulateRectangles(Mesh::Shape& shape) {
    const std::size_t wanted = shape.vertices.size() / 4 * 6;
    if (shape.triangles.size() > wanted) shape.triangles.resize(wanted);
    shape.triangles.reserve(wanted);
    for (std::size_t i = shape.triangles.size() / 6; i < wanted / 6; ++i) {
        const auto corner = static_cast<std::uint32_t>(i * 4);
        shape.triangles.insert(shape.triangles.end(),
                               {corner, corner + 1, corner + 2, corner, corner + 2, corner + 3});
    }
}

void antialiasEdges(Mesh::Shape& shape, float width) {
    const auto count = static_cast<std::uint32_t>(shape.vertices.size());
    // The outer edges of the shape, clockwise. An edge between two triangles isn't an outer one, so it is
    // removed when the second triangle is found.
    std::set<std::pair<std::uint32_t, std::uint32_t>> edges;
    for (std::size_t i = 0; i + 2 < shape.triangles.size(); i += 3) {
        const std::uint32_t* corners = &shape.triangles[i];
        for (int side = 0; side < 3; ++side) {
            const std::uint32_t from = corners[side], to = corners[(side + 1) % 3];
            if (from < count && to < count && edges.erase({to, from}) == 0) edges.emplace(from, to);
        }
    }
    // For each outer corner, the sum of the outward normals of its two edges.
    std::map<std::uint32_t, Vector2> outwardNormals;
    const auto place = [&](std::uint32_t corner) { return Vector2(shape.vertices[corner].position); };
    for (const auto& [from, to] : edges) {
        const Vector2 along = place(to) - place(from);
        const float length = glm::length(along);
        if (!(length > 0)) continue;
        for (const std::uint32_t corner : {from, to})
            outwardNormals[corner] += Vector2(-along.y, along.x) / length;
    }
    std::map<std::uint32_t, std::uint32_t> rim;
    for (const auto& [corner, way] : outwardNormals) {
        rim[corner] = static_cast<std::uint32_t>(shape.vertices.size());
        Mesh::Vertex faded = shape.vertices[corner];
        // The new corner lies so far outside that the rim has its full width, except at very sharp corners.
        faded.position += Vector3(way * (2 * width / std::max(glm::dot(way, way), 0.25f)), 0);
        faded.colour.a = 0;
        shape.vertices.push_back(faded);
    }
    for (const auto& [from, to] : edges)
        if (rim.contains(from) && rim.contains(to))
            shape.triangles.insert(shape.triangles.end(), {from, rim[from], rim[to], from, rim[to], to});
}

}  // namespace engine
