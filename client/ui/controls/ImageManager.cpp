#include "client/ui/controls/ImageManager.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/resource/holders/TextureLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "engine/app/Files.h"
#include "engine/core/Error.h"
#include "engine/image/ImageFile.h"

#include <string_view>

namespace client {
namespace {

enum UploadCheckCode : std::int32_t {
    acceptable = 0,
    tooLarge = 1,
    tooManyBytes = 2,
    tooSmall = 3,
    unreadable = 4
};

constexpr engine::ImageSize maxUploadDimensions{2000, 3000};
constexpr int minUploadSideLength = 9;
constexpr std::uint64_t maxUploadBytes = 5 * 1024 * 1024;

UploadCheckCode checkPictureSize(const engine::ImageSize& size) {
    if (size.width < minUploadSideLength || size.height < minUploadSideLength) return tooSmall;
    if (size.width > maxUploadDimensions.width || size.height > maxUploadDimensions.height) return tooLarge;
    return acceptable;
}

void reportCheckResult(const std::string& path, UploadCheckCode code) {
    MsgUtil::callFunc(EventNames::CHECKIMG_UPLOAD, path + "|" + std::to_string(code));
}

}  // namespace

ImageManager& ImageManager::getInstance() {
    static ImageManager& instance = *new ImageManager;
    return instance;
}

void ImageManager::checkImgNew(const std::string& path) {
    if (path.empty()) return reportCheckResult(path, unreadable);
    // Each call of checkImgNew() creates a callback of its own, so that removeLoad() cancels only the load of
    // this call.
    const DownCompleteDelegate loadedCallback = [this](LoadRequest& request, const engine::Value&) {
        onLoaded(request);
    };
    const auto failedCallback = [loadedCallback](LoadRequest& request) {
        // Without this, the loader would try again, and reportCheckResult() would be called after each failed
        // try.
        LoadManager::getInstance().removeLoad(request.url(), loadedCallback);
        reportCheckResult(request.url(), unreadable);
    };
    // With another errMaxNum, the loader would refuse an address that has failed often, and not call back.
    LoadManager::getInstance().LoadImg(
        path, loadedCallback,
        {.errorFun = failedCallback, .priority = 99, .keepTime = 30.0f, .isReal = true, .errMaxNum = 0});
}

void ImageManager::onLoaded(const LoadRequest& request) {
    UploadCheckCode code = unreadable;
    if (HeldFile<TextureLoadParam> picture(request, "Image"); picture && picture->texture2d()) {
        const engine::ImageSize size{picture->texture2d()->width(), picture->texture2d()->height()};
        const std::uint64_t byteCount = std::uint64_t{4} * size.width * size.height;
        code = checkPictureSize(size);
        if (code == acceptable && byteCount > maxUploadBytes) code = tooManyBytes;
        picture.giveBack(code != acceptable);
    }
    reportCheckResult(request.url(), code);
}

std::int32_t ImageManager::checkImg(const std::string& path) const {
    try {
        if (engine::files::fileSize(path) > maxUploadBytes) return tooManyBytes;
        const std::int32_t code = checkPic({engine::files::read(path)});
        return code == tooSmall ? tooLarge : code;
    } catch (const engine::FileError&) {
        return unreadable;
    }
}

std::int32_t ImageManager::checkPic(const engine::Bytes& bytes) const {
    const engine::ImageSize size = engine::sizeOfImageFile(bytes.data);
    if (size.width == 0) return unreadable;
    const UploadCheckCode code = checkPictureSize(size);
    // An incomplete file may still contain the size of its picture, so the picture is decoded, too.
    return code == acceptable && engine::Image::decode(bytes.data, maxUploadDimensions).isEmpty() ? unreadable
                                                                                                  : code;
}

engine::Bytes ImageManager::cutImage(const std::string& path, std::int32_t showWidth, std::int32_t showHeight,
                                     std::int32_t cutLeftX, std::int32_t cutLeftY, std::int32_t cutWidth,
                                     std::int32_t cutHeight) const {
    const std::string file = engine::files::read(path);
    const engine::ImageSize size = engine::sizeOfImageFile(file);
    if (std::int64_t{size.width} * size.height > engine::maxPhotoPixels) {
        reportCheckResult(path, tooLarge);  // the scripts then show the player a message
        throw engine::Error("{} is too large to be cut: {} x {}", path, size.width, size.height);
    }
    const engine::Image fullImage = engine::Image::decode(file, size);
    if (fullImage.isEmpty()) throw engine::Error("{} is no picture that can be cut", path);
    if (showWidth <= 0 || showHeight <= 0 || cutWidth <= 0 || cutHeight <= 0 ||
        cutWidth > maxUploadDimensions.width || cutHeight > maxUploadDimensions.height)
        throw engine::ArgumentError("no picture of {} x {} can be cut to {} x {}", showWidth, showHeight,
                                    cutWidth, cutHeight);
    const double scaleX = static_cast<double>(fullImage.width()) / showWidth;
    const double scaleY = static_cast<double>(fullImage.height()) / showHeight;
    engine::Image croppedImage(cutWidth, cutHeight);
    for (int y = 0; y < cutHeight; ++y)
        for (int x = 0; x < cutWidth; ++x)
            croppedImage.pixel(x, y,
                               fullImage.pixel(static_cast<int>((cutLeftX + x) * scaleX),
                                               static_cast<int>((cutLeftY + y) * scaleY)));
    return {croppedImage.encodePng()};
}

}  // namespace client
