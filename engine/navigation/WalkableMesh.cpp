#include "engine/navigation/WalkableMesh.h"

#include "engine/core/Class.h"
#include "engine/scene/Transform.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <map>
#include <queue>
#include <utility>

namespace engine {
namespace {

std::vector<Handle<WalkableMesh>>& enabledMeshes() {
    static auto& meshes = *new std::vector<Handle<WalkableMesh>>;
    return meshes;
}

/// Above 0 if c lies to the left of the line from a to b, as seen from above.
float twiceSignedArea(const Vector3& a, const Vector3& b, const Vector3& c) {
    return (b.x - a.x) * (c.z - a.z) - (b.z - a.z) * (c.x - a.x);
}

float horizontalDistance(const Vector3& a, const Vector3& b) {
    return glm::length(Vector2(a.x - b.x, a.z - b.z));
}

/// The point between `from` and `to` that is nearest to `point`, as seen from above.
Vector3 nearestOnLine(const Vector3& from, const Vector3& to, const Vector3& point) {
    const Vector2 lineVector(to.x - from.x, to.z - from.z);
    const float squaredLength = glm::dot(lineVector, lineVector);
    if (squaredLength <= 0) return from;
    const float fraction = glm::dot(lineVector, Vector2(point.x - from.x, point.z - from.z)) / squaredLength;
    return glm::mix(from, to, std::clamp(fraction, 0.0f, 1.0f));
}

}  // namespace

void WalkableMesh::shape(const Shape& shape) {
    ownShape = shape;
    triangles.clear();
    const std::vector<Vector3>& points = ownShape.points;
    // Key: the points of an edge. Value: a triangle with this edge, and the edge's number in the triangle.
    std::map<std::pair<int, int>, std::pair<int, int>> edges;
    for (std::size_t i = 0; i + 2 < shape.triangleIndices.size(); i += 3) {
        Triangle triangle{
            {shape.triangleIndices[i], shape.triangleIndices[i + 1], shape.triangleIndices[i + 2]}};
        auto& [a, b, c] = triangle.pointIndices;
        const auto isValidPoint = [&](int pointIndex) {
            return pointIndex >= 0 && std::cmp_less(pointIndex, points.size());
        };
        if (!isValidPoint(a) || !isValidPoint(b) || !isValidPoint(c)) continue;
        const float area = twiceSignedArea(points[a], points[b], points[c]);
        if (area < 0) std::swap(b, c);
        if (area == 0 || !std::isfinite(area)) continue;

        const int triangleIndex = static_cast<int>(triangles.size());
        triangles.push_back(triangle);
        for (int edge = 0; edge < 3; ++edge) {
            const int from = triangle.pointIndices[edge], to = triangle.pointIndices[(edge + 1) % 3];
            const auto sharedEdge = edges.find({to, from});
            if (sharedEdge == edges.end()) {
                edges[{from, to}] = {triangleIndex, edge};
                continue;
            }
            const auto [neighbour, neighbourEdge] = sharedEdge->second;
            triangles[triangleIndex].neighbours[edge] = neighbour;
            triangles[neighbour].neighbours[neighbourEdge] = triangleIndex;
            edges.erase(sharedEdge);  // a third triangle at this edge gets no neighbour
        }
    }
}

void WalkableMesh::onEnabled() {
    enabledMeshes().emplace_back(this);
}

void WalkableMesh::onDisabled() {
    std::erase_if(enabledMeshes(),
                  [this](const Handle<WalkableMesh>& mesh) { return !mesh || mesh == this; });
}

std::optional<Vector3> WalkableMesh::findGround(const Vector3& point) {
    for (const Handle<WalkableMesh>& mesh : enabledMeshes())
        if (const auto ground =
                mesh ? mesh->nearestMeshPoint(mesh->transform().pointToLocal(point)) : std::nullopt)
            return mesh->transform().pointToWorld(ground->point);
    return std::nullopt;
}

WalkablePath WalkableMesh::findPath(const Vector3& from, const Vector3& to) {
    for (const Handle<WalkableMesh>& mesh : enabledMeshes()) {
        if (!mesh) continue;
        const Transform& transform = mesh->transform();
        const auto start = mesh->nearestMeshPoint(transform.pointToLocal(from));
        const auto goal = mesh->nearestMeshPoint(transform.pointToLocal(to));
        if (!start || !goal) continue;
        const std::vector<int> trianglePath = mesh->findTrianglePath(*start, *goal);
        if (trianglePath.empty()) continue;
        WalkablePath path{true, mesh->findCorners(trianglePath, start->point, goal->point)};
        for (Vector3& corner : path.corners) corner = transform.pointToWorld(corner);
        return path;
    }
    return {false, {from}};
}

std::optional<WalkableMesh::MeshPoint> WalkableMesh::nearestMeshPoint(const Vector3& point) const {
    constexpr float edgeTolerance = 0.1f;
    std::optional<MeshPoint> nearest;
    // Distances of the nearest triangle so far, in order of importance: horizontal, vertical.
    std::pair leastDistance(edgeTolerance, std::numeric_limits<float>::max());
    for (std::size_t i = 0; i < triangles.size(); ++i) {
        const auto corner = [&](int number) {
            return ownShape.points[triangles[i].pointIndices[number % 3]];
        };
        const float area = twiceSignedArea(corner(0), corner(1), corner(2));
        Vector3 candidate{};
        bool isInside = true;
        for (int edge = 0; edge < 3; ++edge) {
            const float weight = twiceSignedArea(corner(edge), corner(edge + 1), point) / area;
            isInside = isInside && weight >= 0;
            candidate += corner(edge + 2) * weight;
        }
        if (!isInside) {
            candidate = nearestOnLine(corner(0), corner(1), point);
            for (int edge = 1; edge < 3; ++edge) {
                const Vector3 edgePoint = nearestOnLine(corner(edge), corner(edge + 1), point);
                if (horizontalDistance(edgePoint, point) < horizontalDistance(candidate, point))
                    candidate = edgePoint;
            }
        }
        const std::pair distance(isInside ? 0 : horizontalDistance(candidate, point),
                                 std::abs(candidate.y - point.y));
        if (!(distance < leastDistance)) continue;  // also skips a distance of NaN
        leastDistance = distance;
        nearest = {static_cast<int>(i), candidate};
    }
    return nearest;
}

std::vector<int> WalkableMesh::findTrianglePath(const MeshPoint& from, const MeshPoint& to) const {
    // An A* search through the middles of the edges. It starts at the goal, so that each `next` leads there.
    struct SearchNode {
        float pathLength = std::numeric_limits<float>::max();
        Vector3 position{};
        int next = noTriangle;
    };
    std::vector<SearchNode> nodes(triangles.size());
    using Candidate = std::pair<float, int>;
    std::priority_queue<Candidate, std::vector<Candidate>, std::greater<>> openSet;
    nodes[to.triangleIndex] = {0, to.point, noTriangle};
    openSet.emplace(0.0f, to.triangleIndex);
    while (!openSet.empty()) {
        const int current = openSet.top().second;
        openSet.pop();
        if (current == from.triangleIndex) break;
        const Triangle& triangle = triangles[current];
        for (int edge = 0; edge < 3; ++edge) {
            const int neighbour = triangle.neighbours[edge];
            if (neighbour == noTriangle) continue;
            const Vector3 middle = (ownShape.points[triangle.pointIndices[edge]] +
                                    ownShape.points[triangle.pointIndices[(edge + 1) % 3]]) *
                                   0.5f;
            const float length = nodes[current].pathLength + glm::distance(nodes[current].position, middle);
            if (length >= nodes[neighbour].pathLength) continue;
            nodes[neighbour] = {length, middle, current};
            openSet.emplace(length + glm::distance(middle, from.point), neighbour);
        }
    }
    std::vector<int> trianglePath;
    if (from.triangleIndex != to.triangleIndex && nodes[from.triangleIndex].next == noTriangle)
        return trianglePath;
    for (int current = from.triangleIndex; current != noTriangle; current = nodes[current].next)
        trianglePath.push_back(current);
    return trianglePath;
}

std::vector<Vector3> WalkableMesh::findCorners(const std::vector<int>& trianglePath, const Vector3& from,
                                               const Vector3& to) const {
    // An edge between two triangles of the path. `left` and `right` are its ends, seen in walking direction.
    struct Gate {
        Vector3 left, right;
    };
    std::vector<Gate> gates;
    for (std::size_t i = 0; i + 1 < trianglePath.size(); ++i) {
        const Triangle& triangle = triangles[trianglePath[i]];
        const auto edge =
            std::ranges::find(triangle.neighbours, trianglePath[i + 1]) - triangle.neighbours.begin();
        const Gate gate{ownShape.points[triangle.pointIndices[(edge + 1) % 3]],
                        ownShape.points[triangle.pointIndices[edge]]};
        // A gate on which the path starts is skipped: the algorithm below needs gates that lie ahead.
        const bool startsOnGate =
            gates.empty() && horizontalDistance(nearestOnLine(gate.left, gate.right, from), from) < 1e-4f;
        if (!startsOnGate) gates.push_back(gate);
    }
    gates.push_back({to, to});

    // This is the funnel algorithm. A straight line from the last corner passes through all gates so far if
    // it stays between the two points in `funnel`. If the next gate lies outside, the path bends at one of
    // these points.
    std::vector<Vector3> corners{from};
    Gate funnel{from, from};
    std::size_t leftGateIndex = 0, rightGateIndex = 0;
    const auto addCorner = [&](const Vector3& corner, std::size_t gateIndex) {
        if (corner != corners.back()) corners.push_back(corner);
        funnel = {corner, corner};
        leftGateIndex = rightGateIndex = gateIndex;
        return gateIndex;
    };
    for (std::size_t i = 0; i < gates.size(); ++i) {
        const auto& [left, right] = gates[i];
        const Vector3 corner = corners.back();
        if (twiceSignedArea(corner, funnel.right, right) >= 0) {
            if (funnel.right == corner || twiceSignedArea(corner, funnel.left, right) < 0) {
                funnel.right = right;
                rightGateIndex = i;
            } else {
                i = addCorner(funnel.left, leftGateIndex);
                continue;
            }
        }
        if (twiceSignedArea(corner, funnel.left, left) <= 0) {
            if (funnel.left == corner || twiceSignedArea(corner, funnel.right, left) > 0) {
                funnel.left = left;
                leftGateIndex = i;
            } else {
                i = addCorner(funnel.right, rightGateIndex);
            }
        }
    }
    if (to != corners.back() || corners.size() == 1) corners.push_back(to);
    return corners;
}

void registerNavigationClasses() {
    describe<WalkableMesh::Shape>("WalkableShape")
        .field<&WalkableMesh::Shape::points>("points")
        .field<&WalkableMesh::Shape::triangleIndices>("triangles");
    describe<WalkableMesh, Component>("WalkableMesh")
        .property<WalkableMesh::Shape, &WalkableMesh::shape, &WalkableMesh::shape>("shape");
}

}  // namespace engine
