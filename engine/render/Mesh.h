#pragma once

#include "engine/assets/Asset.h"
#include "engine/math/Bounds.h"
#include "engine/math/Colour.h"
#include "engine/math/Matrix.h"
#include "engine/math/Rect.h"
#include "engine/math/Vector.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace engine {

/// One byte for each number of a colour, which is clamped between 0 and 1. White unless given.
struct PackedColour {
    std::uint8_t r = 255, g = 255, b = 255, a = 255;

    PackedColour() = default;
    PackedColour(const Colour& colour);
    bool operator==(const PackedColour&) const = default;
};

/// Triangles to draw: a model, or what the UI toolkit lays out. Main thread only.
///
///     Mesh::Shape& shape = mesh.change();
///     shape.clear();
///     shape.addRectangle({0, 0, 100, 30}, {0, 0, 1, 1}, Colour{1, 0, 0, 1});
class Mesh : public Asset {
public:
    struct Vertex {
        Vector3 position;
        Vector2 uv;  ///< (0, 0) is the lower left corner of the texture
        PackedColour colour;
    };
    /// Which bones move a vertex, and how much.
    struct Weights {
        std::array<std::uint8_t, 4> bones{};
        std::array<float, 4> shares{1, 0, 0, 0};
    };
    /// What a vertex needs to be lit.
    struct Surface {
        Vector3 normal;      ///< of length 1; 0 makes each triangle flat
        Vector2 lightmapUv;  ///< in the renderer's part of a lightmap
    };
    struct Shape {
        std::vector<Vertex> vertices;
        /// Three indices make a triangle, clockwise as seen from its front. Left-over indices, and triangles
        /// with an index that no vertex has, are ignored.
        std::vector<std::uint32_t> triangles;
        /// Where the triangles of each further material begin: with {36} the first 36 indices are drawn with
        /// the first material, the rest with the second one.
        std::vector<std::uint32_t> parts;

        /// One for each vertex, or none: then all triangles are flat in the light, and `uv` is also their
        /// place in the lightmap.
        std::vector<Surface> surfaces;
        std::vector<Weights> weights;  ///< one for each vertex, if bones bend it
        std::vector<Matrix>
            inverseBindPoses;  ///< for each bone, from the mesh's space into the bone's at rest

        void clear();
        /// Two triangles between the last four vertices: lower left, upper left, upper right, lower right.
        void addQuadTriangles();
        void addRectangle(const Rect& place, const Rect& uv, const PackedColour& colour = {});
    };

    explicit Mesh(std::string name = "", Shape shape = {});
    static Mesh& make(Shape shape = {}) { return keep(std::make_unique<Mesh>("", std::move(shape))); }
    Mesh& copy() const { return make(content); }

    const Shape& shape() const { return content; }
    /// For changing the mesh before it is next drawn. Call it again for each change.
    Shape& change();
    /// It has nothing to draw.
    bool isEmpty() const { return content.vertices.empty() || content.triangles.size() < 3; }

    /// The box around all vertices, in the mesh's own space.
    const Bounds& bounds() const;
    /// The same for the vertices that each bone moves; none for a bone that moves none.
    const std::vector<std::optional<Bounds>>& boneBounds() const;

private:
    friend class GlDevice;
    template <class T>
    friend class OwnCopy;

    Shape content;
    void measure() const;

    mutable Bounds box;
    mutable std::vector<std::optional<Bounds>> boneBoxes;
    mutable bool isMeasured = false;
    mutable bool isDeviceStale = true;
    mutable std::unique_ptr<DeviceCopy> deviceCopy;
    int holders = -1;  ///< see OwnCopy
};

}  // namespace engine
