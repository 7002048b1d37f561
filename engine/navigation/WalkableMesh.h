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
    /// Where it bends, the start first and the goal last. Without a way there is only the start.
    std::vector<Vector3> corners;
};

/// Where one can walk in a scene. It comes with the scene, as triangles that lie side by side; those that
/// share two points are one ground:
///
///     {"class": "WalkableMesh", "shape": {
///         "points": [[0, 0, 0], [0, 0, 4], [4, 0, 4], [4, 0, 0]], "triangles": [0, 1, 2, 0, 2, 3]}}
///
/// Nobody who walks there has a width, so its edges keep away from walls. Main thread only.
class WalkableMesh final : public Component {
public:
    struct Shape {
        std::vector<Vector3> points;
        std::vector<std::int32_t> triangles;
    };
    const Shape& shape() const { return ownShape; }
    void shape(const Shape& shape);

    // Over all live ones. Points are seen from above: of several floors the nearest counts, and what lies a
    // hand's breadth beside the ground is taken for its edge.

    static WalkablePath findPath(const Vector3& from, const Vector3& to);
    /// Where this point lies on the ground. None beside it.
    static std::optional<Vector3> find(const Vector3& point);

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    static constexpr int none = -1;
    /// Counter-clockwise as seen from above.
    struct Triangle {
        std::array<int, 3> points;
        /// Behind the edge that begins at each point.
        std::array<int, 3> neighbours{none, none, none};
    };
    struct Place {
        int triangle;
        Vector3 point;
    };

    std::optional<Place> locate(const Vector3& point) const;
    /// The triangles on the way, the first one included; none when there is no way.
    std::vector<int> cross(const Place& from, const Place& to) const;
    std::vector<Vector3> straighten(const std::vector<int>& way, const Vector3& from,
                                    const Vector3& to) const;

    Shape ownShape;
    std::vector<Triangle> triangles;
};

/// Makes the classes of this folder known to content. The program calls it at its start.
void describeNavigationClasses();

}  // namespace engine
