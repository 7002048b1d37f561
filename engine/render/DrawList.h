#pragma once

#include "engine/math/Matrix.h"
#include "engine/math/Vector.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace engine {

class Camera;
class DrawCall;
class Material;
class Mesh;
class Renderer;
class Texture;
struct Bounds;
struct MeshOfFrame;

/// What one camera draws in this frame, in its order. It borrows everything, so make it and use it without
/// running code of the game in between.
class DrawList {
public:
    struct Item {
        const Renderer* renderer = nullptr;  ///< of a model or effect, or
        const DrawCall* call = nullptr;      ///< of the user interface, or neither: see DrawMesh.h

        const Mesh* mesh = nullptr;
        std::size_t part = 0;  ///< of the mesh
        const Material* material = nullptr;
        const Texture* texture = nullptr;  ///< in place of the material's main one, if not null
        Matrix toWorld;
        Matrix toView;            ///< into the cube from -1 to 1 that the camera sees
        int pose = -1;            ///< among poses(), if bones bend it
        bool isMirrored = false;  ///< its triangles show the other way round
        Vector3 centre{};         ///< of a model, in the world
        float radius = 0;
        int layer = 0;

        int sortingOrder = 0;
        int queue = 0;
        int panelDepth = 0;
        std::int64_t distance = 0;
        bool isSolid = false;      ///< hides what lies behind, in whatever order they are drawn
        std::int64_t nearest = 0;  ///< of all solid things with its material
        std::uint64_t number = 0;  ///< older things first
    };

    /// An overlay sees as much as the camera on whose picture it draws.
    explicit DrawList(const Camera& camera, const Camera& base);
    explicit DrawList(const Camera& camera) : DrawList(camera, camera) {}
    DrawList(DrawList&&) = default;
    /// What may throw a shadow along the ray into this view: solid models that lie in the cube from -1 to 1
    /// to which `fit` leads from the world. They are drawn by another matrix.
    DrawList(const DrawList& lit, const Vector3& ray, const Matrix& fit, const Matrix& toMap);
    /// Models as the camera sees them in a mirror, which isn't among them. `view` shows everything the other
    /// way round.
    DrawList(const Camera& camera, const Renderer& mirror, std::uint32_t layers, const Matrix& view,
             const Matrix& projection);

    const std::vector<const Item*>& items() const { return order; }
    /// Each is a list of bones that lead from the mesh's space into the world.
    const std::vector<std::vector<Matrix>>& poses() const { return bent; }
    bool isFlat() const { return isOrthographic; }
    bool isReflected() const { return isOfMirror; }
    /// From the world into the cube from -1 to 1.
    const Matrix& toPicture() const { return worldToView; }

    // For renderers.
    const Camera& camera;
    const Matrix view;
    /// One item for each material. `bounds` are in the space from which `toWorld` leads.
    void add(const Renderer& renderer, const Mesh& mesh, const Bounds& bounds, const Matrix& toWorld,
             std::vector<Matrix> bones = {});

private:
    /// Draws models once more, as a RendererFeature wants it.
    struct Repetition {
        const Material* material;
        std::uint32_t layers;
        bool drawsSolid;
        Matrix toView;
    };

    void add(const DrawCall& call);
    void add(const MeshOfFrame& given);
    void findRepetitions();
    void sort();
    /// `ray` is how far its shadow reaches, in the cube from -1 to 1.
    static bool isVisible(const Bounds& bounds, const Matrix& toView, const Vector4& ray = Vector4(0));
    std::int64_t distanceOf(const Vector3& point) const;

    Matrix worldToView;
    Matrix fit;                     ///< the same, but for what has to be drawn
    const DrawList* lit = nullptr;  ///< where the shadows fall, if this is what throws them
    Vector3 ray{};                  ///< as far as they reach
    bool isOrthographic;
    bool isOfMirror = false;
    std::vector<Repetition> repetitions;
    std::vector<Item> found;
    std::vector<std::vector<Matrix>> bent;
    std::vector<const Item*> order;
};

}  // namespace engine
