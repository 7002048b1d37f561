#pragma once

#include <string>

namespace client {

/// Fills the first scene with the gallery instead of the game. It shows every widget of the engine's toolkit
/// in every state. Open it to see which widgets exist, and extend it when you add one. `bundlePath` is the
/// file with its pictures, which the build makes from sample/gallery. The controls that the game's screens
/// are built of have a gallery of their own, in sample/scripts/controls.lua.
void fillWidgetGallery(const std::string& bundlePath);

}  // namespace client
