#pragma once

#include "engine/math/Bounds.h"
#include "engine/render/Material.h"
#include "engine/render/OwnCopy.h"
#include "engine/scene/Component.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace engine {

class DrawList;
class Mesh;

/// This setting is stored, but has no effect, because there are no reflection probes.
enum class ReflectionProbes : std::int32_t { off = 0, blended = 1 };

/// Base class of models and effects, the components that cameras draw. SceneObject::collect<Renderer>()
/// returns all renderers on an object and its descendants, except on hidden ones.
class Renderer : public Component {
public:
    enum class Kind : std::int32_t { mesh, skinnedMesh, particles };
    virtual Kind rendererKind() const = 0;

    /// Lower numbers are drawn first, whatever the queues of the materials are.
    std::int32_t sortingOrder = 0;

    // Light and shadows, which are visible only on materials that can be lit.
    bool castsShadows = true;  ///< only parts with an opaque material cast shadows
    bool receivesShadows = true;
    ReflectionProbes reflectionProbes = ReflectionProbes::blended;
    std::int32_t lightmapIndex = -1;        ///< index in lightmaps::all(), or -1 for no lightmap
    Vector4 lightmapRegion = {1, 1, 0, 0};  ///< the renderer's part of the lightmap: width, height, x and y

    /// One material for each part of the mesh; some handles may be empty. A change to a material is visible
    /// on every renderer that uses it.
    std::vector<Handle<Material>> sharedMaterials() const;
    void sharedMaterials(std::vector<Handle<Material>> materials);
    /// Copies of the materials for this renderer alone, made by the first call. The renderer also keeps
    /// copies that other materials have replaced, so that they can be set again. If there are more than 32 of
    /// these, it destroys some of the newer ones.
    std::vector<Handle<Material>> materials();

    /// The same functions for the material of the mesh's first part.
    Handle<Material> sharedMaterial() const;
    Handle<Material> material();
    void material(Handle<Material> material);

    /// See OwnCopy::assetForObjectCopy().
    std::vector<Handle<Material>> materialsForObjectCopy() const;

    /// The box around everything that the renderer draws, in the world.
    virtual Bounds bounds() const = 0;

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    friend class DrawList;
    friend class GlDevice;

    /// Adds to the list what its camera sees of this renderer.
    virtual void draw(DrawList& list) = 0;
    void keepReplacedMaterial(OwnCopy<Material> slot);
    OwnCopy<Material> reuseReplacedMaterial(const Handle<Material>& material);

    static std::vector<Renderer*> liveRenderers;
    std::size_t liveIndex = 0;           ///< index in `liveRenderers`
    std::uint64_t activationNumber = 0;  ///< higher for renderers that became live later
    /// Number of the latest frame that showed this renderer, see GlDevice::frameNumber.
    mutable std::uint64_t lastShownFrame = 0;
    std::vector<OwnCopy<Material>> materialSlots;
    /// Copies of materials that were removed from `materialSlots`, the oldest first.
    std::vector<OwnCopy<Material>> replacedMaterials;
};

}  // namespace engine
