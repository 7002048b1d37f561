#include "client/resource/holders/TextureLoadParam.h"

#include "client/resource/loader/BackgroundTask.h"
#include "engine/core/Log.h"
#include "engine/image/ImageFile.h"

#include <memory>

namespace client {
namespace {

/// Maximum number of pixels of a picture that a player may upload. Without this limit, a file of 8 KB could
/// take 256 MB for its pixels, and a list of players shows many pictures.
constexpr std::int64_t maxPixelsOfPlayerPicture = 2000 * 3000;

engine::Image decodePicture(const std::string& fileBytes, bool isPlayerPicture) {
    const engine::ImageSize size = isPlayerPicture ? engine::sizeOfImageFile(fileBytes) : engine::ImageSize();
    if (std::int64_t{size.width} * size.height <= maxPixelsOfPlayerPicture)
        return engine::Image::decode(fileBytes);
    engine::log::error("image: a player's picture of {} x {} is too large", size.width, size.height);
    return {};
}

}  // namespace

void TextureLoadParam::decode(std::string bytes) {
    const auto fileBytes = std::make_shared<const std::string>(std::move(bytes));
    // A picture with a full address can come from any server. So it is treated like a player's picture.
    const bool isPlayerPicture = url.starts_with("http");
    const auto task = BackgroundTask<engine::Image>::start(
        isPlayerPicture ? unknownByteCount : fileBytes->size(),
        [fileBytes, isPlayerPicture] { return decodePicture(*fileBytes, isPlayerPicture); });
    runAfter(task, [this, task, fileBytes] {
        if (isDestroyed()) return;
        if (task->result.isEmpty()) return rejectFile("it is no picture");
        _texture2d = &engine::Texture::make(std::move(task->result), *fileBytes);
        _texture2d->hasMipmaps = hasMipLevels;
        saveToSd();
    });
}

void TextureLoadParam::Destroy(bool removeAll) {
    DecodingLoadParam::Destroy(removeAll);
    if (_texture2d) _texture2d->destroy();
}

}  // namespace client
