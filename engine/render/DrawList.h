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

/// What one camera draws in this frame, in the order of drawing. It only points to renderers, meshes and
/// materials, so no code of the game may run between its creation and its last use.
class DrawList {
public:
    struct Item {
        const Renderer* renderer = nullptr;  ///< for a model or effect
        const DrawCall* call = nullptr;      ///< for the user interface; a drawMesh() sets neither

        const Mesh* mesh = nullptr;
        std::size_t part = 0;  ///< of the mesh
        const Material* material = nullptr;
        const Texture* texture = nullptr;  ///< in place of the material's main one, if not null
        Matrix toWorld;
        Matrix toView;            ///< into the cube from -1 to 1 that the camera sees
        int pose = -1;            ///< index in poses() if bones bend it
        bool isMirrored = false;  ///< its triangles turn the other way round, as after scaling by -1
        Vector3 centre{};         ///< of a model, in the world
        float radius = 0;
        int layer = 0;

        int sortingOrder = 0;
        int queue = 0;
        int panelDepth = 0;
        std::int64_t distance = 0;
        bool isSolid = false;      ///< hides what lies behind, in whatever order they are drawn
        std::int64_t nearest = 0;  ///< distance of the nearest solid item with the same material
        std::uint64_t number = 0;  ///< older things first
    };

    /// `base` is the camera on whose picture an overlay draws: its proportions count.
    explicit DrawList(const Camera& camera, const Camera& base);
    explicit DrawList(const Camera& camera) : DrawList(camera, camera) {}
    DrawList(DrawList&&) = default;
    /// For the shadow map: the solid models that may throw a shadow along `ray` into the view `lit`. From the
    /// world, `fit` leads into the cube from -1 to 1 in which they must lie, `toMap` to where they are drawn.
    DrawList(const DrawList& lit, const Vector3& ray, const Matrix& fit, const Matrix& toMap);
    /// For a mirror: all models on these layers except the mirror itself. `view` is reflected.
    DrawList(const Camera& camera, const Renderer& mirror, std::uint32_t layers, const Matrix& view,
             const Matrix& projection);

    const std::vector<const Item*>& items() const { return order; }
    /// One list for each model that is bent: its bones, from the mesh's space into the world.
    const std::vector<std::vector<Matrix>>& poses() const { return bent; }
    bool isFlat() const { return isOrthographic; }
    bool isReflected() const { return isOfMirror; }
    /// From the world into the cube from -1 to 1.
    const Matrix& toPicture() const { return worldToClip; }

    // For renderers.
    const Camera& camera;
    const Matrix view;
    /// One item for each material. `bounds` are in the space from which `toWorld` leads.
    void add(const Renderer& renderer, const Mesh& mesh, const Bounds& bounds, const Matrix& toWorld,
             std::vector<Matrix> bones = {});

private:
    /// Draws models a second time, for a RendererFeature.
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
    /// Also true if only the shadow of the box is visible. `ray` is how far it reaches, in the space to which
    /// `toView` leads.
    static bool isVisible(const Bounds& bounds, const Matrix& toView, const Vector4& ray = Vector4(0));
    std::int64_t distanceOf(const Vector3& point) const;

    Matrix worldToClip;
    Matrix fit;                     ///< decides what may throw shadows; otherwise equal to worldToClip
    const DrawList* lit = nullptr;  ///< for a shadow map: the view into which the shadows fall
    Vector3 ray{};                  ///< direction and reach of the shadows
    bool isOrthographic;
    bool isOfMirror = false;
    std::vector<Repetition> repetitions;
    std::vector<Item> found;
    std::vector<std::vector<Matrix>> bent;
    std::vector<const Item*> order;
};

}  // namespace engine
