#pragma once

#include "client/resource/holders/MaterialLoadParam.h"

namespace engine {
class Shader;
class ShaderVariantCollection;
}  // namespace engine

namespace client {

/// A loaded bundle of materials and shaders. The shader variants that the bundle lists are prepared when it
/// is loaded, so that no later frame has to wait for them.
class ShaderLoadParam : public MaterialLoadParam {
public:
    /// Finds a shader by its own name or by the name of its file.
    engine::Handle<engine::Shader> getShader(const std::string& name) { return find(shaders, name); }
    engine::Handle<engine::ShaderVariantCollection> getSVC(const std::string& name) {
        return find(shaderVariantCollections, name);
    }

protected:
    void onAssetsLoaded() override { WarmupShaderVariants(); }

private:
    void WarmupShaderVariants();

    AssetsByName<engine::Shader> shaders;
    AssetsByName<engine::ShaderVariantCollection> shaderVariantCollections;
};

}  // namespace client
