#pragma once

#include "engine/image/Image.h"

#include <string_view>

namespace engine {

/// What a PNG or JPEG file tells about itself, without decoding it; 0 x 0 when it is neither.
ImageSize sizeOfImageFile(std::string_view bytes);

}  // namespace engine
