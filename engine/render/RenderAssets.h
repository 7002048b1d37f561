#pragma once

namespace engine {

/// Registers the functions that read meshes, materials, shaders and shader variants from bundles.
void registerRenderAssetKinds();

}  // namespace engine
