#pragma once

#include "client/resource/loader/HeldFile.h"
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

/// Names that shaders of models use for physically based lighting.
struct ShaderKeywordDefine {
    static constexpr const char* PBS_ON = "_PBS_ON";
    static constexpr const char* PROP_PBS = "_PBS";
};

/// The shaders and materials that models and scenes share. They are in one bundle, which is loaded after the
/// content update and then never freed. Main thread only.
class ShaderMananger : public engine::Permanent {
public:
    static ShaderMananger& getInstance();

    /// Loads the bundle, unless it is loaded already.
    void init();

    /// Null until the bundle is loaded.
    engine::Handle<engine::Shader> getShader(const std::string& name) const;
    engine::Handle<engine::Material> getMaterial(const std::string& name) const;

    // The next functions change the materials of `go` and its children for all objects that share these
    // materials. Hidden children are skipped, unless `go` belongs to a template.

    /// Sets a property to an integer in all materials that have it, and turns off physically based lighting.
    static void SetPropertiesInSkinnedMeshDefaultValue(engine::SceneObject& go,
                                                       const std::string& propertyName, std::int32_t value);
    static void SetPropertiesInMeshDefaultValue(engine::SceneObject& go, const std::string& propertyName,
                                                std::int32_t value);
    static void SetKeywordsInSkinnedMesh(engine::SceneObject& go,
                                         const std::vector<std::string>& disableKeywords,
                                         const std::vector<std::string>& enableKeywords);

    /// Turns a keyword on or off for all shaders. Does nothing if the shader "XE/Character/CharacterMain"
    /// doesn't exist.
    static void SetKeywordEnableInShader(const std::string& keyword, bool enable);

private:
    ShaderMananger() = default;
    void onShaderLoaded(LoadRequest& request, const engine::Value& param);

    HeldFile<ShaderLoadParam> slp;
};

}  // namespace client
