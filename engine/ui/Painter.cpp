#include "engine/ui/Painter.h"

#include "engine/scene/SceneObject.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>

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

float sharpScale(float drawn, float seen, bool isResting) {
    constexpr float smallest = 0.25f, largest = 8;
    seen = std::clamp(seen, smallest, largest);
    if (isResting || drawn <= 0) return seen;
    while (drawn * 1.5f < seen) drawn *= 2;
    return drawn;
}

Painter::Painter(std::vector<Mesh::Vertex>& vertices, const Placement& placement, const PixelGrid& grid,
                 bool isResting)
    : vertices(vertices),
      placement(placement),
      grid(grid),
      scale(grid.scale * (placement.up == axis::up ? 1 : glm::length(placement.up))),
      isAtRest(isResting) {}

void Painter::fitToPixels(const Vector2& place) {
    const bool isStraight = placement.right.y == 0 && placement.up.x == 0;
    if (!isAtRest || !grid.isFlat || !isStraight) return;
    const Vector2 pixel = Vector2(placement.at(place)) * grid.scale + grid.origin;
    // Half a pixel goes up, in spite of small errors on the way, so that neighbours stay neighbours.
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
    for (const Corner& corner : corners) vertices.push_back({placement.at(corner.place), corner.uv, colour});
}

void joinRectangles(Mesh::Shape& shape) {
    const std::size_t wanted = shape.vertices.size() / 4 * 6;
    if (shape.triangles.size() > wanted) shape.triangles.resize(wanted);
    shape.triangles.reserve(wanted);
    for (std::size_t i = shape.triangles.size() / 6; i < wanted / 6; ++i) {
        const auto corner = static_cast<std::uint32_t>(i * 4);
        shape.triangles.insert(shape.triangles.end(),
                               {corner, corner + 1, corner + 2, corner, corner + 2, corner + 3});
    }
}

}  // namespace engine
