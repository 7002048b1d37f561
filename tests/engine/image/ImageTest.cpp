#include "engine/core/Log.h"
#include "engine/image/Image.h"

#include <gtest/gtest.h>
#include <spng.h>
#include <turbojpeg.h>

#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <functional>
#include <string>
#include <vector>

namespace engine {
namespace {

/// Every pixel differs from its neighbours, also in opacity.
Image makePatternImage(int width, int height) {
    Image image(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            image.pixel(x, y, {x / 255.0f, y / 255.0f, (x * y % 256) / 255.0f, (255 - x) / 255.0f});
    return image;
}

std::string makeJpeg(const std::vector<std::uint8_t>& pixels, int width, int height, int pixelFormat) {
    const tjhandle encoder = tjInitCompress();
    unsigned char* file = nullptr;
    unsigned long length = 0;
    EXPECT_EQ(
        tjCompress2(encoder, pixels.data(), width, 0, height, pixelFormat, &file, &length, TJSAMP_444, 95, 0),
        0);
    const std::string bytes(reinterpret_cast<const char*>(file), length);
    tjFree(file);
    tjDestroy(encoder);
    return bytes;
}

/// A JPEG file whose upper half is red and whose lower half is blue.
std::string makeJpeg() {
    std::vector<std::uint8_t> pixels(32 * 32 * 3);
    for (std::size_t i = 0; i < pixels.size(); i += 3) pixels[i < pixels.size() / 2 ? i : i + 2] = 255;
    return makeJpeg(pixels, 32, 32, TJPF_RGB);
}

/// Encodes `data` as a PNG file. The first row of `data` is the highest one, as in the file.
std::string makePng(spng_ihdr header, const std::vector<std::uint8_t>& data,
                    std::uint16_t transparentGreyLevel = 0) {
    spng_ctx* const encoder = spng_ctx_new(SPNG_CTX_ENCODER);
    spng_set_option(encoder, SPNG_ENCODE_TO_BUFFER, 1);
    spng_set_ihdr(encoder, &header);
    spng_trns transparent{};
    transparent.gray = transparentGreyLevel;
    if (transparentGreyLevel > 0) spng_set_trns(encoder, &transparent);
    EXPECT_EQ(spng_encode_image(encoder, data.data(), data.size(), SPNG_FMT_RAW, SPNG_ENCODE_FINALIZE),
              SPNG_OK);
    std::size_t length = 0;
    int status = SPNG_OK;
    void* const file = spng_get_png_buffer(encoder, &length, &status);
    const std::string bytes(static_cast<const char*>(file), length);
    std::free(file);
    spng_ctx_free(encoder);
    return bytes;
}

int countLoggedErrors(const std::function<void()>& call) {
    int errorCount = 0;
    const int listenerKey =
        log::startListening([&](const LogLine& line) { errorCount += line.kind == LogKind::error; });
    call();
    log::stopListening(listenerKey);
    return errorCount;
}

TEST(Image, encodingAndDecodingAPngChangesNoPixel) {
    const Image image = makePatternImage(37, 5);
    const Image decodedImage = Image::decode(image.encodePng());
    EXPECT_EQ(decodedImage.width(), 37);
    EXPECT_EQ(decodedImage.height(), 5);
    EXPECT_EQ(decodedImage.data(), image.data());
    EXPECT_EQ(decodedImage.pixel(36, 4), image.pixel(36, 4));
}

TEST(Image, jpegRowsAreStoredFromTheBottomUp) {
    const Image image = Image::decode(makeJpeg());
    ASSERT_EQ(image.width(), 32);
    EXPECT_GT(image.pixel(5, 2).b, 0.9f);
    EXPECT_GT(image.pixel(5, 30).r, 0.9f);
    EXPECT_EQ(image.pixel(5, 30).a, 1);
    EXPECT_GT(image.data()[2], 230) << "the lowest row is the first in memory";
}

TEST(Image, pngsWithATransparentPaletteAreDecoded) {
    // A palette of half transparent red, opaque green and invisible blue. Graphics programs write such files
    // to save space.
    constexpr char png[] =
        "\211PNG\015\012\032\012\000\000\000\015IHDR\000\000\000\003\000\000\000\001\010\003\000\000\000,>"
        "\344\206"
        "\000\000\000\011PLTE\377\000\000\000\377\000\000\000\377-J\315\212"
        "\000\000\000\003tRNS\200\377\000\210g\042,"
        "\000\000\000\014IDATx\332c``d\002\000\000\010\000\004\010\035c\012";
    const Image image = Image::decode({png, sizeof(png) - 1});
    const std::vector<std::uint8_t> expected{255, 0, 0, 128, 0, 255, 0, 255, 0, 0, 255, 0};
    EXPECT_EQ(image.data(), expected);
}

TEST(Image, greyPngsWithATransparentGreyLevelAreDecoded) {
    const std::string bytes = makePng({2, 1, 8, SPNG_COLOR_TYPE_GRAYSCALE, 0, 0, 0}, {100, 200}, 200);
    EXPECT_EQ(Image::decode(bytes).data(), (std::vector<std::uint8_t>{100, 100, 100, 255, 200, 200, 200, 0}));
}

TEST(Image, interlacedPngsAreDecoded) {
    std::vector<std::uint8_t> data;
    for (int y = 0; y < 11; ++y)
        for (int x = 0; x < 13; ++x) data.insert(data.end(), {std::uint8_t(x * 9), std::uint8_t(y * 9), 7});
    const Image image =
        Image::decode(makePng({13, 11, 8, SPNG_COLOR_TYPE_TRUECOLOR, 0, 0, SPNG_INTERLACE_ADAM7}, data));
    ASSERT_EQ(image.width(), 13);
    for (int y = 0; y < 11; ++y)
        for (int x = 0; x < 13; ++x)
            EXPECT_EQ(image.pixel(x, 10 - y), (Colour{x * 9 / 255.0f, y * 9 / 255.0f, 7 / 255.0f, 1}));
}

TEST(Image, cmykJpegsAreConvertedToRgb) {
    // Orange in CMYK. The file stores inverted values: 255 means no ink.
    std::vector<std::uint8_t> cmykPixels;
    for (int i = 0; i < 16 * 16; ++i) cmykPixels.insert(cmykPixels.end(), {255, 128, 0, 204});
    const Colour colour = Image::decode(makeJpeg(cmykPixels, 16, 16, TJPF_CMYK)).pixel(5, 5);
    EXPECT_NEAR(colour.r, 0.8f, 0.02f);
    EXPECT_NEAR(colour.g, 0.4f, 0.02f);
    EXPECT_NEAR(colour.b, 0, 0.02f);
    EXPECT_EQ(colour.a, 1);
}

TEST(Image, truncatedImageFilesGiveAnEmptyImageAndAnError) {
    // If a PNG file ends after its transparent grey level and before its pixels, a decoder can loop for ever.
    const std::string greyPng = makePng({2, 1, 8, SPNG_COLOR_TYPE_GRAYSCALE, 0, 0, 0}, {100, 200}, 200);
    for (const std::string& completeFile : {makePatternImage(9, 9).encodePng(), greyPng, makeJpeg()}) {
        // A PNG is also decoded if only the bytes after its last pixel are missing.
        const std::size_t requiredSize =
            completeFile.starts_with("\xff") ? completeFile.size() : completeFile.find("IEND") - 8;
        for (std::size_t truncatedSize = 0; truncatedSize < requiredSize; ++truncatedSize) {
            Image image(1, 1);
            EXPECT_EQ(
                countLoggedErrors([&] { image = Image::decode(completeFile.substr(0, truncatedSize)); }), 1)
                << truncatedSize;
            ASSERT_TRUE(image.isEmpty() && image.width() == 0 && image.height() == 0) << truncatedSize;
        }
    }
}

TEST(Image, imagesLargerThanTheCallersLimitAreRefused) {
    const std::string pictures[] = {makePatternImage(32, 32).encodePng(), makeJpeg()};
    for (const std::string& bytes : pictures) {
        EXPECT_EQ(Image::decode(bytes, {32, 32}).width(), 32);
        EXPECT_TRUE(Image::decode(bytes, {31, 32}).isEmpty());
        EXPECT_TRUE(Image::decode(bytes, {32, 31}).isEmpty());
    }
}

TEST(Image, imagesWithAHugeDeclaredSizeAreRefused) {
    std::string png = makePatternImage(2, 2).encodePng();
    png.replace(16, 8, std::string("\0\0\x40\0\0\0\x40\0", 8));
    EXPECT_TRUE(Image::decode(png).isEmpty());
    std::string photo = makeJpeg();
    const std::size_t frameHeaderStart = photo.find("\xff\xc0");
    ASSERT_NE(frameHeaderStart, photo.npos);
    photo.replace(frameHeaderStart + 5, 4, "\xff\xff\xff\xff");
    EXPECT_TRUE(Image::decode(photo).isEmpty());
}

TEST(Image, readingAPixelOutsideAnImageReturnsTheNearestEdgePixel) {
    Image image = makePatternImage(4, 3);
    const Image originalImage = image;
    EXPECT_EQ(image.pixel(-5, 1), image.pixel(0, 1));
    EXPECT_EQ(image.pixel(99, 99), image.pixel(3, 2));
    image.pixel(4, 0, {1, 1, 1, 1});
    image.pixel(0, -1, {1, 1, 1, 1});
    EXPECT_EQ(image.data(), originalImage.data());
    EXPECT_EQ(Image().pixel(0, 0).a, 0);
    image.pixel(0, 0, {2, -1, NAN, 0.5f});
    EXPECT_EQ(image.pixel(0, 0), (Colour{1, 0, 0, 128 / 255.0f}));
}

}  // namespace
}  // namespace engine
