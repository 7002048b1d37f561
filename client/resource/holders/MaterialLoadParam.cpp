#include "client/resource/holders/MaterialLoadParam.h"

#include "engine/assets/Bundle.h"
#include "engine/render/Material.h"

namespace client {

template <class T>
engine::Handle<T> MaterialLoadParam::find(AssetsByName<T>& foundAssets, const std::string& name) const {
    if (const auto found = foundAssets.find(name); found != foundAssets.end()) return found->second;
    const engine::Handle<T> asset = _ab ? _ab->find<T>(name) : nullptr;
    if (asset) foundAssets[name] = asset;
    return asset;
}
template engine::Handle<engine::Shader> MaterialLoadParam::find(AssetsByName<engine::Shader>&,
                                                                const std::string&) const;
template engine::Handle<engine::ShaderVariantCollection> MaterialLoadParam::find(
    AssetsByName<engine::ShaderVariantCollection>&, const std::string&) const;

engine::Handle<engine::Material> MaterialLoadParam::getMaterial(const std::string& name) {
    return find(mats, name);
}

}  // namespace client
