#pragma once

#include <string>

namespace client {

/// Fills the first scene with every widget of the toolkit in every state, in place of the game. The first
/// thing to open when you wonder what exists, and the first to extend when you add something. `bundle` is the
/// file with its pictures, which the build makes from sample/gallery. The controls that the game's screens
/// are built of have a gallery of their own, in sample/scripts/controls.lua.
void fillGallery(const std::string& bundle);

}  // namespace client
