#pragma once

#include "engine/core/Handle.h"

namespace engine {

class Material;
class Shader;

/// The shader of sprites, pictures and letters, unless they have another one.
const Handle<Shader>& pictureShader();

/// One material for each shader, so that widgets without a material of their own can be drawn together.
Handle<Material> sharedMaterial(const Handle<Shader>& shader = pictureShader());

}  // namespace engine
