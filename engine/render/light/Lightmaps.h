#pragma once

#include "engine/assets/Asset.h"
#include "engine/scene/Component.h"

#include <vector>

namespace engine {

/// Textures with light that was computed beforehand. Each of them may be missing.
struct Lightmap {
    Handle<Texture> colour{};     ///< 0.5 leaves the colour of a surface as it is, 1 doubles it
    Handle<Texture> direction{};  ///< stored without effect: no surface has a relief here
    /// Red is 0 where the main light never comes. With this map, that light is computed and not in `colour`.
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

/// Adds a scene's own maps to the list, and removes them with the scene. In the content, renderers count them
/// from 0. Here each `lightmapIndex` is changed to the place in the list.
class SceneLightmaps final : public Component {
public:
    std::vector<Lightmap> maps;

protected:
    void onCreated() override;
    void onDestroyed() override;
};

}  // namespace engine
