#include "engine/physics/CollisionMesh.h"

#include "engine/core/Class.h"

#include <glm/geometric.hpp>

#include <algorithm>

namespace engine {

namespace {

std::optional<float> intersectTriangle(const Ray& ray, const Vector3& a, const Vector3& b, const Vector3& c) {
    const Vector3 ab = b - a, ac = c - a;
    const Vector3 normal = glm::cross(ab, ac);
    const float facing = -glm::dot(ray.direction, normal);
    // No hit if the ray comes from behind or is parallel to the triangle, or if the triangle has no area.
    if (!(facing > 0)) return {};
    const Vector3 toOrigin = ray.origin - a;
    const Vector3 originCrossRay = glm::cross(toOrigin, ray.direction);
    const float weightB = glm::dot(ac, originCrossRay), weightC = -glm::dot(ab, originCrossRay);
    // Without this tolerance, rays could slip through between two neighbouring triangles.
    const float tolerance = facing * 1e-6f;
    if (weightB < -tolerance || weightC < -tolerance || weightB + weightC > facing + tolerance) return {};
    const float distance = glm::dot(toOrigin, normal) / facing;
    if (distance < 0) return {};
    return distance;
}

}  // namespace

CollisionMesh::CollisionMesh(const IndexedTriangles& indexedTriangles) {
    const auto& [points, indices] = indexedTriangles;
    const auto isValidPoint = [&indexedTriangles](std::int32_t index) {
        if (index < 0 || static_cast<std::size_t>(index) >= indexedTriangles.points.size()) return false;
        const Vector3& point = indexedTriangles.points[index];
        return point - point == Vector3();  // false for infinite points, which can't be sorted
    };
    for (std::size_t i = 0; i + 3 <= indices.size(); i += 3)
        if (std::all_of(&indices[i], &indices[i] + 3, isValidPoint))
            triangles.push_back({{points[indices[i]], points[indices[i + 1]], points[indices[i + 2]]}});
    if (!triangles.empty()) buildSubtree(0, static_cast<std::uint32_t>(triangles.size()));
}

void CollisionMesh::buildSubtree(std::uint32_t begin, std::uint32_t end) {
    constexpr std::uint32_t maxTrianglesPerLeaf = 4;
    const std::size_t nodeIndex = nodes.size();
    Bounds bounds{triangles[begin].corners[0], triangles[begin].corners[0]};
    for (std::uint32_t i = begin; i < end; ++i)
        for (const Vector3& corner : triangles[i].corners) bounds.grow(corner);
    nodes.push_back({bounds, 0, begin, end - begin});
    if (end - begin <= maxTrianglesPerLeaf) return;

    // Both halves get equally many triangles, so the depth of the tree grows only logarithmically.
    const Vector3 size = bounds.size();
    const int longestAxis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    const auto cornerSumOf = [longestAxis](const Triangle& triangle) {
        return triangle.corners[0][longestAxis] + triangle.corners[1][longestAxis] +
               triangle.corners[2][longestAxis];
    };
    const std::uint32_t middle = begin + (end - begin) / 2;
    std::nth_element(triangles.begin() + begin, triangles.begin() + middle, triangles.begin() + end,
                     [&](const Triangle& a, const Triangle& b) { return cornerSumOf(a) < cornerSumOf(b); });
    nodes[nodeIndex].triangleCount = 0;
    buildSubtree(begin, middle);
    nodes[nodeIndex].secondChild = static_cast<std::uint32_t>(nodes.size());
    buildSubtree(middle, end);
}

std::optional<float> CollisionMesh::hitDistance(const Ray& ray, const Vector3& axisMask,
                                                float maxDistance) const {
    std::optional<float> nearestDistance;
    std::uint32_t pendingNodes[64];  // nodes that are still to be tested; 64 are enough for any tree
    int pendingNodeCount = 0;
    if (!nodes.empty()) pendingNodes[pendingNodeCount++] = 0;
    while (pendingNodeCount > 0) {
        const std::uint32_t nodeIndex = pendingNodes[--pendingNodeCount];
        const Node& node = nodes[nodeIndex];
        const auto overlap = intersectBox(ray, {node.bounds.min * axisMask, node.bounds.max * axisMask});
        if (!overlap || overlap->leave < 0 || overlap->enter > maxDistance) continue;
        for (std::uint32_t i = node.firstTriangle; i < node.firstTriangle + node.triangleCount; ++i) {
            const auto& [a, b, c] = triangles[i].corners;
            const auto distance = intersectTriangle(ray, a * axisMask, b * axisMask, c * axisMask);
            if (distance && *distance <= maxDistance) nearestDistance = maxDistance = *distance;
        }
        if (node.triangleCount == 0) {
            pendingNodes[pendingNodeCount++] = node.secondChild;
            pendingNodes[pendingNodeCount++] = nodeIndex + 1;
        }
    }
    return nearestDistance;
}

void readContent(const ContentValue& content, std::shared_ptr<const CollisionMesh>& mesh) {
    CollisionMesh::IndexedTriangles indexedTriangles;
    Class::of<CollisionMesh::IndexedTriangles>().read(&indexedTriangles, content);
    mesh = std::make_shared<CollisionMesh>(indexedTriangles);
}

}  // namespace engine
