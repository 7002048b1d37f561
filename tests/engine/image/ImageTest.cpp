#include "engine/core/Log.h"
#include "engine/image/Image.h"

#include <SDL_image.h>
#include <gtest/gtest.h>

#include <cmath>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace engine {
namespace {

/// Every pixel differs from its neighbours, also in opacity.
Image pattern(int width, int height) {
    Image image(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            image.pixel(x, y, {x / 255.0f, y / 255.0f, (x * y % 256) / 255.0f, (255 - x) / 255.0f});
    return image;
}

/// Red above blue.
std::string jpeg() {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, 32, 32, 24, SDL_PIXELFORMAT_RGB24);
    const SDL_Rect upperHalf{0, 0, 32, 16}, lowerHalf{0, 16, 32, 16};
    SDL_FillRect(surface, &upperHalf, SDL_MapRGB(surface->format, 255, 0, 0));
    SDL_FillRect(surface, &lowerHalf, SDL_MapRGB(surface->format, 0, 0, 255));
    std::string bytes(10000, '\0');
    SDL_RWops* stream = SDL_RWFromMem(bytes.data(), static_cast<int>(bytes.size()));
    EXPECT_EQ(IMG_SaveJPG_RW(surface, stream, 0, 95), 0) << IMG_GetError();
    bytes.resize(SDL_RWtell(stream));
    SDL_RWclose(stream);
    SDL_FreeSurface(surface);
    return bytes;
}

int countErrors(const std::function<void()>& call) {
    int errors = 0;
    const int key = log::listen([&](const LogLine& line) { errors += line.kind == LogKind::error; });
    call();
    log::stopListening(key);
    return errors;
}

TEST(Image, comesBackFromPngAsItWas) {
    const Image image = pattern(37, 5);
    const Image back = Image::decode(image.encodePng());
    EXPECT_EQ(back.width(), 37);
    EXPECT_EQ(back.height(), 5);
    EXPECT_EQ(back.data(), image.data());
    EXPECT_EQ(back.pixel(36, 4), image.pixel(36, 4));
}

TEST(Image, readsJpegWithRowsFromTheBottom) {
    const Image image = Image::decode(jpeg());
    ASSERT_EQ(image.width(), 32);
    EXPECT_GT(image.pixel(5, 2).b, 0.9f);
    EXPECT_GT(image.pixel(5, 30).r, 0.9f);
    EXPECT_EQ(image.pixel(5, 30).a, 1);
    EXPECT_GT(image.data()[2], 230) << "the lowest row is the first in memory";
}

TEST(Image, readsPngWithAPaletteAndItsOpacity) {
    // As picture tools shrink them: half opaque red, green, invisible blue.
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

TEST(Image, thatWasCutAnywhereIsReportedAndEmpty) {
    for (const std::string& whole : {pattern(9, 9).encodePng(), jpeg()}) {
        // What follows the last pixel of a PNG may be missing.
        const std::size_t needed = whole.starts_with("\xff") ? whole.size() : whole.find("IEND") - 8;
        for (std::size_t cut = 0; cut < needed; ++cut) {
            Image image(1, 1);
            EXPECT_EQ(countErrors([&] { image = Image::decode(whole.substr(0, cut)); }), 1) << cut;
            ASSERT_TRUE(image.isEmpty() && image.width() == 0 && image.height() == 0) << cut;
        }
    }
}

TEST(Image, thatClaimsToFillTheMemoryIsRefusedUnread) {
    std::string png = pattern(2, 2).encodePng();
    png.replace(16, 8, std::string("\0\0\x40\0\0\0\x40\0", 8));
    EXPECT_TRUE(Image::decode(png).isEmpty());
    std::string photo = jpeg();
    const std::size_t frame = photo.find("\xff\xc0");
    ASSERT_NE(frame, photo.npos);
    photo.replace(frame + 5, 4, "\xff\xff\xff\xff");
    EXPECT_TRUE(Image::decode(photo).isEmpty());
}

TEST(Image, givesTheNearestEdgeOutsideAndIgnoresWritesThere) {
    Image image = pattern(4, 3);
    const Image before = image;
    EXPECT_EQ(image.pixel(-5, 1), image.pixel(0, 1));
    EXPECT_EQ(image.pixel(99, 99), image.pixel(3, 2));
    image.pixel(4, 0, {1, 1, 1, 1});
    image.pixel(0, -1, {1, 1, 1, 1});
    EXPECT_EQ(image.data(), before.data());
    EXPECT_EQ(Image().pixel(0, 0).a, 0);
    image.pixel(0, 0, {2, -1, NAN, 0.5f});
    EXPECT_EQ(image.pixel(0, 0), (Colour{1, 0, 0, 128 / 255.0f}));
}

}  // namespace
}  // namespace engine
