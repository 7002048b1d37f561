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

/// Many graphics cards can't use larger textures.
inline constexpr ImageSize maxImageSize{16384, 16384};
/// Larger pictures aren't decoded. The largest photos of phones have this size, and take 400 MiB as an Image.
inline constexpr std::int64_t maxPhotoPixels = 12'000 * 9'000;

/// A picture as data, without a graphics device: red, green, blue and opacity, one byte each. Rows count from
/// the bottom, like texture coordinates. Any thread may decode and encode.
class Image {
public:
    /// An empty image of 0 x 0 pixels.
    Image() = default;
    /// Filled with transparent black.
    Image(int width, int height);
    /// Made from pixels in the format of data().
    Image(int width, int height, std::vector<std::uint8_t> data);

    /// Decodes a PNG or JPEG file. If the file has another format, is truncated or is larger than `maxSize`,
    /// logs an error and returns an empty image. For files from unknown sources, pass the largest size that
    /// makes sense: a file of 8 KB can hold a picture that takes 256 MB in memory.
    static Image decode(std::string_view bytes, const ImageSize& maxSize = maxImageSize);
    std::string encodePng() const;

    int width() const { return columns; }
    int height() const { return rows; }
    bool isEmpty() const { return bytes.empty(); }

    /// For a position outside the picture, returns the colour of the nearest pixel at its edge.
    Colour pixel(int x, int y) const;
    /// Does nothing if the position is outside the picture.
    void pixel(int x, int y, const Colour& colour);
    /// Copies `source` to this position. Its pixels that would be outside the picture are left out.
    void paste(int x, int y, const Image& source);

    /// The bytes of all pixels. The lowest row comes first, and there are no gaps between the rows.
    const std::vector<std::uint8_t>& data() const { return bytes; }

private:
    std::size_t byteOffset(int x, int y) const;

    int columns = 0;
    int rows = 0;
    std::vector<std::uint8_t> bytes;
};

}  // namespace engine
