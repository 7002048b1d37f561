#include "engine/render/gl/GlTexture.h"

#include "engine/core/Background.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace engine {
namespace {

struct Pixels {
    int width;
    int height;
    std::vector<std::uint8_t> data;
};

/// A part of a picture, row by row, with colours multiplied by their opacity.
std::vector<std::uint8_t> premultipliedPixels(const Image& image, int left, int bottom, int width,
                                              int height) {
    std::vector<std::uint8_t> result(static_cast<std::size_t>(width) * height * 4);
    std::uint8_t* targetPixel = result.data();
    for (int row = 0; row < height; ++row) {
        const std::uint8_t* sourcePixel =
            image.data().data() + (static_cast<std::size_t>(bottom + row) * image.width() + left) * 4;
        for (int i = 0; i < width; ++i, sourcePixel += 4, targetPixel += 4) {
            for (int channel = 0; channel < 3; ++channel)
                targetPixel[channel] =
                    static_cast<std::uint8_t>((sourcePixel[channel] * sourcePixel[3] + 127) / 255);
            targetPixel[3] = sourcePixel[3];
        }
    }
    return result;
}

bool isAreaOpaque(const Image& image, int left, int bottom, int width, int height) {
    std::uint8_t combinedAlpha = 255;
    for (int row = bottom; row < bottom + height; ++row) {
        const std::uint8_t* pixel =
            image.data().data() + (static_cast<std::size_t>(row) * image.width() + left) * 4;
        for (int i = 0; i < width; ++i) combinedAlpha &= pixel[i * 4 + 3];
    }
    return combinedAlpha == 255;
}

/// The picture at half its size: each new pixel is the average of four.
Pixels halved(const Pixels& original) {
    Pixels half{std::max(original.width / 2, 1), std::max(original.height / 2, 1), {}};
    half.data.resize(static_cast<std::size_t>(half.width) * half.height * 4);
    const std::size_t offsetToRight = original.width > 1 ? 4 : 0;
    const std::size_t offsetToAbove = original.height > 1 ? static_cast<std::size_t>(original.width) * 4 : 0;
    std::uint8_t* targetByte = half.data.data();
    for (int y = 0; y < half.height; ++y) {
        const std::uint8_t* pixel = original.data.data() + static_cast<std::size_t>(y) * 2 * offsetToAbove;
        for (int x = 0; x < half.width; ++x, pixel += 2 * offsetToRight)
            for (std::size_t channel = 0; channel < 4; ++channel, ++targetByte)
                *targetByte = static_cast<std::uint8_t>((pixel[channel] + pixel[offsetToRight + channel] +
                                                         pixel[offsetToAbove + channel] +
                                                         pixel[offsetToAbove + offsetToRight + channel] + 2) /
                                                        4);
    }
    return half;
}

}  // namespace

