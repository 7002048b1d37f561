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
struct QueuedMesh;

/// What one camera draws in this frame, in the order of drawing. The list has plain pointers to renderers,
/// meshes and materials. So no game code may run while the list is in use, because it could destroy them.
class DrawList {
public:
    struct Item {
        const Renderer* renderer = nullptr;  ///< set for a model or an effect
        const DrawCall* drawCall = nullptr;  ///< set for the user interface; both are null for drawMesh()

        const Mesh* mesh = nullptr;
        std::size_t partIndex = 0;  ///< which part of `mesh` is drawn, see Mesh::Shape::parts
        const Material* material = nullptr;
        const Texture* texture = nullptr;  ///< replaces the material's main texture, if not null
        Matrix toWorld;
        Matrix toClipSpace;       ///< from the space of `mesh` to clip space
        int poseIndex = -1;       ///< index in poses(), or -1 if the mesh has no bones
        bool isMirrored = false;  ///< the winding order is reversed, as after scaling by -1
        Vector3 centre{};         ///< of the model, in the world; unused for the user interface
        float radius = 0;
        int layer = 0;

        int sortingOrder = 0;
        int queue = 0;
        int panelDepth = 0;
        std::int64_t distance = 0;  ///< from the camera, in steps of 0.001
        bool isOpaque = false;      ///< hides what lies behind it, whichever of the two is drawn first
        std::int64_t materialDistance = 0;  ///< distance of the nearest opaque item with the same material
        std::uint64_t tieBreaker =
            0;  ///< if all else is equal, the item with the lower number is drawn first
    };

    /// For an overlay camera, `base` is its base camera. The aspect ratio is that of the base camera's
    /// picture.
    explicit DrawList(const Camera& camera, const Camera& base);
    explicit DrawList(const Camera& camera) : DrawList(camera, camera) {}
    DrawList(DrawList&&) = default;
    /// Lists what a shadow map shows: the opaque models that may cast a shadow along `shadowVector` into the
    /// view `litView`. Both matrices lead from the world to clip space. Models outside of `cullingMatrix` are
    /// left out; the others are drawn with `worldToShadowMap`.
    DrawList(const DrawList& litView, const Vector3& shadowVector, const Matrix& cullingMatrix,
             const Matrix& worldToShadowMap);
    /// Lists what a mirror shows: all models on these layers, except the mirror itself. `viewMatrix` is the
    /// camera's view matrix, reflected in the mirror.
    DrawList(const Camera& camera, const Renderer& mirror, std::uint32_t layers, const Matrix& viewMatrix,
             const Matrix& projection);

    const std::vector<const Item*>& items() const { return drawOrder; }
    /// The bones of each model that has any, as matrices from the mesh's space to the world.
    const std::vector<std::vector<Matrix>>& poses() const { return ownPoses; }
    bool isOrthographicView() const { return isOrthographic; }
    bool isMirrorView() const { return isForMirror; }
    /// The matrix from the world to clip space.
    const Matrix& viewProjection() const { return worldToClip; }

    const Camera& camera;
    const Matrix viewMatrix;
    /// For Renderer::draw(): adds one item for each material of the renderer. `toWorld` leads from the space
    /// of `bounds` to the world.
    void add(const Renderer& renderer, const Mesh& mesh, const Bounds& bounds, const Matrix& toWorld,
             std::vector<Matrix> boneMatrices = {});

private:
    /// An additional pass that draws some of the models again, for a RendererFeature.
    struct FeaturePass {
        const Material* material;
        std::uint32_t layers;
        bool drawsOpaqueModels;
        Matrix toClipSpace;
    };

    void add(const DrawCall& drawCall);
    void add(const QueuedMesh& queuedMesh);
    void findFeaturePasses();
    void sort();
    /// True if the box or its shadow may be visible. `toClipSpace` leads from the space of the box to clip
    /// space. `shadowVector` is the direction and length of the shadow in clip space, or 0 for no shadow.
    static bool isVisible(const Bounds& bounds, const Matrix& toClipSpace,
                          const Vector4& shadowVector = Vector4(0));
    std::int64_t sortingDistanceOf(const Vector3& point) const;

    Matrix worldToClip;
    /// Models outside of this clip space are left out. It equals worldToClip, except for a shadow map.
    Matrix cullingMatrix;
    const DrawList* litView = nullptr;  ///< for a shadow map: the view into which the shadows fall
    Vector3 shadowVector{};             ///< for a shadow map: direction and length of the shadows
    bool isOrthographic;
    bool isForMirror = false;
    std::vector<FeaturePass> featurePasses;
    std::vector<Item> unsortedItems;
    std::vector<std::vector<Matrix>> ownPoses;
    std::vector<const Item*> drawOrder;
};

}  // namespace engine
