#pragma once

#include "engine/render/Shader.h"

#include <vector>

namespace engine {

/// Those that are there without any content. Inside this folder only.
const std::vector<Shader::Source>& builtInShaders();

}  // namespace engine
