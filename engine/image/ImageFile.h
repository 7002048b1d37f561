#pragma once

#include "engine/image/Image.h"

#include <string_view>

namespace engine {

/// Reads only the size from a PNG or JPEG file. Returns 0 x 0 for other files.
ImageSize sizeOfImageFile(std::string_view bytes);

}  // namespace engine
