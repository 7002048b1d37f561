#pragma once

#include "engine/image/Image.h"

#include <string_view>

namespace engine {

/// Reads only the size from a PNG or JPEG file; 0 x 0 when it is neither.
ImageSize sizeOfImageFile(std::string_view bytes);

}  // namespace engine
