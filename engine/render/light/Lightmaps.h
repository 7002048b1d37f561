#pragma once

#include "engine/assets/Asset.h"
#include "engine/scene/Component.h"

#include <vector>

namespace engine {

/// Textures with light that was computed beforehand. Each of them may be missing.
struct Lightmap {
    Handle<Texture> colour{};     ///< 0.5 leaves the colour of a surface as it is, 1 doubles it
    Handle<Texture> direction{};  ///< no effect: only needed for normal maps, which the engine doesn't have
    /// The red channel is 0 where the main light never arrives. If there is a shadow mask, the main light
    /// isn't part of `colour`, but is computed in each frame.
    Handle<Texture> shadowMask{};

    bool operator==(const Lightmap&) const = default;
};

/// The list of all lightmaps in use, see Renderer::lightmapIndex. Main thread only.
namespace lightmaps {

const std::vector<Lightmap>& all();
/// Replaces the list. Each Renderer::lightmapIndex stays the same, but refers to the new list from now on.
void replace(std::vector<Lightmap> maps);

}  // namespace lightmaps

/// Adds the lightmaps of a scene to the list, and removes them with the scene. In a scene's file, each
/// `lightmapIndex` counts from 0 among the lightmaps of that scene. When the scene is loaded, it is changed
/// to the index in the whole list.
class SceneLightmaps final : public Component {
public:
    std::vector<Lightmap> maps;

protected:
    void onCreated() override;
    void onDestroyed() override;
};

}  // namespace engine
