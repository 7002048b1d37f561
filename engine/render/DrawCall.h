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

/// Triangles that the UI toolkit draws in one go. Whoever makes it owns it; from then on every camera that
/// sees its layer draws it in each frame, until it is destroyed. Others hold a Handle to ask for its queue.
/// Main thread only. Panel.cpp makes those of the windows.
class DrawCall : public Tracked {
public:
    /// Its triangles lie in the space of this object and on its layer, and show while it is live: the object
    /// of the panel.
    explicit DrawCall(SceneObject& place);
    ~DrawCall() override;

    const Handle<SceneObject>& place() const { return object; }

    Mesh mesh;
    /// None draws nothing. Its own queue doesn't count here.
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
    /// No solid thing hides it, as it always is in an orthographic view.
    bool coversModels = false;

    struct Clip {
        Handle<Transform> space;  ///< in which the region lies; without it nothing is clipped
        Rect region;
        Vector2 softness;  ///< how far inside its left and right, and its other edges, it fades out
    };
    /// It shows only where all of them do. The first four count.
    std::vector<Clip> clips;

private:
    friend class DrawList;
    static std::vector<DrawCall*> all;  ///< the oldest first

    Handle<SceneObject> object;
    std::uint64_t number;  ///< grows with each one
};

}  // namespace engine
