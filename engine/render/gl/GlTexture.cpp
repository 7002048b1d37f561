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
    std::uint8_t* to = result.data();
    for (int row = 0; row < height; ++row) {
        const std::uint8_t* from =
            image.data().data() + (static_cast<std::size_t>(bottom + row) * image.width() + left) * 4;
        for (int i = 0; i < width; ++i, from += 4, to += 4) {
            for (int channel = 0; channel < 3; ++channel)
                to[channel] = static_cast<std::uint8_t>((from[channel] * from[3] + 127) / 255);
            to[3] = from[3];
        }
    }
    return result;
}

bool isAreaOpaque(const Image& image, int left, int bottom, int width, int height) {
    std::uint8_t all = 255;
    for (int row = bottom; row < bottom + height; ++row) {
        const std::uint8_t* pixel =
            image.data().data() + (static_cast<std::size_t>(row) * image.width() + left) * 4;
        for (int i = 0; i < width; ++i) all &= pixel[i * 4 + 3];
    }
    return all == 255;
}

/// The picture at half its size: each new pixel is the average of four.
Pixels halved(const Pixels& from) {
    Pixels half{std::max(from.width / 2, 1), std::max(from.height / 2, 1), {}};
    half.data.resize(static_cast<std::size_t>(half.width) * half.height * 4);
    const std::size_t right = from.width > 1 ? 4 : 0;
    const std::size_t above = from.height > 1 ? static_cast<std::size_t>(from.width) * 4 : 0;
    std::uint8_t* to = half.data.data();
    for (int y = 0; y < half.height; ++y) {
        const std::uint8_t* pixel = from.data.data() + static_cast<std::size_t>(y) * 2 * above;
        for (int x = 0; x < half.width; ++x, pixel += 2 * right)
            for (std::size_t channel = 0; channel < 4; ++channel, ++to)
                *to =
                    static_cast<std::uint8_t>((pixel[channel] + pixel[right + channel] +
                                               pixel[above + channel] + pixel[above + right + channel] + 2) /
                                              4);
    }
    return half;
}

}  // namespace

