#include "client/resource/holders/TextureLoadParam.h"

#include "client/resource/loader/Work.h"

namespace client {

void TextureLoadParam::decode(std::string bytes) {
    const auto file = std::make_shared<const std::string>(std::move(bytes));
    const auto work =
        Work<engine::Image>::start(file->size(), [file] { return engine::Image::decode(*file); });
    after(work, [this, work, file] {
        if (isDestroyed()) return;
        if (work->result.isEmpty()) return refuse("it is no picture");
        _texture2d = &engine::Texture::make(std::move(work->result), *file);
        _texture2d->hasMipLevels = hasMipLevels;
        saveToSd();
    });
}

void TextureLoadParam::Destroy(bool removeAll) {
    DecodingLoadParam::Destroy(removeAll);
    if (_texture2d) _texture2d->destroy();
}

}  // namespace client
