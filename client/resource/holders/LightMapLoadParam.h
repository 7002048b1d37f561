#pragma once

#include "client/resource/holders/LazyBundleLoadParam.h"

#include <string>
#include <unordered_map>
#include <vector>

namespace client {

/// Loaded light maps. The bundle begins with a text that says which object uses which part of which texture.
/// The textures follow.
class LightMapLoadParam : public LazyBundleLoadParam {
public:
    using TextureHandle = engine::Handle<engine::Texture>;

    /// The text of the bundle, as JSON. Empty if the bundle doesn't begin with a text.
    std::string configStr();
    /// The textures after the text. An asset that isn't a texture is null in this list.
    const std::vector<TextureHandle>& lightmapDataList();
    const std::unordered_map<std::string, TextureHandle>& lightmapDataDic();

    bool checkRes() override { return _bytes || _ab; }
    void initByBytes(std::string bytes) override { decode(std::move(bytes)); }

private:
    std::vector<TextureHandle> _textureList;
    std::unordered_map<std::string, TextureHandle> _lightmapDataDic;
};

}  // namespace client
