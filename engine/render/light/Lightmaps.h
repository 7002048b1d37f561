#pragma once

#include "engine/assets/Asset.h"
#include "engine/scene/Component.h"

#include <vector>

namespace engine {

/// Light that was computed beforehand. Any of them may be missing.
struct Lightmap {
    Handle<Texture>
        colour{};  ///< 0.5 leaves the colour of a surface as it is, so it can be lit twice as much
    Handle<Texture> direction{};  ///< kept: it would serve surfaces with relief, which there are none of
    /// Red is 0 where the main light never comes. With it, that light is still computed and not in `colour`.
    Handle<Texture> shadowMask{};

    bool operator==(const Lightmap&) const = default;
};

/// The one list for the whole process. A renderer says by `lightmapIndex` which one it takes, and by
/// `lightmapPlace` where its own part lies there. Main thread only.
namespace lightmaps {

const std::vector<Lightmap>& all();
/// As a whole; renderers keep their index.
void replace(std::vector<Lightmap> maps);

}  // namespace lightmaps

/// Brings a scene's own maps along. In its content, renderers count them from 0; here they move on to where
/// the maps have come to lie in the list. They leave it with the scene.
class SceneLightmaps final : public Component {
public:
    std::vector<Lightmap> maps;

protected:
    void onCreated() override;
    void onDestroyed() override;
};

}  // namespace engine
