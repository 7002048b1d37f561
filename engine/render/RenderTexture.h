#pragma once

#include "engine/assets/Asset.h"

#include <cstdint>

namespace engine {

class Material;

/// A texture that cameras draw, or that fill() copies from another one. Code gets its picture from read();
/// image() stays empty.
class RenderTexture final : public Texture {
public:
    enum class Format : std::uint8_t { colour, redAndGreen };  ///< 8 bits for each number

    /// Sizes are clamped between 1 and 16384. Without depth bits, near things don't hide those behind them.
    RenderTexture(int width, int height, int depthBits, Format format = Format::colour);
    static RenderTexture& make(int width, int height, int depthBits = 16, Format format = Format::colour);

    /// For a short use. The texture may have served others, so its content is undefined. Use giveBack()
    /// instead of destroying it.
    static RenderTexture& take(int width, int height, int depthBits = 0, Format format = Format::colour);
    static void giveBack(const Handle<RenderTexture>& texture);

    int width() const override { return columns; }
    int height() const override { return rows; }
    /// Another size discards the content.
    void resize(int width, int height);
    int depthBits() const { return depth; }
    Format format() const { return content; }

    /// Gives its graphics memory back until something is drawn to it again.
    void release();

    /// Nothing has been drawn to it yet, or nothing since it was resized or released, or since the graphics
    /// device was lost.
    bool isBlank() const;

    /// 0 x 0 without a graphics device.
    Image read() const;

    /// Copies another texture into this one, scaled to its size; with a material, as that shows it.
    void fill(const Texture& source, Handle<Material> through = nullptr);

private:
    int columns;
    int rows;
    int depth;
    Format content;
};

}  // namespace engine
