#include "client/resource/holders/LightMapLoadParam.h"

namespace client {

std::string LightMapLoadParam::configStr() {
    const auto text = firstAsset<engine::TextAsset>();
    return text ? std::string(text->text()) : std::string();
}

const std::vector<LightMapLoadParam::TextureHandle>& LightMapLoadParam::lightmapDataList() {
    const auto& assets = objects();
    for (std::size_t i = _textureList.size() + 1; i < assets.size(); ++i)
        _textureList.emplace_back(dynamic_cast<engine::Texture*>(assets[i].get()));
    return _textureList;
}

const std::unordered_map<std::string, LightMapLoadParam::TextureHandle>&
LightMapLoadParam::lightmapDataDic() {
    if (_lightmapDataDic.empty())
        for (const TextureHandle& texture : lightmapDataList())
            if (texture) _lightmapDataDic[texture->name()] = texture;
    return _lightmapDataDic;
}

}  // namespace client
