#pragma once

#include "client/resource/loader/Held.h"
#include "engine/core/Handle.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <vector>

namespace engine {
class Material;
class SceneObject;
class Shader;
class Value;
}  // namespace engine

namespace client {

class ShaderLoadParam;

/// Names in shaders of models that can be lit physically.
struct ShaderKeywordDefine {
    static constexpr const char* PBS_ON = "_PBS_ON";
    static constexpr const char* PROP_PBS = "_PBS";
};

/// The shaders and materials that models and scenes share. They come in one package, which is loaded when the
/// content is up to date and then stays. Main thread only.
class ShaderMananger : public engine::Permanent {
public:
    static ShaderMananger& getInstance();

    /// Loads the package, unless it is there.
    void init();

    /// By name; none before the package is there.
    engine::Handle<engine::Shader> getShader(const std::string& name) const;
    engine::Handle<engine::Material> getMaterial(const std::string& name) const;

    // These change a material for all objects that share it. They skip hidden objects, except in a template.

    /// Sets a property to a whole number in materials that have it, and turns their physical lighting off.
    static void SetPropertiesInSkinnedMeshDefaultValue(engine::SceneObject& go,
                                                       const std::string& propetiesName, std::int32_t value);
    static void SetPropertiesInMeshDefaultValue(engine::SceneObject& go, const std::string& propetiesName,
                                                std::int32_t value);
    static void SetKeywordsInSkinnedMesh(engine::SceneObject& go,
                                         const std::vector<std::string>& disableKeywords,
                                         const std::vector<std::string>& enableKeywords);

    /// For all shaders, if the content has the characters' shader.
    static void SetKeywordEnableInShader(const std::string& keyword, bool enable);

private:
    ShaderMananger() = default;
    void onShaderLoaded(LoadRequest& request, const engine::Value& param);

    Held<ShaderLoadParam> slp;
};

}  // namespace client
