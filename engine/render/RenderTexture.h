#pragma once

#include "engine/assets/Asset.h"

#include <cstdint>

namespace engine {

class Material;

/// A texture to which cameras draw, or into which fill() copies another texture. read() returns its picture;
/// image() stays empty.
class RenderTexture final : public Texture {
public:
    enum class Format : std::uint8_t { colour, redAndGreen };  ///< 8 bits for each channel

    /// `width` and `height` are clamped between 1 and 16384. With 0 depth bits, near things don't hide those
    /// behind them.
    RenderTexture(int width, int height, int depthBits, Format format = Format::colour);
    static RenderTexture& make(int width, int height, int depthBits = 16, Format format = Format::colour);

    /// Returns a texture for temporary use. It may have been used before, so its content is undefined. Call
    /// giveBack() instead of destroying it.
    static RenderTexture& takeTemporary(int width, int height, int depthBits = 0,
                                        Format format = Format::colour);
    static void giveBack(const Handle<RenderTexture>& texture);

    int width() const override { return ownWidth; }
    int height() const override { return ownHeight; }
    /// If the size changes, the content is lost.
    void resize(int width, int height);
    int depthBits() const { return ownDepthBits; }
    Format format() const { return ownFormat; }

    /// Frees the texture's graphics memory until the texture is next used.
    void release();

    /// True if nothing has been drawn to the texture since it was created, resized or released, or since the
    /// graphics device was lost.
    bool isBlank() const;

    /// The picture in the texture, or an image of 0 x 0 if there is no graphics device.
    Image read() const;

    /// Copies another texture into this one, scaled to its size. If `material` is given, the texture is drawn
    /// with this material.
    void fill(const Texture& source, Handle<Material> material = nullptr);

private:
    int ownWidth;
    int ownHeight;
    int ownDepthBits;
    Format ownFormat;
};

}  // namespace engine
