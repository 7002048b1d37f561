#pragma once

#include "engine/math/Ray.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace engine {

class ContentValue;

/// Triangles that rays can hit, sorted so that a ray asks few of them. Made once and shared by all colliders
/// of one shape.
class CollisionMesh {
public:
    /// Three indices make a triangle, clockwise as seen from its front, and only the front is hit. Left-over
    /// indices, and triangles whose indices lead nowhere or to infinity, are passed over.
    struct Corners {
        std::vector<Vector3> points;
        std::vector<std::int32_t> triangles;
    };
    explicit CollisionMesh(const Corners& corners);

    Bounds bounds() const { return nodes.empty() ? Bounds() : nodes[0].bounds; }

    /// The nearest hit in front of the origin. All corners count as multiplied by `extent`.
    std::optional<float> hit(const Ray& ray, const Vector3& extent, float longest) const;

private:
    struct Triangle {
        Vector3 corners[3];
    };
    /// Its children follow: the first one at once, the second one at `second`. One without children has
    /// triangles.
    struct Node {
        Bounds bounds;
        std::uint32_t second = 0;
        std::uint32_t firstTriangle = 0;
        std::uint32_t triangleCount = 0;
    };

    void build(std::uint32_t begin, std::uint32_t end);

    std::vector<Triangle> triangles;
    std::vector<Node> nodes;
};

/// {"points": [[x, y, z], …], "triangles": [0, 1, 2, …]}
void readContent(const ContentValue& content, std::shared_ptr<const CollisionMesh>& mesh);

}  // namespace engine
