#pragma once

namespace engine {

/// Tells bundles how meshes, materials, shaders and their variants are read.
void addRenderAssetKinds();

}  // namespace engine
