#pragma once

#include "engine/render/Shader.h"

#include <vector>

namespace engine {

/// The shaders that need no bundle. Inside this folder only.
const std::vector<Shader::Source>& builtInShaders();

}  // namespace engine