void GlSamplers::make() {
    glGenSamplers(all.size(), all.data());
    for (std::size_t i = 0; i < all.size(); ++i) {
        const GLint edge = i & repeating ? GL_REPEAT : GL_CLAMP_TO_EDGE;
        glSamplerParameteri(all[i], GL_TEXTURE_WRAP_S, edge);
        glSamplerParameteri(all[i], GL_TEXTURE_WRAP_T, edge);
        glSamplerParameteri(all[i], GL_TEXTURE_MIN_FILTER,
                            i & withMipLevels ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
        glSamplerParameteri(all[i], GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    }
}

/// A texture that is being sent to the device in steps, with all its mip levels.
struct GlTexture::PendingUpload {
    explicit PendingUpload(bool isPremultiplied) : isPremultiplied(isPremultiplied) {}

    const bool isPremultiplied;
    std::atomic<bool> areMipLevelsReady = false;
    bool isOpaque = false;
    std::vector<Pixels> all;
    /// Memory of the size that the driver will need for the texture. It is freed right before the driver
    /// allocates its own. A driver that draws in software then gets the same memory pages again. Getting new
    /// ones from the system may delay a frame by 0.1 s and more.
    std::vector<std::uint8_t> room;

    GLuint name = 0;
    std::size_t level = 0;
    int row = 0;

    void make(const Image& image, bool hasMipLevels) {
        const int width = image.width(), height = image.height();
        isOpaque = isAreaOpaque(image, 0, 0, width, height);
        all.push_back(
            {width, height,
             isPremultiplied && !isOpaque ? premultipliedPixels(image, 0, 0, width, height) : image.data()});
        while (hasMipLevels && std::max(all.back().width, all.back().height) > 1)
            all.push_back(halved(all.back()));
        room.resize(all.front().data.size() * 3 / 2);
    }
};

GlTexture::~GlTexture() {
    forget();
}

void GlTexture::forget() {
    if (!isUsable()) return;
    cancelUpload();
    for (Form* form : {&plain, &multiplied}) {
        glDeleteTextures(1, &form->name);
        *form = {};
    }
}

void GlTexture::cancelUpload() {
    if (coming) glDeleteTextures(1, &coming->name);
    coming.reset();
}

void GlTexture::measure(const Texture& source) {
    width = source.width();
    height = source.height();
    GLint longest = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &longest);
    if (std::max(width, height) > longest)
        log::warn("texture '{}': {} x {} is too large for this graphics device, so it stays black",
                  source.name(), width, height);
}

GlTexture::Progress GlTexture::send(const Texture& source, bool isPremultiplied) {
    cancelUpload();
    measure(source);
    const Image& image = source.image();
    isOpaque = isAreaOpaque(image, 0, 0, width, height);
    Form& form = deviceTextureFor(isPremultiplied);
    glGenTextures(1, &form.name);
    if (!form.name) return Progress::waits;
    glBindTexture(GL_TEXTURE_2D, form.name);
    const auto uploadPixels = [&](const std::vector<std::uint8_t>& pixels) {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    };
    &form == &multiplied ? uploadPixels(premultipliedPixels(image, 0, 0, width, height))
                         : uploadPixels(image.data());
    source.changed = {};
    if (!source.file.empty()) source.picture = {};
    return Progress::isDone;
}

GlTexture::Progress GlTexture::uploadNextRows(const Texture& source, bool isPremultiplied) {
    if (!coming) {
        coming = std::make_shared<PendingUpload>(isPremultiplied);
        // The picture is moved to the background task. If other code asks for it later, it is decoded again
        // from the file.
        background::run([levels = coming, file = source.file, hasSmaller = source.hasMipmaps,
                         image = std::make_shared<Image>(std::exchange(source.picture, {}))] {
            levels->make(image->isEmpty() ? Image::decode(file) : *image, hasSmaller);
            levels->areMipLevelsReady = true;
        });
    }
    if (!coming->areMipLevelsReady) return Progress::waits;
    if (!coming->name) {
        measure(source);
        std::exchange(coming->room, {});
        glGenTextures(1, &coming->name);
        glBindTexture(GL_TEXTURE_2D, coming->name);
        glTexStorage2D(GL_TEXTURE_2D, static_cast<GLsizei>(coming->all.size()), GL_RGBA8, width, height);
    }
    glBindTexture(GL_TEXTURE_2D, coming->name);
    const Pixels& level = coming->all[coming->level];
    constexpr int maxBytes = 1 << 20;
    const int rows = std::clamp(maxBytes / (level.width * 4), 1, level.height - coming->row);
    glTexSubImage2D(GL_TEXTURE_2D, static_cast<GLint>(coming->level), 0, coming->row, level.width, rows,
                    GL_RGBA, GL_UNSIGNED_BYTE,
                    level.data.data() + static_cast<std::size_t>(coming->row) * level.width * 4);
    coming->row += rows;
    if (coming->row < level.height) return Progress::continues;
    coming->row = 0;
    if (++coming->level < coming->all.size()) return Progress::continues;

    isOpaque = coming->isOpaque;
    deviceTextureFor(coming->isPremultiplied) = {coming->name, true};
    coming.reset();
    return isUploaded(isPremultiplied) ? Progress::isDone : Progress::continues;
}

void GlTexture::update(const Texture& source) {
    const auto [left, bottom, right, top] = std::exchange(source.changed, {});
    const Image& image = source.image();
    const int columns = right - left, rows = top - bottom;
    const bool becomesTransparent = isOpaque && !isAreaOpaque(image, left, bottom, columns, rows);
    if (coming || width != image.width() || height != image.height() || becomesTransparent) return forget();
    if (plain.name) {
        glBindTexture(GL_TEXTURE_2D, plain.name);
        glPixelStorei(GL_UNPACK_ROW_LENGTH, width);
        glTexSubImage2D(GL_TEXTURE_2D, 0, left, bottom, columns, rows, GL_RGBA, GL_UNSIGNED_BYTE,
                        image.data().data() + (static_cast<std::size_t>(bottom) * width + left) * 4);
        glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    }
    if (multiplied.name) {
        glBindTexture(GL_TEXTURE_2D, multiplied.name);
        const auto pixels = premultipliedPixels(image, left, bottom, columns, rows);
        glTexSubImage2D(GL_TEXTURE_2D, 0, left, bottom, columns, rows, GL_RGBA, GL_UNSIGNED_BYTE,
                        pixels.data());
    }
    plain.areMipLevelsUpToDate = multiplied.areMipLevelsUpToDate = false;
}

void GlTexture::bind(const Texture& source, bool isPremultiplied) {
    Form& form = deviceTextureFor(isPremultiplied);
    glBindTexture(GL_TEXTURE_2D, form.name);
    if (source.hasMipmaps && !std::exchange(form.areMipLevelsUpToDate, true)) glGenerateMipmap(GL_TEXTURE_2D);
}

}  // namespace engine
