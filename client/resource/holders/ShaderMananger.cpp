#include "client/resource/holders/ShaderMananger.h"

#include "client/resource/UrlManager.h"
#include "client/resource/holders/ShaderLoadParam.h"
#include "engine/core/Log.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

#include <fmt/ranges.h>

namespace client {
namespace {

template <class Renderer, class Change>
void forEachMaterial(engine::SceneObject& go, const Change& change) {
    const auto searchScope = go.scene() ? engine::SearchScope::live : engine::SearchScope::liveAndHidden;
    for (const Renderer& renderer : go.collect<Renderer>(searchScope))
        for (const auto& material : renderer.sharedMaterials())
            if (material) change(*material);
}

template <class Renderer>
void setMaterialProperty(engine::SceneObject& go, const std::string& name, std::int32_t value) {
    forEachMaterial<Renderer>(go, [&](engine::Material& material) {
        if (!material.has(name)) return;
        material.set(name, static_cast<float>(value));
        material.keyword(ShaderKeywordDefine::PBS_ON, false);
    });
}

}  // namespace

ShaderMananger& ShaderMananger::getInstance() {
    static ShaderMananger& instance = *new ShaderMananger;
    return instance;
}

void ShaderMananger::init() {
    if (!slp)
        LoadManager::getInstance().LoadShader(UrlManager::fixFileSuffix("/shader/shaderpackage"),
                                              {this, &ShaderMananger::onShaderLoaded});
}

void ShaderMananger::onShaderLoaded(LoadRequest& request, const engine::Value& /*param*/) {
    slp = {request, "Map"};
}

engine::Handle<engine::Shader> ShaderMananger::getShader(const std::string& name) const {
    return slp ? slp->getShader(name) : nullptr;
}

engine::Handle<engine::Material> ShaderMananger::getMaterial(const std::string& name) const {
    return slp ? slp->getMaterial(name) : nullptr;
}

void ShaderMananger::SetPropertiesInSkinnedMeshDefaultValue(engine::SceneObject& go,
                                                            const std::string& propertyName,
                                                            std::int32_t value) {
    setMaterialProperty<engine::SkinnedMeshRenderer>(go, propertyName, value);
}
void ShaderMananger::SetPropertiesInMeshDefaultValue(engine::SceneObject& go, const std::string& propertyName,
                                                     std::int32_t value) {
    setMaterialProperty<engine::MeshRenderer>(go, propertyName, value);
}

void ShaderMananger::SetKeywordsInSkinnedMesh(engine::SceneObject& go,
                                              const std::vector<std::string>& disableKeywords,
                                              const std::vector<std::string>& enableKeywords) {
    forEachMaterial<engine::SkinnedMeshRenderer>(go, [&](engine::Material& material) {
        for (const std::string& keyword : enableKeywords) material.keyword(keyword, true);
        engine::log::info("MT Keywords: {}", fmt::join(material.keywords(), " , "));
        for (const std::string& keyword : disableKeywords) material.keyword(keyword, false);
    });
}

void ShaderMananger::SetKeywordEnableInShader(const std::string& keyword, bool enable) {
    if (engine::Shader::named("XE/Character/CharacterMain")) engine::shaderGlobals::keyword(keyword, enable);
}

}  // namespace client
