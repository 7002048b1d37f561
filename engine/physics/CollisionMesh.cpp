#include "engine/physics/CollisionMesh.h"

#include "engine/core/Class.h"

#include <glm/geometric.hpp>

#include <algorithm>

namespace engine {

namespace {

std::optional<float> intersectTriangle(const Ray& ray, const Vector3& a, const Vector3& b, const Vector3& c) {
    const Vector3 ab = b - a, ac = c - a;
    const Vector3 front = glm::cross(ab, ac);
    const float facing = -glm::dot(ray.direction, front);
    // No hit if the ray comes from behind or is parallel to the triangle, or if the triangle has no area.
    if (!(facing > 0)) return {};
    const Vector3 toOrigin = ray.origin - a;
    const Vector3 originCrossRay = glm::cross(toOrigin, ray.direction);
    const float weightB = glm::dot(ac, originCrossRay), weightC = -glm::dot(ab, originCrossRay);
    // Without this tolerance, rays could slip through between two neighbouring triangles.
    const float tolerance = facing * 1e-6f;
    if (weightB < -tolerance || weightC < -tolerance || weightB + weightC > facing + tolerance) return {};
    const float distance = glm::dot(toOrigin, front) / facing;
    if (distance < 0) return {};
    return distance;
}

}  // namespace

CollisionMesh::CollisionMesh(const IndexedTriangles& corners) {
    const auto& [points, indices] = corners;
    const auto isValidPoint = [&corners](std::int32_t index) {
        if (index < 0 || static_cast<std::size_t>(index) >= corners.points.size()) return false;
        const Vector3& point = corners.points[index];
        return point - point == Vector3();  // false for infinite points, which can't be sorted
    };
    for (std::size_t i = 0; i + 3 <= indices.size(); i += 3)
        if (std::all_of(&indices[i], &indices[i] + 3, isValidPoint))
            triangles.push_back({{points[indices[i]], points[indices[i + 1]], points[indices[i + 2]]}});
    if (!triangles.empty()) build(0, static_cast<std::uint32_t>(triangles.size()));
}

void CollisionMesh::build(std::uint32_t begin, std::uint32_t end) {
    constexpr std::uint32_t maxTrianglesPerLeaf = 4;
    const std::size_t place = nodes.size();
    Bounds bounds{triangles[begin].corners[0], triangles[begin].corners[0]};
    for (std::uint32_t i = begin; i < end; ++i)
        for (const Vector3& corner : triangles[i].corners) bounds.grow(corner);
    nodes.push_back({bounds, 0, begin, end - begin});
    if (end - begin <= maxTrianglesPerLeaf) return;

    // Both halves get equally many triangles, so the depth of the tree grows only logarithmically.
    const Vector3 size = bounds.size();
    const int side = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    const auto cornerSumOf = [side](const Triangle& triangle) {
        return triangle.corners[0][side] + triangle.corners[1][side] + triangle.corners[2][side];
    };
    const std::uint32_t half = begin + (end - begin) / 2;
    std::nth_element(triangles.begin() + begin, triangles.begin() + half, triangles.begin() + end,
                     [&](const Triangle& a, const Triangle& b) { return cornerSumOf(a) < cornerSumOf(b); });
    nodes[place].triangleCount = 0;
    build(begin, half);
    nodes[place].second = static_cast<std::uint32_t>(nodes.size());
    build(half, end);
}

std::optional<float> CollisionMesh::hit(const Ray& ray, const Vector3& extent, float longest) const {
    std::optional<float> nearest;
    std::uint32_t waiting[64];  // nodes that are still to be tested; 64 are enough for any tree
    int waitingNodeCount = 0;
    if (!nodes.empty()) waiting[waitingNodeCount++] = 0;
    while (waitingNodeCount > 0) {
        const std::uint32_t place = waiting[--waitingNodeCount];
        const Node& node = nodes[place];
        const auto inside = intersectBox(ray, {node.bounds.min * extent, node.bounds.max * extent});
        if (!inside || inside->leave < 0 || inside->enter > longest) continue;
        for (std::uint32_t i = node.firstTriangle; i < node.firstTriangle + node.triangleCount; ++i) {
            const auto& [a, b, c] = triangles[i].corners;
            const auto distance = intersectTriangle(ray, a * extent, b * extent, c * extent);
            if (distance && *distance <= longest) nearest = longest = *distance;
        }
        if (node.triangleCount == 0) {
            waiting[waitingNodeCount++] = node.second;
            waiting[waitingNodeCount++] = place + 1;
        }
    }
    return nearest;
}

void readContent(const ContentValue& content, std::shared_ptr<const CollisionMesh>& mesh) {
    CollisionMesh::IndexedTriangles corners;
    Class::of<CollisionMesh::IndexedTriangles>().read(&corners, content);
    mesh = std::make_shared<CollisionMesh>(corners);
}

}  // namespace engine
