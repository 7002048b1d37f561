#pragma once

#include "client/resource/holders/LazyBundleLoadParam.h"

#include <string>
#include <unordered_map>
#include <vector>

namespace client {

/// Baked light: a text that tells which object uses which part of which picture, then the pictures.
class LightMapLoadParam : public LazyBundleLoadParam {
public:
    using Picture = engine::Handle<engine::Texture>;

    /// JSON; empty when the bundle doesn't begin with a text.
    std::string configStr();
    /// The assets after the text, with none in place of each that is no picture.
    const std::vector<Picture>& lightmapDataList();
    const std::unordered_map<std::string, Picture>& lightmapDataDic();

    bool checkRes() override { return _bytes || _ab; }
    void initByBytes(std::string bytes) override { decode(std::move(bytes)); }

private:
    std::vector<Picture> _textureList;
    std::unordered_map<std::string, Picture> _lightmapDataDic;
};

}  // namespace client
