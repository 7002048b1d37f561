#pragma once

#include "engine/math/Ray.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace engine {

class ContentValue;

/// Triangles that rays can hit, kept in a tree so that a ray is tested against few of them. Several colliders
/// can share one CollisionMesh.
class CollisionMesh {
public:
    /// Every three indices in `triangles` make a triangle, clockwise as seen from its front. Rays hit only
    /// the front. Left-over indices, and triangles with an invalid index or an infinite point, are ignored.
    struct IndexedTriangles {
        std::vector<Vector3> points;
        std::vector<std::int32_t> triangles;
    };
    explicit CollisionMesh(const IndexedTriangles& indexedTriangles);

    Bounds bounds() const { return nodes.empty() ? Bounds() : nodes[0].bounds; }

    /// The distance to the nearest hit, or nothing if it is beyond `maxDistance`. `axisMask` scales all
    /// corners.
    std::optional<float> hitDistance(const Ray& ray, const Vector3& axisMask, float maxDistance) const;

private:
    struct Triangle {
        Vector3 corners[3];
    };
    /// The first child is the next one in `nodes`, the second child has the index `secondChild`. Only a node
    /// without children has triangles.
    struct Node {
        Bounds bounds;
        std::uint32_t secondChild = 0;
        std::uint32_t firstTriangle = 0;
        std::uint32_t triangleCount = 0;
    };

    void buildSubtree(std::uint32_t begin, std::uint32_t end);

    std::vector<Triangle> triangles;
    std::vector<Node> nodes;
};

/// Reads a mesh that is written as {"points": [[x, y, z], …], "triangles": [0, 1, 2, …]}.
void readContent(const ContentValue& content, std::shared_ptr<const CollisionMesh>& mesh);

}  // namespace engine
