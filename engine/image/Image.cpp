#include "engine/image/Image.h"

#include "engine/core/Error.h"
#include "engine/core/Log.h"

#include <SDL_image.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <memory>
#include <optional>

namespace engine {

namespace {

constexpr int bytesPerPixel = 4;
constexpr std::uint32_t largestSide = 16384;             // no graphics card takes a longer one
constexpr std::uint64_t largestArea = 64 * 1024 * 1024;  // 256 MiB of pixels
constexpr std::size_t mostScans = 50;
constexpr std::size_t largestFile = std::numeric_limits<int>::max();

struct FreeSurface {
    void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

struct CloseStream {
    void operator()(SDL_RWops* stream) const { SDL_RWclose(stream); }
};
using Stream = std::unique_ptr<SDL_RWops, CloseStream>;

struct Size {
    std::uint32_t width, height;
};

/// Big-endian, as both formats write.
std::uint32_t numberAt(std::string_view bytes, std::size_t position, int length) {
    std::uint32_t number = 0;
    for (const char byte : bytes.substr(position, length))
        number = number << 8 | static_cast<std::uint8_t>(byte);
    return number;
}

std::optional<Size> sizeOfPng(std::string_view bytes) {
    if (!bytes.starts_with("\x89PNG\r\n\x1a\n") || bytes.size() < 24) return {};
    return Size{numberAt(bytes, 16, 4), numberAt(bytes, 20, 4)};
}

/// None also for a file that was cut: the decoder would fill the rest with grey and call it a picture.
std::optional<Size> sizeOfJpeg(std::string_view bytes) {
    if (!bytes.starts_with("\xff\xd8")) return {};
    std::optional<Size> size;
    for (std::size_t position = 2; position + 4 <= bytes.size();) {
        const std::uint32_t marker = numberAt(bytes, position, 2);
        if (marker == 0xFFFF) {  // padding before a marker
            ++position;
            continue;
        }
        const bool isFrame =
            marker >= 0xFFC0 && marker <= 0xFFCF && marker != 0xFFC4 && marker != 0xFFC8 && marker != 0xFFCC;
        if (isFrame && position + 9 <= bytes.size())
            size = Size{numberAt(bytes, position + 7, 2), numberAt(bytes, position + 5, 2)};
        // From here on the pixels follow, in which the end mark can't occur by chance.
        if (marker == 0xFFDA) {
            // Each scan goes over the whole picture again; usual ones have about ten.
            std::size_t scans = 0;
            for (auto next = position; next != bytes.npos && scans <= mostScans;
                 next = bytes.find("\xff\xda", next + 2))
                ++scans;
            if (scans > mostScans) return {};
            return bytes.find("\xff\xd9", position) == bytes.npos ? std::nullopt : size;
        }
        position += 2 + numberAt(bytes, position + 2, 2);
    }
    return {};
}

/// Rows count from the top there, and may have gaps between them.
Surface decodeToSurface(std::string_view bytes) {
    const std::optional<Size> png = sizeOfPng(bytes), size = png ? png : sizeOfJpeg(bytes);
    if (!size) throw Error("{} bytes are no whole PNG or JPEG picture", bytes.size());
    // Before a byte is decoded: a few bytes can claim to be a picture that fills the memory.
    if (size->width > largestSide || size->height > largestSide ||
        std::uint64_t{size->width} * size->height > largestArea || bytes.size() > largestFile)
        throw Error("a picture of {} x {} is too large", size->width, size->height);

    const Stream stream(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())));
    const Surface decoded(png ? IMG_LoadPNG_RW(stream.get()) : IMG_LoadJPG_RW(stream.get()));
    if (!decoded) throw Error("{}", IMG_GetError());
    Surface surface(SDL_ConvertSurfaceFormat(decoded.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!surface) throw Error("{}", SDL_GetError());
    return surface;
}

float fromByte(std::uint8_t value) {
    return static_cast<float>(value) / 255;
}

std::uint8_t toByte(float value) {
    // Written so that NaN becomes 0.
    return value > 0 ? static_cast<std::uint8_t>(std::lround(std::min(value, 1.0f) * 255)) : 0;
}

}  // namespace

Image::Image(int width, int height) {
    if (width < 0 || height < 0) throw ArgumentError("no picture is {} x {}", width, height);
    if (width == 0 || height == 0) return;
    columns = width;
    rows = height;
    bytes.resize(static_cast<std::size_t>(width) * height * bytesPerPixel);
}

Image::Image(int width, int height, std::vector<std::uint8_t> data)
    : columns(width), rows(height), bytes(std::move(data)) {
    if (width < 0 || height < 0 || bytes.size() != static_cast<std::size_t>(width) * height * bytesPerPixel)
        throw ArgumentError("{} bytes are no picture of {} x {}", bytes.size(), width, height);
}

Image Image::decode(std::string_view bytes) {
    try {
        const Surface surface = decodeToSurface(bytes);
        Image image(surface->w, surface->h);
        const auto* top = static_cast<const std::uint8_t*>(surface->pixels);
        for (int row = 0; row < image.rows; ++row)
            std::memcpy(&image.bytes[image.offset(0, image.rows - 1 - row)],
                        top + static_cast<std::ptrdiff_t>(row) * surface->pitch,
                        image.columns * bytesPerPixel);
        return image;
    } catch (const Error& error) {
        log::error("image: {}", error.what());
        return {};
    }
}

std::string Image::encodePng() const {
    if (isEmpty()) throw ArgumentError("a picture of 0 x 0 can't be written as PNG");
    const Surface surface(
        SDL_CreateRGBSurfaceWithFormat(0, columns, rows, bytesPerPixel * 8, SDL_PIXELFORMAT_RGBA32));
    if (!surface) throw Error("image: {}", SDL_GetError());
    for (int row = 0; row < rows; ++row)
        std::memcpy(
            static_cast<std::uint8_t*>(surface->pixels) + static_cast<std::ptrdiff_t>(row) * surface->pitch,
            &bytes[offset(0, rows - 1 - row)], columns * bytesPerPixel);

    std::string png;
    const Stream stream(SDL_AllocRW());
    stream->hidden.unknown.data1 = &png;
    stream->write = [](SDL_RWops* self, const void* data, std::size_t size, std::size_t count) {
        static_cast<std::string*>(self->hidden.unknown.data1)
            ->append(static_cast<const char*>(data), size * count);
        return count;
    };
    stream->close = [](SDL_RWops* self) {
        SDL_FreeRW(self);
        return 0;
    };
    if (IMG_SavePNG_RW(surface.get(), stream.get(), 0) != 0) throw Error("image: {}", IMG_GetError());
    return png;
}

Colour Image::pixel(int x, int y) const {
    if (isEmpty()) return {0, 0, 0, 0};
    const std::uint8_t* at = &bytes[offset(std::clamp(x, 0, columns - 1), std::clamp(y, 0, rows - 1))];
    return {fromByte(at[0]), fromByte(at[1]), fromByte(at[2]), fromByte(at[3])};
}

void Image::pixel(int x, int y, const Colour& colour) {
    if (x < 0 || x >= columns || y < 0 || y >= rows) return;
    std::uint8_t* at = &bytes[offset(x, y)];
    at[0] = toByte(colour.r);
    at[1] = toByte(colour.g);
    at[2] = toByte(colour.b);
    at[3] = toByte(colour.a);
}

void Image::paste(int x, int y, const Image& part) {
    const int left = std::max(x, 0), right = std::min<std::int64_t>(std::int64_t{x} + part.columns, columns);
    const int bottom = std::max(y, 0), top = std::min<std::int64_t>(std::int64_t{y} + part.rows, rows);
    if (left >= right) return;
    for (int row = bottom; row < top; ++row)
        std::memmove(&bytes[offset(left, row)], &part.bytes[part.offset(left - x, row - y)],
                     static_cast<std::size_t>(right - left) * bytesPerPixel);
}

std::size_t Image::offset(int x, int y) const {
    return (static_cast<std::size_t>(y) * columns + x) * bytesPerPixel;
}

}  // namespace engine
