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

/// Stored without effect: there are no reflection probes here.
enum class ReflectionProbes : std::int32_t { off = 0, blended = 1 };

/// Something in the world that cameras draw while it is live. SceneObject::collect<Renderer>() gives all
/// below an object.
class Renderer : public Component {
public:
    enum class Kind : std::int32_t { mesh, skinnedMesh, particles };
    virtual Kind rendererKind() const = 0;

    /// Lower numbers are drawn first, whatever the queues of the materials are.
    std::int32_t sortingOrder = 0;

    // Light and shadows. Only materials that can be lit show them.
    bool castsShadows = true;  ///< only where its material is solid
    bool receivesShadows = true;
    ReflectionProbes reflectionProbes = ReflectionProbes::blended;
    std::int32_t lightmapIndex = -1;       ///< in lightmaps::all(), or -1 for none
    Vector4 lightmapPlace = {1, 1, 0, 0};  ///< its part of that lightmap: width, height, x and y

    /// One for each part of the mesh; some may be empty. A change to one shows on every renderer that has it.
    std::vector<Handle<Material>> sharedMaterials() const;
    void sharedMaterials(std::vector<Handle<Material>> materials);
    /// Copies for this renderer alone, made by the first call. They stay for as long as this renderer, so
    /// that they can be put back after another material took their place.
    std::vector<Handle<Material>> materials();

    /// The same for the first part of the mesh.
    Handle<Material> sharedMaterial() const;
    Handle<Material> material();
    void material(Handle<Material> material);

    /// For a copy of the object: materials of this renderer alone are copied, the others are shared.
    std::vector<Handle<Material>> materialsForCopy() const;

    /// In the world.
    virtual Bounds bounds() const = 0;

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    friend class DrawList;
    friend class GlDevice;

    /// Adds what the camera sees of it.
    virtual void draw(DrawList& list) = 0;
    void keepReplaced(OwnCopy<Material> slot);
    OwnCopy<Material> reuseReplaced(const Handle<Material>& material);

    static std::vector<Renderer*> live;
    std::size_t place = 0;              ///< index in `live`
    std::uint64_t arrival = 0;          ///< higher for those that became live later
    mutable std::uint64_t shownIn = 0;  ///< number of the latest picture that showed it, see GlDevice
    std::vector<OwnCopy<Material>> slots;
    std::vector<OwnCopy<Material>>
        replacedCopies;  ///< own copies that another material replaced, oldest first
};

}  // namespace engine
