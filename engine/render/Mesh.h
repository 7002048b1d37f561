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

/// A colour with one byte for each channel. Values outside of 0 to 1 are clamped.
struct PackedColour {
    std::uint8_t r = 255, g = 255, b = 255, a = 255;

    PackedColour() = default;
    PackedColour(const Colour& colour);
    bool operator==(const PackedColour&) const = default;
};

/// Triangles that can be drawn, for a model or the user interface. Main thread only.
///
///     Mesh::Shape& shape = mesh.editShape();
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
    struct BoneWeights {
        std::array<std::uint8_t, 4> bones{};
        std::array<float, 4> shares{1, 0, 0, 0};
    };
    struct VertexLightingData {
        Vector3 normal;      ///< of length 1; if it is 0, each triangle is lit as a flat surface
        Vector2 lightmapUv;  ///< position in the renderer's part of a lightmap
    };
    struct Shape {
        std::vector<Vertex> vertices;
        /// Three indices make a triangle, clockwise as seen from its front. Indices that are left over at the
        /// end are ignored, and so are triangles with an index that no vertex has.
        std::vector<std::uint32_t> triangles;
        /// Where the triangles for the second and each further material begin. With {36}, the first 36
        /// indices are drawn with the first material, the rest with the second one.
        std::vector<std::uint32_t> partStarts;

        /// One entry for each vertex, or none at all. Without entries, each triangle is lit as a flat
        /// surface, and the vertex's `uv` is also its position in the lightmap.
        std::vector<VertexLightingData> lightingData;
        std::vector<BoneWeights> weights;      ///< one entry for each vertex, if the mesh has bones
        std::vector<Matrix> inverseBindPoses;  ///< for each bone, from the mesh's space to the bone's

        void clear();
        /// Adds two triangles between the last four vertices, which have to be in this order: lower left,
        /// upper left, upper right, lower right.
        void addQuadTriangles();
        void addRectangle(const Rect& rectangle, const Rect& uv, const PackedColour& colour = {});
    };

    explicit Mesh(std::string name = "", Shape shape = {});
    static Mesh& make(Shape shape = {}) { return giveToEngine(std::make_unique<Mesh>("", std::move(shape))); }
    Mesh& copy() const { return make(ownShape); }

    const Shape& shape() const { return ownShape; }
    /// Returns the shape, so that the caller can change it before the mesh is next drawn. Call editShape()
    /// again for each further change.
    Shape& editShape();
    bool isEmpty() const { return ownShape.vertices.empty() || ownShape.triangles.size() < 3; }

    /// The box around all vertices, in the mesh's own space.
    const Bounds& bounds() const;
    /// For each bone, the box around the vertices that it moves, or nothing if it moves none.
    const std::vector<std::optional<Bounds>>& boneBounds() const;

private:
    friend class GlDevice;
    template <class T>
    friend class OwnCopy;

    Shape ownShape;
    void updateBounds() const;

    mutable Bounds ownBounds;
    mutable std::vector<std::optional<Bounds>> ownBoneBounds;
    mutable bool areBoundsUpToDate = false;
    mutable bool isGpuCopyStale = true;
    mutable std::unique_ptr<GpuCopy> gpuCopy;
    int holderCount = -1;  ///< see OwnCopy
};

}  // namespace engine
