#pragma once

#include "engine/render/TextureReport.h"

#include <string>

namespace client {

// What the textures take, as developers read it.

std::string textureLine(const engine::TextureReport::Texture& texture);
std::string textureSums(const engine::TextureReport& report);

}  // namespace client
