#pragma once

#include "engine/core/Handle.h"
#include "engine/math/Rect.h"
#include "engine/math/Vector.h"
#include "engine/render/Mesh.h"

#include <cstdint>
#include <vector>

namespace engine {

class Material;
class SceneObject;
class Transform;

/// Triangles of the user interface that are drawn together. As long as a DrawCall exists, every camera that
/// shows its layer draws it in each frame. The code that creates a DrawCall, like engine/ui/Panel.cpp, owns
/// it; other code holds a Handle. Main thread only.
class DrawCall : public Tracked {
public:
    /// `sceneObject` is the panel's object. The triangles lie in the space of this object and on its layer,
    /// and are visible while it is live.
    explicit DrawCall(SceneObject& sceneObject);
    ~DrawCall() override;

    const Handle<SceneObject>& panelObject() const { return object; }

    Mesh mesh;
    /// Without a material, nothing is drawn. `queue` is used instead of the queue of the material.
    Handle<Material> material;
    /// Replaces the material's main texture, so that draw calls with different textures can share a material.
    /// If this texture was destroyed, nothing is drawn.
    Handle<Texture> texture;
    /// The opacity of all triangles together. Changing it is fast, because the mesh stays the same.
    float alpha = 1;

    // These values decide what is drawn first, see README.md.
    int sortingOrder = 0;
    int queue = 3000;
    int panelDepth = 0;
    /// If true, the triangles are visible even behind opaque models. In an orthographic view, they always
    /// are.
    bool isDrawnOverModels = false;

    struct Clip {
        Handle<Transform>
            coordinateSpace;  ///< the coordinate space of `region`; if empty, nothing is clipped
        Rect region;
        Vector2 softness;  ///< width of the fading edges: x is for left and right, y for bottom and top
    };
    /// Only what lies in all of these regions is visible. Regions after the fourth are ignored.
    std::vector<Clip> clips;

private:
    friend class DrawList;
    static std::vector<DrawCall*> allDrawCalls;  ///< all existing draw calls, the oldest first

    Handle<SceneObject> object;
    std::uint64_t creationNumber;  ///< higher for draw calls that were created later
};

}  // namespace engine
