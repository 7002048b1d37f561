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

/// Something in the world that cameras draw while it is live. SceneObject::collect<Renderer>() gives all
/// below an object.
class Renderer : public Component {
public:
    enum class Kind : std::int32_t { mesh, skinnedMesh, particles };
    virtual Kind rendererKind() const = 0;

    /// Goes before the queues of its materials.
    std::int32_t sortingOrder = 0;

    /// One for each part of the mesh; some may be none. These belong to all who show them.
    std::vector<Handle<Material>> sharedMaterials() const;
    void sharedMaterials(std::vector<Handle<Material>> materials);
    /// To be changed here only: copies, made when they are first asked for.
    std::vector<Handle<Material>> materials();

    /// The first one.
    Handle<Material> sharedMaterial() const;
    Handle<Material> material();
    void material(Handle<Material> material);

    /// In the world.
    virtual Bounds bounds() const = 0;

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    friend class DrawList;

    /// Adds what the camera sees of it.
    virtual void draw(DrawList& list) = 0;

    static std::vector<Renderer*> live;
    std::size_t place = 0;      ///< among the live ones
    std::uint64_t arrival = 0;  ///< grows with each one that becomes live
    std::vector<OwnCopy<Material>> slots;
};

}  // namespace engine
