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

std::vector<Handle<WalkableMesh>>& live() {
    static auto& all = *new std::vector<Handle<WalkableMesh>>;
    return all;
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
    const Vector2 way(to.x - from.x, to.z - from.z);
    const float squaredLength = glm::dot(way, way);
    if (squaredLength <= 0) return from;
    const float share = glm::dot(way, Vector2(point.x - from.x, point.z - from.z)) / squaredLength;
    return glm::mix(from, to, std::clamp(share, 0.0f, 1.0f));
}

}  // namespace

void WalkableMesh::shape(const Shape& shape) {
    ownShape = shape;
    triangles.clear();
    const std::vector<Vector3>& points = ownShape.points;
    // Key: the points of an edge. Value: a triangle with this edge, and the edge's number in the triangle.
    std::map<std::pair<int, int>, std::pair<int, int>> edges;
    for (std::size_t i = 0; i + 2 < shape.triangles.size(); i += 3) {
        Triangle triangle{{shape.triangles[i], shape.triangles[i + 1], shape.triangles[i + 2]}};
        auto& [a, b, c] = triangle.points;
        const auto isValidPoint = [&](int point) {
            return point >= 0 && std::cmp_less(point, points.size());
        };
        if (!isValidPoint(a) || !isValidPoint(b) || !isValidPoint(c)) continue;
        const float area = twiceSignedArea(points[a], points[b], points[c]);
        if (area < 0) std::swap(b, c);
        if (area == 0 || !std::isfinite(area)) continue;

        const int own = static_cast<int>(triangles.size());
        triangles.push_back(triangle);
        for (int edge = 0; edge < 3; ++edge) {
            const int from = triangle.points[edge], to = triangle.points[(edge + 1) % 3];
            const auto other = edges.find({to, from});
            if (other == edges.end()) {
                edges[{from, to}] = {own, edge};
                continue;
            }
            const auto [neighbour, neighbourEdge] = other->second;
            triangles[own].neighbours[edge] = neighbour;
            triangles[neighbour].neighbours[neighbourEdge] = own;
            edges.erase(other);  // a third triangle at this edge gets no neighbour
        }
    }
}

void WalkableMesh::onEnabled() {
    live().emplace_back(this);
}

void WalkableMesh::onDisabled() {
    std::erase_if(live(), [this](const Handle<WalkableMesh>& mesh) { return !mesh || mesh == this; });
}

std::optional<Vector3> WalkableMesh::find(const Vector3& point) {
    for (const Handle<WalkableMesh>& mesh : live())
        if (const auto place =
                mesh ? mesh->nearestPlaceTo(mesh->transform().pointToLocal(point)) : std::nullopt)
            return mesh->transform().pointToWorld(place->point);
    return std::nullopt;
}

WalkablePath WalkableMesh::findPath(const Vector3& from, const Vector3& to) {
    for (const Handle<WalkableMesh>& mesh : live()) {
        if (!mesh) continue;
        const Transform& transform = mesh->transform();
        const auto start = mesh->nearestPlaceTo(transform.pointToLocal(from));
        const auto goal = mesh->nearestPlaceTo(transform.pointToLocal(to));
        if (!start || !goal) continue;
        const std::vector<int> way = mesh->cross(*start, *goal);
        if (way.empty()) continue;
        WalkablePath path{true, mesh->findCorners(way, start->point, goal->point)};
        for (Vector3& corner : path.corners) corner = transform.pointToWorld(corner);
        return path;
    }
    return {false, {from}};
}

std::optional<WalkableMesh::Place> WalkableMesh::nearestPlaceTo(const Vector3& point) const {
    constexpr float edgeTolerance = 0.1f;
    std::optional<Place> nearest;
    // Distances of the nearest triangle so far, in order of importance: horizontal, vertical.
    std::pair least(edgeTolerance, std::numeric_limits<float>::max());
    for (std::size_t i = 0; i < triangles.size(); ++i) {
        const auto corner = [&](int number) { return ownShape.points[triangles[i].points[number % 3]]; };
        const float area = twiceSignedArea(corner(0), corner(1), corner(2));
        Vector3 place{};
        bool isInside = true;
        for (int edge = 0; edge < 3; ++edge) {
            const float share = twiceSignedArea(corner(edge), corner(edge + 1), point) / area;
            isInside = isInside && share >= 0;
            place += corner(edge + 2) * share;
        }
        if (!isInside) {
            place = nearestOnLine(corner(0), corner(1), point);
            for (int edge = 1; edge < 3; ++edge) {
                const Vector3 other = nearestOnLine(corner(edge), corner(edge + 1), point);
                if (horizontalDistance(other, point) < horizontalDistance(place, point)) place = other;
            }
        }
        const std::pair distance(isInside ? 0 : horizontalDistance(place, point),
                                 std::abs(place.y - point.y));
        if (!(distance < least)) continue;  // also skips a distance of NaN
        least = distance;
        nearest = {static_cast<int>(i), place};
    }
    return nearest;
}

