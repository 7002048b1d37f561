#pragma once

#include "engine/assets/Asset.h"

#include <cstdint>

namespace engine {

class Material;

/// A picture that cameras draw, or that a copy through a material fills. It serves wherever a texture does.
/// What code can read of it comes from read(); image() stays empty.
class RenderTexture final : public Texture {
public:
    enum class Format : std::uint8_t { colour, redAndGreen };  ///< 8 bits for each number

    /// Sizes are held between 1 and 16384. Without depth bits nothing in it hides what lies behind.
    RenderTexture(int width, int height, int depthBits, Format format = Format::colour);
    static RenderTexture& make(int width, int height, int depthBits = 16, Format format = Format::colour);

    /// One for a short time, which may have served others: its content is anything. Give it back instead of
    /// destroying it.
    static RenderTexture& take(int width, int height, int depthBits = 0, Format format = Format::colour);
    static void giveBack(const Handle<RenderTexture>& texture);

    int width() const override { return columns; }
    int height() const override { return rows; }
    /// Forgets the content when it is another one.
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

    /// Copies another texture into it, scaled to its size: plainly, or as it looks with this material.
    void fill(const Texture& source, Handle<Material> through = nullptr);

private:
    int columns;
    int rows;
    int depth;
    Format content;
};

}  // namespace engine
