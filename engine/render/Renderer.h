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

/// Kept: there are no probes here, and models reflect nothing.
enum class ReflectionProbes : std::int32_t { off = 0, blended = 1 };

/// Something in the world that cameras draw while it is live. SceneObject::collect<Renderer>() gives all
/// below an object.
class Renderer : public Component {
public:
    enum class Kind : std::int32_t { mesh, skinnedMesh, particles };
    virtual Kind rendererKind() const = 0;

    /// Goes before the queues of its materials.
    std::int32_t sortingOrder = 0;

    // How it meets the light, if its material can be lit.
    bool castsShadows = true;  ///< of solid materials
    bool receivesShadows = true;
    ReflectionProbes reflectionProbes = ReflectionProbes::blended;
    std::int32_t lightmapIndex = -1;       ///< among lightmaps::all(); without one it isn't baked
    Vector4 lightmapPlace = {1, 1, 0, 0};  ///< how large the part is that it takes there, then where

    /// One for each part of the mesh; some may be none. These belong to all who show them.
    std::vector<Handle<Material>> sharedMaterials() const;
    void sharedMaterials(std::vector<Handle<Material>> materials);
    /// To be changed here only: copies, made when they are first asked for. They stay for as long as this
    /// renderer, so that they can be put back after another material took their place.
    std::vector<Handle<Material>> materials();

    /// The first one.
    Handle<Material> sharedMaterial() const;
    Handle<Material> material();
    void material(Handle<Material> material);

    /// What a copy of its object begins with: it gets its own copies, too.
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
    void putAside(OwnCopy<Material> slot);
    OwnCopy<Material> takeBack(const Handle<Material>& material);

    static std::vector<Renderer*> live;
    std::size_t place = 0;              ///< among the live ones
    std::uint64_t arrival = 0;          ///< grows with each one that becomes live
    mutable std::uint64_t shownIn = 0;  ///< the latest picture with it, as GlDevice counts them
    std::vector<OwnCopy<Material>> slots;
    std::vector<OwnCopy<Material>> putAsides;  ///< its own copies that don't show, the oldest first
};

}  // namespace engine
