#pragma once

#include "engine/math/Colour.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

struct ImageSize {
    int width;
    int height;
};

/// Many graphics cards take no larger one.
inline constexpr ImageSize largestTexture{16384, 16384};
/// The largest photo of a phone, which takes 400 MiB as an Image. Nothing larger is decoded.
inline constexpr std::int64_t mostPhotoPixels = 12'000 * 9'000;

/// A picture as data, without a graphics device: red, green, blue and opacity, one byte each. Rows count from
/// the bottom, like texture coordinates. Any thread may decode and encode.
class Image {
public:
    /// 0 x 0, like a picture that can't be read.
    Image() = default;
    /// Transparent black.
    Image(int width, int height);
    /// From its data, as data() gives it.
    Image(int width, int height, std::vector<std::uint8_t> data);

    /// Reads PNG or JPEG. Anything else, a truncated file and a picture larger than `largest` are logged and
    /// give 0 x 0. For files from strangers, pass the largest size that makes sense: 8 KB can hold a picture
    /// that takes 256 MB.
    static Image decode(std::string_view bytes, const ImageSize& largest = largestTexture);
    std::string encodePng() const;

    int width() const { return columns; }
    int height() const { return rows; }
    bool isEmpty() const { return bytes.empty(); }

    /// Outside the picture it is the colour of the nearest edge.
    Colour pixel(int x, int y) const;
    /// Outside the picture nothing happens.
    void pixel(int x, int y, const Colour& colour);
    /// Replaces a part. What would come to lie outside is cut off.
    void paste(int x, int y, const Image& part);

    /// The lowest row first, without gaps between the rows.
    const std::vector<std::uint8_t>& data() const { return bytes; }

private:
    std::size_t offset(int x, int y) const;

    int columns = 0;
    int rows = 0;
    std::vector<std::uint8_t> bytes;
};

}  // namespace engine
