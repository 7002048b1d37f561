#include "engine/ui/SharedMaterial.h"

#include "engine/render/Material.h"

#include <unordered_map>

namespace engine {

const Handle<Shader>& defaultWidgetShader() {
    static const Handle<Shader> shader = Shader::named("Unlit/Transparent Colored");
    return shader;
}

Handle<Material> sharedMaterial(const Handle<Shader>& shader) {
    static auto& materials = *new std::unordered_map<Handle<Shader>, Handle<Material>>;
    Handle<Material>& material = materials[shader];
    if (!material) material = Material::make(shader);
    return material;
}

}  // namespace engine
