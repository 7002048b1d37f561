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

/// What one camera draws in this frame, in its order. It borrows everything, so make it and use it without
/// running code of the game in between.
class DrawList {
public:
    struct Item {
        const Renderer* renderer = nullptr;  ///< of a model or effect, or
        const DrawCall* call = nullptr;      ///< of the user interface

        const Mesh* mesh = nullptr;
        std::size_t part = 0;  ///< of the mesh
        const Material* material = nullptr;
        const Texture* texture = nullptr;  ///< in place of the material's main one, if not null
        Matrix toWorld;
        Matrix toView;            ///< into the cube from -1 to 1 that the camera sees
        int pose = -1;            ///< among poses(), if bones bend it
        bool isMirrored = false;  ///< its triangles show the other way round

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

    const std::vector<const Item*>& items() const { return order; }
    /// Each is a list of bones that lead from the mesh's space into the world.
    const std::vector<std::vector<Matrix>>& poses() const { return bent; }
    bool isFlat() const { return isOrthographic; }

    // For renderers.
    const Camera& camera;
    const Matrix view;
    /// One item for each material. `bounds` are in the space from which `toWorld` leads.
    void add(const Renderer& renderer, const Mesh& mesh, const Bounds& bounds, const Matrix& toWorld,
             std::vector<Matrix> bones = {});

private:
    void add(const DrawCall& call);
    void sort();
    bool isVisible(const Bounds& bounds, const Matrix& toView) const;
    std::int64_t distanceOf(const Vector3& point) const;

    Matrix worldToView;
    bool isOrthographic;
    std::vector<Item> found;
    std::vector<std::vector<Matrix>> bent;
    std::vector<const Item*> order;
};

}  // namespace engine
