#pragma once

#include "engine/render/TextureReport.h"

#include <string>

namespace client {

// These functions describe the memory of textures as text, for developers.

std::string describeTexture(const engine::TextureReport::Texture& texture);
std::string describeTextureTotals(const engine::TextureReport& report);

}  // namespace client
