#pragma once

#include "engine/render/Shader.h"

#include <vector>

namespace engine {

/// The shaders that are always there, without a bundle. Only for engine/render and tests.
const std::vector<Shader::Source>& builtInShaders();

}  // namespace engine
