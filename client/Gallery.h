#pragma once

#include <string>

namespace client {

/// Fills the first scene with the gallery instead of the game. It shows the labels, sprites, pictures, input
/// fields, panels and tables of the engine's toolkit. Extend it when you add a widget. `bundlePath` is the
/// file with its pictures, which the build makes from sample/gallery. The controls that the game's screens
/// are built of have a gallery of their own, in sample/scripts/controls.lua.
void fillWidgetGallery(const std::string& bundlePath);

}  // namespace client
