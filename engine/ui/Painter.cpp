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
    Placement placement;
    for (const SceneObject* current = &object; current != &space; current = current->parent().get()) {
        if (!current) return {};
        const Transform& transform = current->transform();
        if (const Vector3& scale = transform.localScale(); scale != Vector3(1, 1, 1)) {
            placement.origin *= scale;
            placement.right *= scale;
            placement.up *= scale;
        }
        if (const Rotation& rotation = transform.localRotation(); rotation != Rotation()) {
            placement.origin = rotation * placement.origin;
            placement.right = rotation * placement.right;
            placement.up = rotation * placement.up;
        }
        placement.origin += transform.localPosition();
    }
    return placement;
}

float chooseGlyphResolution(float drawnResolution, float screenResolution, bool isWidgetStationary) {
    constexpr float minResolution = 0.25f, maxResolution = 8;
    screenResolution = screenResolution > minResolution
                           ? std::min(screenResolution, maxResolution)
                           : minResolution;  // written so that NaN becomes `minResolution`
    if (isWidgetStationary || drawnResolution <= 0) return screenResolution;
    while (drawnResolution * 1.5f < screenResolution) drawnResolution *= 2;
    return drawnResolution;
}

Painter::Painter(std::vector<Mesh::Vertex>& vertices, const Placement& placement, const PixelGrid& pixelGrid,
                 bool isWidgetStationary)
    : vertices(vertices),
      placement(placement),
      pixelGrid(pixelGrid),
      ownPixelsPerUnit(pixelGrid.pixelsPerUnit * (placement.up == axis::up ? 1 : glm::length(placement.up))),
      ownIsWidgetStationary(isWidgetStationary) {}

void Painter::snapToPixels(const Vector2& point) {
    const bool isUnrotated = placement.right.y == 0 && placement.up.x == 0;
    if (!ownIsWidgetStationary || !pixelGrid.isScreenAligned || !isUnrotated) return;
    const Vector2 pixelPosition =
        Vector2(placement.pointToAncestor(point)) * pixelGrid.pixelsPerUnit + pixelGrid.subpixelOffset;
    // Half a pixel is always rounded up, even with small calculation errors. Otherwise neighbouring widgets
    // could be rounded in opposite directions.
    const Vector2 nearestCorner(std::floor(pixelPosition.x + 0.51f), std::floor(pixelPosition.y + 0.51f));
    placement.origin += Vector3((nearestCorner - pixelPosition) / pixelGrid.pixelsPerUnit, 0);
}

void Painter::paintRectangle(const Rect& area, const Rect& uv, const PackedColour& topColour,
                             const PackedColour& bottomColour) {
    const Vector3 lowerLeft = placement.pointToAncestor({area.x, area.y});
    const Vector3 widthVector = placement.right * area.width, heightVector = placement.up * area.height;
    const float left = uv.x, right = uv.x + uv.width, low = uv.y, high = uv.y + uv.height;
    vertices.insert(vertices.end(), {{lowerLeft, {left, low}, bottomColour},
                                     {lowerLeft + heightVector, {left, high}, topColour},
                                     {lowerLeft + heightVector + widthVector, {right, high}, topColour},
                                     {lowerLeft + widthVector, {right, low}, bottomColour}});
}

void Painter::paintQuad(const Corner (&corners)[4], const PackedColour& colour) {
    PackedColour transparentColour = colour;
    transparentColour.a = 0;
    for (const Corner& corner : corners)
        vertices.push_back({placement.pointToAncestor(corner.position), corner.uv,
                            corner.isTransparent ? transparentColour : colour});
}

void triangulateRectangles(Mesh::Shape& shape) {
    const std::size_t indexCount = shape.vertices.size() / 4 * 6;
    if (shape.triangles.size() > indexCount) shape.triangles.resize(indexCount);
    shape.triangles.reserve(indexCount);
    for (std::size_t i = shape.triangles.size() / 6; i < indexCount / 6; ++i) {
        const auto corner = static_cast<std::uint32_t>(i * 4);
        shape.triangles.insert(shape.triangles.end(),
                               {corner, corner + 1, corner + 2, corner, corner + 2, corner + 3});
    }
}

void antialiasEdges(Mesh::Shape& shape, float pixelWidth) {
    const auto vertexCount = static_cast<std::uint32_t>(shape.vertices.size());
    // The outer edges of the shape, clockwise. An edge between two triangles isn't an outer one, so it is
    // removed when the second triangle is found.
    std::set<std::pair<std::uint32_t, std::uint32_t>> outerEdges;
    for (std::size_t i = 0; i + 2 < shape.triangles.size(); i += 3) {
        const std::uint32_t* corners = &shape.triangles[i];
        for (int side = 0; side < 3; ++side) {
            const std::uint32_t from = corners[side], to = corners[(side + 1) % 3];
            if (from < vertexCount && to < vertexCount && outerEdges.erase({to, from}) == 0)
                outerEdges.emplace(from, to);
        }
    }
    // For each outer corner, the sum of the outward normals of its two edges.
    std::map<std::uint32_t, Vector2> outwardNormals;
    const auto positionOf = [&](std::uint32_t corner) { return Vector2(shape.vertices[corner].position); };
    for (const auto& [from, to] : outerEdges) {
        const Vector2 edgeVector = positionOf(to) - positionOf(from);
        const float length = glm::length(edgeVector);
        if (!(length > 0)) continue;
        for (const std::uint32_t corner : {from, to})
            outwardNormals[corner] += Vector2(-edgeVector.y, edgeVector.x) / length;
    }
    std::map<std::uint32_t, std::uint32_t> rimVertexByCorner;
    for (const auto& [corner, outwardNormal] : outwardNormals) {
        rimVertexByCorner[corner] = static_cast<std::uint32_t>(shape.vertices.size());
        Mesh::Vertex rimVertex = shape.vertices[corner];
        // The new corner lies so far outside that the rim has its full width, except at very sharp corners.
        rimVertex.position += Vector3(
            outwardNormal * (2 * pixelWidth / std::max(glm::dot(outwardNormal, outwardNormal), 0.25f)), 0);
        rimVertex.colour.a = 0;
        shape.vertices.push_back(rimVertex);
    }
    for (const auto& [from, to] : outerEdges)
        if (rimVertexByCorner.contains(from) && rimVertexByCorner.contains(to))
            shape.triangles.insert(
                shape.triangles.end(),
                {from, rimVertexByCorner[from], rimVertexByCorner[to], from, rimVertexByCorner[to], to});
}

}  // namespace engine
