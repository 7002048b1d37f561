#pragma once

#include "client/resource/holders/DecodingLoadParam.h"
#include "engine/assets/Asset.h"

#include <string>

namespace client {

/// A loaded picture for the user interface. It needs no mip levels, because it is shown in its own size.
class TextureLoadParam : public DecodingLoadParam {
public:
    TextureLoadParam() : TextureLoadParam(false) {}

    /// Null if the file isn't a picture.
    const engine::Handle<engine::Texture>& texture2d() const { return _texture2d; }

    bool checkRes() override { return static_cast<bool>(_texture2d); }
    void Destroy(bool removeAll = false) override;

protected:
    explicit TextureLoadParam(bool hasMipLevels)
        : DecodingLoadParam(CopyToLocalFolder::ifEncrypted), hasMipLevels(hasMipLevels) {}

    void decode(std::string bytes) override;

private:
    const bool hasMipLevels;
    engine::Handle<engine::Texture> _texture2d;
};

/// A loaded picture for an object in a scene. It has mip levels, because the object may be far away.
class TextureLoadSceneParam : public TextureLoadParam {
public:
    TextureLoadSceneParam() : TextureLoadParam(true) {}
};

}  // namespace client
