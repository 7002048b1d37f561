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

/// Triangles that the UI toolkit draws in one go. While it exists, every camera that sees its layer draws it
/// in each frame. The code that makes it owns it; others hold a Handle to ask for its queue. Panel.cpp makes
/// those of the windows. Main thread only.
class DrawCall : public Tracked {
public:
    /// `place` is the object of the panel. The triangles lie in its space and on its layer, and show while it
    /// is live.
    explicit DrawCall(SceneObject& place);
    ~DrawCall() override;

    const Handle<SceneObject>& place() const { return object; }

    Mesh mesh;
    /// Without a material nothing is drawn. `queue` counts, not the queue of the material.
    Handle<Material> material;
    /// In place of the material's main texture, so that one material serves many pictures. When it has been
    /// destroyed, nothing is drawn.
    Handle<Texture> texture;
    /// Multiplies the opacity of everything in it, without new triangles.
    float alpha = 1;

    // README.md tells how these order the picture.
    int sortingOrder = 0;
    int queue = 3000;
    int panelDepth = 0;
    /// Solid models in front don't hide it. In an orthographic view they never do.
    bool coversModels = false;

    struct Clip {
        Handle<Transform> space;  ///< in which the region lies; without it nothing is clipped
        Rect region;
        Vector2 softness;  ///< how far the edges fade inwards: left and right, then bottom and top
    };
    /// Only what lies in all of these regions shows. Those after the fourth are ignored.
    std::vector<Clip> clips;

private:
    friend class DrawList;
    static std::vector<DrawCall*> all;  ///< the oldest first

    Handle<SceneObject> object;
    std::uint64_t number;  ///< higher for younger ones
};

}  // namespace engine