std::vector<int> WalkableMesh::cross(const Place& from, const Place& to) const {
    // An A* search through the middles of the edges. It starts at the goal, so that each `next` leads there.
    struct Step {
        float length = std::numeric_limits<float>::max();
        Vector3 place{};
        int next = none;
    };
    std::vector<Step> steps(triangles.size());
    using Candidate = std::pair<float, int>;
    std::priority_queue<Candidate, std::vector<Candidate>, std::greater<>> open;
    steps[to.triangle] = {0, to.point, none};
    open.emplace(0.0f, to.triangle);
    while (!open.empty()) {
        const int here = open.top().second;
        open.pop();
        if (here == from.triangle) break;
        const Triangle& triangle = triangles[here];
        for (int edge = 0; edge < 3; ++edge) {
            const int there = triangle.neighbours[edge];
            if (there == none) continue;
            const Vector3 middle =
                (ownShape.points[triangle.points[edge]] + ownShape.points[triangle.points[(edge + 1) % 3]]) *
                0.5f;
            const float length = steps[here].length + glm::distance(steps[here].place, middle);
            if (length >= steps[there].length) continue;
            steps[there] = {length, middle, here};
            open.emplace(length + glm::distance(middle, from.point), there);
        }
    }
    std::vector<int> way;
    if (from.triangle != to.triangle && steps[from.triangle].next == none) return way;
    for (int here = from.triangle; here != none; here = steps[here].next) way.push_back(here);
    return way;
}

std::vector<Vector3> WalkableMesh::findCorners(const std::vector<int>& way, const Vector3& from,
                                               const Vector3& to) const {
    // An edge between two triangles of the path. `left` and `right` are its ends, seen in walking direction.
    struct Gate {
        Vector3 left, right;
    };
    std::vector<Gate> gates;
    for (std::size_t i = 0; i + 1 < way.size(); ++i) {
        const Triangle& triangle = triangles[way[i]];
        const auto edge = std::ranges::find(triangle.neighbours, way[i + 1]) - triangle.neighbours.begin();
        const Gate gate{ownShape.points[triangle.points[(edge + 1) % 3]],
                        ownShape.points[triangle.points[edge]]};
        // A gate on which the path starts is skipped: the algorithm below needs gates that lie ahead.
        const bool startsOnGate =
            gates.empty() && horizontalDistance(nearestOnLine(gate.left, gate.right, from), from) < 1e-4f;
        if (!startsOnGate) gates.push_back(gate);
    }
    gates.push_back({to, to});

    // This is the funnel algorithm. A straight line from the last corner passes through all gates so far if
    // it stays between the two points in `room`. If the next gate lies outside, the path bends at one of
    // these points.
    std::vector<Vector3> corners{from};
    Gate room{from, from};
    std::size_t leftGateIndex = 0, rightGateIndex = 0;
    const auto addCorner = [&](const Vector3& corner, std::size_t gate) {
        if (corner != corners.back()) corners.push_back(corner);
        room = {corner, corner};
        leftGateIndex = rightGateIndex = gate;
        return gate;
    };
    for (std::size_t i = 0; i < gates.size(); ++i) {
        const auto& [left, right] = gates[i];
        const Vector3 corner = corners.back();
        if (twiceSignedArea(corner, room.right, right) >= 0) {
            if (room.right == corner || twiceSignedArea(corner, room.left, right) < 0) {
                room.right = right;
                rightGateIndex = i;
            } else {
                i = addCorner(room.left, leftGateIndex);
                continue;
            }
        }
        if (twiceSignedArea(corner, room.left, left) <= 0) {
            if (room.left == corner || twiceSignedArea(corner, room.right, left) > 0) {
                room.left = left;
                leftGateIndex = i;
            } else {
                i = addCorner(room.right, rightGateIndex);
            }
        }
    }
    if (to != corners.back() || corners.size() == 1) corners.push_back(to);
    return corners;
}

void registerNavigationClasses() {
    describe<WalkableMesh::Shape>("WalkableShape")
        .field<&WalkableMesh::Shape::points>("points")
        .field<&WalkableMesh::Shape::triangles>("triangles");
    describe<WalkableMesh, Component>("WalkableMesh")
        .property<WalkableMesh::Shape, &WalkableMesh::shape, &WalkableMesh::shape>("shape");
}

}  // namespace engine
