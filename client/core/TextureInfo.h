#pragma once

#include "engine/render/TextureReport.h"

#include <string>

namespace client {

// The memory of the textures as text, for developers.

std::string textureLine(const engine::TextureReport::Texture& texture);
std::string textureSums(const engine::TextureReport& report);

}  // namespace client
