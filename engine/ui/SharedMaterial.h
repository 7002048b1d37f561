#pragma once

#include "engine/core/Handle.h"

namespace engine {

class Material;
class Shader;

const Handle<Shader>& defaultWidgetShader();

/// Returns the same material for each call with this shader. Widgets that have no material of their own use
/// it, so that they can share draw calls.
Handle<Material> sharedMaterial(const Handle<Shader>& shader = defaultWidgetShader());

}  // namespace engine
