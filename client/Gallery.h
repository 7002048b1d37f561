#pragma once

#include <string>

namespace client {

/// Fills the first scene with every widget in every state, in place of the game. The first thing to open when
/// you wonder what exists, and the first to extend when you add something. `bundle` is the file with its
/// pictures, which the build makes from sample/gallery.
void fillGallery(const std::string& bundle);

}  // namespace client