void GlSamplers::make() {
    glGenSamplers(samplerNames.size(), samplerNames.data());
    for (std::size_t i = 0; i < samplerNames.size(); ++i) {
        const GLint wrapMode = i & repeating ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        glSamplerParameteri(samplerNames[i], GL_TEXTURE_WRAP_S, wrapMode);
        glSamplerParameteri(samplerNames[i], GL_TEXTURE_WRAP_T, wrapMode);
        glSamplerParameteri(samplerNames[i], GL_TEXTURE_MIN_FILTER,
                            i & withMipLevels ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
        glSamplerParameteri(samplerNames[i], GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    }
}

/// A texture that is being sent to the device in steps, with all its mip levels.
struct GlTexture::PendingUpload {
    explicit PendingUpload(bool isPremultiplied) : isPremultiplied(isPremultiplied) {}

    const bool isPremultiplied;
    std::atomic<bool> areMipLevelsReady = false;
    bool isOpaque = false;
    std::vector<Pixels> mipLevels;
    /// Memory of the size that the driver will need for the texture. It is freed right before the driver
    /// allocates its own. A driver that draws in software then gets the same memory pages again. Getting new
    /// ones from the system may delay a frame by 0.1 s and more.
    std::vector<std::uint8_t> reservedMemory;

    GLuint name = 0;
    std::size_t levelIndex = 0;
    int nextRow = 0;

    void makeMipLevels(const Image& image, bool hasMipLevels) {
        const int width = image.width(), height = image.height();
        isOpaque = isAreaOpaque(image, 0, 0, width, height);
        mipLevels.push_back(
            {width, height,
             isPremultiplied && !isOpaque ? premultipliedPixels(image, 0, 0, width, height) : image.data()});
        while (hasMipLevels && std::max(mipLevels.back().width, mipLevels.back().height) > 1)
            mipLevels.push_back(halved(mipLevels.back()));
        reservedMemory.resize(mipLevels.front().data.size() * 3 / 2);
    }
};

GlTexture::~GlTexture() {
    deleteDeviceTextures();
}

void GlTexture::deleteDeviceTextures() {
    if (!isUsable()) return;
    cancelUpload();
    for (DeviceTexture* texture : {&plainTexture, &premultipliedTexture}) {
        glDeleteTextures(1, &texture->name);
        *texture = {};
    }
}

void GlTexture::cancelUpload() {
    if (pendingUpload) glDeleteTextures(1, &pendingUpload->name);
    pendingUpload.reset();
}

void GlTexture::updateSize(const Texture& source) {
    width = source.width();
    height = source.height();
    GLint maxTextureSize = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &maxTextureSize);
    if (std::max(width, height) > maxTextureSize)
        log::warn("texture '{}': {} x {} is too large for this graphics device, so it stays black",
                  source.name(), width, height);
}

GlTexture::Progress GlTexture::uploadWholeTexture(const Texture& source, bool isPremultiplied) {
    cancelUpload();
    updateSize(source);
    const Image& image = source.image();
    isOpaque = isAreaOpaque(image, 0, 0, width, height);
    DeviceTexture& deviceTexture = deviceTextureFor(isPremultiplied);
    glGenTextures(1, &deviceTexture.name);
    if (!deviceTexture.name) return Progress::waiting;
    glBindTexture(GL_TEXTURE_2D, deviceTexture.name);
    const auto uploadPixels = [&](const std::vector<std::uint8_t>& pixels) {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    };
    &deviceTexture == &premultipliedTexture ? uploadPixels(premultipliedPixels(image, 0, 0, width, height))
                                            : uploadPixels(image.data());
    source.changedArea = {};
    if (!source.encodedImage.empty()) source.ownImage = {};
    return Progress::isDone;
}

GlTexture::Progress GlTexture::uploadNextRows(const Texture& source, bool isPremultiplied) {
    if (!pendingUpload) {
        pendingUpload = std::make_shared<PendingUpload>(isPremultiplied);
        // The picture is moved to the background task. If other code asks for it later, it is decoded again
        // from the file.
        background::run([upload = pendingUpload, file = source.encodedImage, hasMipLevels = source.hasMipmaps,
                         image = std::make_shared<Image>(std::exchange(source.ownImage, {}))] {
            upload->makeMipLevels(image->isEmpty() ? Image::decode(file) : *image, hasMipLevels);
            upload->areMipLevelsReady = true;
        });
    }
    if (!pendingUpload->areMipLevelsReady) return Progress::waiting;
    if (!pendingUpload->name) {
        updateSize(source);
        std::exchange(pendingUpload->reservedMemory, {});
        glGenTextures(1, &pendingUpload->name);
        glBindTexture(GL_TEXTURE_2D, pendingUpload->name);
        glTexStorage2D(GL_TEXTURE_2D, static_cast<GLsizei>(pendingUpload->mipLevels.size()), GL_RGBA8, width,
                       height);
    }
    glBindTexture(GL_TEXTURE_2D, pendingUpload->name);
    const Pixels& level = pendingUpload->mipLevels[pendingUpload->levelIndex];
    constexpr int maxBytesPerStep = 1 << 20;
    const int rowCount =
        std::clamp(maxBytesPerStep / (level.width * 4), 1, level.height - pendingUpload->nextRow);
    glTexSubImage2D(GL_TEXTURE_2D, static_cast<GLint>(pendingUpload->levelIndex), 0, pendingUpload->nextRow,
                    level.width, rowCount, GL_RGBA, GL_UNSIGNED_BYTE,
                    level.data.data() + static_cast<std::size_t>(pendingUpload->nextRow) * level.width * 4);
    pendingUpload->nextRow += rowCount;
    if (pendingUpload->nextRow < level.height) return Progress::uploading;
    pendingUpload->nextRow = 0;
    if (++pendingUpload->levelIndex < pendingUpload->mipLevels.size()) return Progress::uploading;

    isOpaque = pendingUpload->isOpaque;
    deviceTextureFor(pendingUpload->isPremultiplied) = {pendingUpload->name, true};
    pendingUpload.reset();
    return isUploaded(isPremultiplied) ? Progress::isDone : Progress::uploading;
}

void GlTexture::update(const Texture& source) {
    const auto [left, bottom, right, top] = std::exchange(source.changedArea, {});
    const Image& image = source.image();
    const int columns = right - left, rows = top - bottom;
    const bool becomesTransparent = isOpaque && !isAreaOpaque(image, left, bottom, columns, rows);
    if (pendingUpload || width != image.width() || height != image.height() || becomesTransparent)
        return deleteDeviceTextures();
    if (plainTexture.name) {
        glBindTexture(GL_TEXTURE_2D, plainTexture.name);
        glPixelStorei(GL_UNPACK_ROW_LENGTH, width);
        glTexSubImage2D(GL_TEXTURE_2D, 0, left, bottom, columns, rows, GL_RGBA, GL_UNSIGNED_BYTE,
                        image.data().data() + (static_cast<std::size_t>(bottom) * width + left) * 4);
        glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    }
    if (premultipliedTexture.name) {
        glBindTexture(GL_TEXTURE_2D, premultipliedTexture.name);
        const auto pixels = premultipliedPixels(image, left, bottom, columns, rows);
        glTexSubImage2D(GL_TEXTURE_2D, 0, left, bottom, columns, rows, GL_RGBA, GL_UNSIGNED_BYTE,
                        pixels.data());
    }
    plainTexture.areMipLevelsUpToDate = premultipliedTexture.areMipLevelsUpToDate = false;
}

void GlTexture::bind(const Texture& source, bool isPremultiplied) {
    DeviceTexture& deviceTexture = deviceTextureFor(isPremultiplied);
    glBindTexture(GL_TEXTURE_2D, deviceTexture.name);
    if (source.hasMipmaps && !std::exchange(deviceTexture.areMipLevelsUpToDate, true))
        glGenerateMipmap(GL_TEXTURE_2D);
}

}  // namespace engine
