#pragma once

#include "client/resource/holders/DecodingLoadParam.h"
#include "engine/assets/Asset.h"

#include <string>

namespace client {

/// A picture for the user interface, which shows it in its own size.
class TextureLoadParam : public DecodingLoadParam {
public:
    TextureLoadParam() : TextureLoadParam(false) {}

    /// None when the file is no picture.
    const engine::Handle<engine::Texture>& texture2d() const { return _texture2d; }

    bool checkRes() override { return static_cast<bool>(_texture2d); }
    void Destroy(bool removeAll = false) override;

protected:
    explicit TextureLoadParam(bool hasMipLevels)
        : DecodingLoadParam(LocalCopy::ofEnciphered), hasMipLevels(hasMipLevels) {}

    void decode(std::string bytes) override;

private:
    const bool hasMipLevels;
    engine::Handle<engine::Texture> _texture2d;
};

/// A picture on an object in a scene. It has mip levels, since the object may be far away.
class TextureLoadSceneParam : public TextureLoadParam {
public:
    TextureLoadSceneParam() : TextureLoadParam(true) {}
};

}  // namespace client
