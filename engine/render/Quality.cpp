#include "engine/render/Quality.h"

#include <algorithm>

namespace engine {

Quality& Quality::getInstance() {
    static Quality& instance = *new Quality;
    return instance;
}

void TextureStreaming::mipBias(float value) {
    ownMipBias = std::clamp(value, 0.0f, 7.0f);
}

}  // namespace engine
