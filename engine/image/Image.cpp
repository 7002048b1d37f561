#include "engine/image/Image.h"

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/image/ImageFile.h"

#include <spng.h>
#include <turbojpeg.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <utility>

namespace engine {

namespace {

constexpr int bytesPerPixel = 4;

constexpr std::string_view pngSignature = "\x89PNG\r\n\x1a\n";
constexpr std::string_view jpegStartMarker = "\xff\xd8", jpegScanMarker = "\xff\xda",
                           jpegEndMarker = "\xff\xd9";

/// Checks the picture's size, which comes from the file's header, and allocates memory for the pixels.
/// Without the check, a file of a few bytes could fill the memory. `fileSize` is the size of the file, and
/// `minFileSize` the smallest possible size of a file with such a picture.
std::vector<std::uint8_t> allocatePixels(std::size_t width, std::size_t height, const ImageSize& maxSize,
                                         std::size_t fileSize, std::size_t minFileSize) {
    if (width > static_cast<std::size_t>(maxSize.width) ||
        height > static_cast<std::size_t>(maxSize.height) || width * height > maxPhotoPixels)
        throw Error("a picture of {} x {} is too large", width, height);
    if (fileSize < minFileSize)
        throw Error("{} bytes are no whole picture of {} x {}", fileSize, width, height);
    return std::vector<std::uint8_t>(width * height * bytesPerPixel);
}

using PngContext = std::unique_ptr<spng_ctx, decltype(&spng_ctx_free)>;

void checkPngStatus(int status) {
    if (status != SPNG_OK) throw Error("PNG: {}", spng_strerror(status));
}

Image decodePng(std::string_view bytes, const ImageSize& maxSize) {
    const PngContext png(spng_ctx_new(0), &spng_ctx_free);
    // The library also reads texts and colour profiles from the file, up to this size. Damaged ones are
    // ignored.
    constexpr std::size_t maxMetadataBytes = 16 << 20;
    checkPngStatus(spng_set_chunk_limits(png.get(), maxMetadataBytes, 2 * maxMetadataBytes));
    checkPngStatus(spng_set_crc_action(png.get(), SPNG_CRC_ERROR, SPNG_CRC_DISCARD));
    checkPngStatus(spng_set_png_buffer(png.get(), bytes.data(), bytes.size()));
    spng_ihdr header{};
    checkPngStatus(spng_get_ihdr(png.get(), &header));
    std::size_t unpackedSize = 0;
    checkPngStatus(spng_decoded_image_size(png.get(), SPNG_FMT_RAW, &unpackedSize));
    constexpr std::size_t maxCompressionRatio = 1032;  // the limit of deflate, which compresses PNG files
    std::vector<std::uint8_t> pixels = allocatePixels(header.width, header.height, maxSize, bytes.size(),
                                                      unpackedSize / maxCompressionRatio);

    const std::size_t bytesPerRow = pixels.size() / header.height;
    int status =
        spng_decode_image(png.get(), nullptr, 0, SPNG_FMT_RGBA8, SPNG_DECODE_TRNS | SPNG_DECODE_PROGRESSIVE);
    while (status == SPNG_OK) {
        spng_row_info row{};
        // The rows of an interlaced picture come several times.
        checkPngStatus(spng_get_row_info(png.get(), &row));
        status =
            spng_decode_row(png.get(), &pixels[(header.height - 1 - row.row_num) * bytesPerRow], bytesPerRow);
    }
    if (status != SPNG_EOI) checkPngStatus(status);
    return Image(static_cast<int>(header.width), static_cast<int>(header.height), std::move(pixels));
}

/// Throws if the file is truncated, because the decoder would fill the rest of the picture with grey. Also
/// throws if there are too many scans, because the decoder processes the whole picture for each of them.
/// Usual pictures have about ten.
void checkJpegScans(std::string_view jpeg) {
    const auto uint16At = [&](std::size_t position) {
        return static_cast<std::uint8_t>(jpeg[position]) << 8 | static_cast<std::uint8_t>(jpeg[position + 1]);
    };
    std::size_t position = jpegStartMarker.size();
    while (position + 4 <= jpeg.size() && jpeg.substr(position, 2) != jpegScanMarker)
        position += uint16At(position) == 0xFFFF ? 1 : 2 + uint16At(position + 2);
    // The compressed pixels start here. They never contain the bytes of a marker by chance, so markers can be
    // searched for.
    if (jpeg.find(jpegEndMarker, position) == jpeg.npos) throw Error("a JPEG picture that was cut");
    constexpr int maxScans = 50;
    for (int scans = 0; position != jpeg.npos; position = jpeg.find(jpegScanMarker, position + 2))
        if (++scans > maxScans) throw Error("a JPEG picture with more than {} scans", maxScans);
}

/// Converts the colours of printers, cyan, magenta, yellow and black, to red, green and blue. JPEG files have
/// them inverted: 255 means no ink.
void convertCmykToRgb(std::vector<std::uint8_t>& pixels) {
    for (std::size_t i = 0; i < pixels.size(); i += bytesPerPixel) {
        const int black = pixels[i + 3];
        for (std::size_t k = i; k < i + 3; ++k)
            pixels[k] = static_cast<std::uint8_t>((pixels[k] * black + 127) / 255);
        pixels[i + 3] = 255;
    }
}

Image decodeJpeg(std::string_view bytes, const ImageSize& maxSize) {
    checkJpegScans(bytes);
    const std::unique_ptr<void, decltype(&tjDestroy)> jpeg(tjInitDecompress(), &tjDestroy);
    const auto* const data = reinterpret_cast<const unsigned char*>(bytes.data());
    const auto checkJpegStatus = [&](int status) {
        // A warning means that a small part of the picture is damaged. Such a picture is still shown.
        if (status != 0 && tjGetErrorCode(jpeg.get()) != TJERR_WARNING)
            throw Error("JPEG: {}", tjGetErrorStr2(jpeg.get()));
    };
    int width = 0, height = 0, sampling = 0, colourSpace = 0;
    checkJpegStatus(
        tjDecompressHeader3(jpeg.get(), data, bytes.size(), &width, &height, &sampling, &colourSpace));
    // A block of 8 x 8 pixels takes at least one bit.
    constexpr int maxPixelsPerByte = 8 * 64;
    std::vector<std::uint8_t> pixels =
        allocatePixels(width, height, maxSize, bytes.size(), std::size_t(width) * height / maxPixelsPerByte);

    const bool isCmyk = colourSpace == TJCS_CMYK || colourSpace == TJCS_YCCK;
    checkJpegStatus(tjDecompress2(jpeg.get(), data, bytes.size(), pixels.data(), width, 0, height,
                                  isCmyk ? TJPF_CMYK : TJPF_RGBA, TJFLAG_BOTTOMUP));
    if (isCmyk) convertCmykToRgb(pixels);
    return Image(width, height, std::move(pixels));
}

float channelFromByte(std::uint8_t value) {
    return static_cast<float>(value) / 255;
}

std::uint8_t channelToByte(float value) {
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

Image Image::decode(std::string_view bytes, const ImageSize& maxSize) {
    try {
        if (bytes.starts_with(pngSignature)) return decodePng(bytes, maxSize);
        if (bytes.starts_with(jpegStartMarker)) return decodeJpeg(bytes, maxSize);
        throw Error("{} bytes are no PNG or JPEG picture", bytes.size());
    } catch (const std::exception& error) {
        log::error("image: {}", error.what());
        return {};
    }
}

ImageSize sizeOfImageFile(std::string_view bytes) {
    if (bytes.starts_with(pngSignature)) {
        const PngContext png(spng_ctx_new(0), &spng_ctx_free);
        spng_ihdr header{};
        if (spng_set_png_buffer(png.get(), bytes.data(), bytes.size()) != SPNG_OK ||
            spng_get_ihdr(png.get(), &header) != SPNG_OK)
            return {0, 0};
        return {static_cast<int>(header.width), static_cast<int>(header.height)};
    }
    ImageSize size{0, 0};
    int sampling = 0, colourSpace = 0;
    const std::unique_ptr<void, decltype(&tjDestroy)> jpeg(tjInitDecompress(), &tjDestroy);
    if (!bytes.starts_with(jpegStartMarker) ||
        tjDecompressHeader3(jpeg.get(), reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(),
                            &size.width, &size.height, &sampling, &colourSpace) != 0)
        return {0, 0};
    return size;
}

std::string Image::encodePng() const {
    if (isEmpty()) throw ArgumentError("a picture of 0 x 0 can't be written as PNG");
    const PngContext png(spng_ctx_new(SPNG_CTX_ENCODER), &spng_ctx_free);
    spng_ihdr header{};
    header.width = static_cast<std::uint32_t>(columns);
    header.height = static_cast<std::uint32_t>(rows);
    header.bit_depth = 8;
    header.color_type = SPNG_COLOR_TYPE_TRUECOLOR_ALPHA;
    checkPngStatus(spng_set_ihdr(png.get(), &header));
    checkPngStatus(spng_set_option(png.get(), SPNG_ENCODE_TO_BUFFER, 1));
    checkPngStatus(spng_encode_image(png.get(), nullptr, 0, SPNG_FMT_PNG,
                                     SPNG_ENCODE_PROGRESSIVE | SPNG_ENCODE_FINALIZE));
    const std::size_t bytesPerRow = static_cast<std::size_t>(columns) * bytesPerPixel;
    int status = SPNG_OK;
    for (int row = rows; row-- > 0 && status == SPNG_OK;)
        status = spng_encode_row(png.get(), &bytes[byteOffset(0, row)], bytesPerRow);
    if (status != SPNG_EOI) checkPngStatus(status);

    std::size_t length = 0;
    const std::unique_ptr<void, decltype(&std::free)> file(spng_get_png_buffer(png.get(), &length, &status),
                                                           &std::free);
    checkPngStatus(status);
    return std::string(static_cast<const char*>(file.get()), length);
}

Colour Image::pixel(int x, int y) const {
    if (isEmpty()) return {0, 0, 0, 0};
    const std::uint8_t* channels =
        &bytes[byteOffset(std::clamp(x, 0, columns - 1), std::clamp(y, 0, rows - 1))];
    return {channelFromByte(channels[0]), channelFromByte(channels[1]), channelFromByte(channels[2]),
            channelFromByte(channels[3])};
}

void Image::pixel(int x, int y, const Colour& colour) {
    if (x < 0 || x >= columns || y < 0 || y >= rows) return;
    std::uint8_t* channels = &bytes[byteOffset(x, y)];
    channels[0] = channelToByte(colour.r);
    channels[1] = channelToByte(colour.g);
    channels[2] = channelToByte(colour.b);
    channels[3] = channelToByte(colour.a);
}

void Image::paste(int x, int y, const Image& source) {
    const int left = std::max(x, 0),
              right = std::min<std::int64_t>(std::int64_t{x} + source.columns, columns);
    const int bottom = std::max(y, 0), top = std::min<std::int64_t>(std::int64_t{y} + source.rows, rows);
    if (left >= right) return;
    for (int row = bottom; row < top; ++row)
        std::memmove(&bytes[byteOffset(left, row)], &source.bytes[source.byteOffset(left - x, row - y)],
                     static_cast<std::size_t>(right - left) * bytesPerPixel);
}

std::size_t Image::byteOffset(int x, int y) const {
    return (static_cast<std::size_t>(y) * columns + x) * bytesPerPixel;
}

}  // namespace engine
