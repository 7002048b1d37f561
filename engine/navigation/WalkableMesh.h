#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

namespace engine {

struct WalkablePath {
    bool isComplete = false;
    /// The start, each bend and the goal. Only the start when no path leads to the goal.
    std::vector<Vector3> corners;
};

/// The ground on which objects can walk. Scene files define it as triangles. A path can lead from one
/// triangle to another if both have two points in common:
///
///     {"class": "WalkableMesh", "shape": {
///         "points": [[0, 0, 0], [0, 0, 4], [4, 0, 4], [4, 0, 0]], "triangles": [0, 1, 2, 0, 2, 3]}}
///
/// Paths touch the edges and ignore a walker's width, so keep the edges away from walls. Main thread only.
class WalkableMesh final : public Component {
public:
    struct Shape {
        std::vector<Vector3> points;
        std::vector<std::int32_t> triangleIndices;
    };
    const Shape& shape() const { return ownShape; }
    void shape(const Shape& shape);

    // The points that these functions get must lie on a mesh, as seen from above, or up to 0.1 units beside
    // it. The first enabled mesh that fits is used. If it has several floors there, the one that is nearest
    // in height is used.

    static WalkablePath findPath(const Vector3& from, const Vector3& to);
    /// Returns the point of the ground straight above or below this one, or nothing if there is no ground.
    static std::optional<Vector3> findGround(const Vector3& point);

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    static constexpr int noTriangle = -1;
    /// The points of a triangle are in counter-clockwise order, as seen from above.
    struct Triangle {
        std::array<int, 3> pointIndices;
        /// For each point: the triangle on the other side of the edge that begins there.
        std::array<int, 3> neighbours{noTriangle, noTriangle, noTriangle};
    };
    struct MeshPoint {
        int triangleIndex;
        Vector3 point;
    };

    std::optional<MeshPoint> nearestMeshPoint(const Vector3& point) const;
    /// Returns the triangles on a path, including the first and the last one. Empty if there is no path.
    std::vector<int> findTrianglePath(const MeshPoint& from, const MeshPoint& to) const;
    /// Returns the corners of the shortest path through these triangles.
    std::vector<Vector3> findCorners(const std::vector<int>& trianglePath, const Vector3& from,
                                     const Vector3& to) const;

    Shape ownShape;
    std::vector<Triangle> triangles;
};

/// Registers the class WalkableMesh, so that scenes and templates can contain it.
void registerNavigationClasses();

}  // namespace engine
