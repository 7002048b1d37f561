#pragma once

#include "engine/image/Image.h"
#include "engine/math/Vector.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// Painted layers that move one behind another. After its length everything is where it began, so a film of
/// it goes on without a seam. Read from a table; sample/video has one that explains itself. Any thread may
/// draw.
class Scene {
public:
    /// Gives the painting of a layer. What can't be understood is a FormatError.
    using Paintings = std::function<engine::Image(const std::string& name)>;
    Scene(std::string_view table, const Paintings& paintings);

    int width = 0;
    int height = 0;
    int rate = 0;  ///< pictures a second
    int seconds = 0;

    /// Draws the picture at a part of the film's length, from 0 to 1.
    engine::Image draw(float time) const;

private:
    /// Red in the lowest byte, opacity in the highest; colours are multiplied by it. The upper row comes
    /// first.
    struct Picture {
        int width = 0;
        int height = 0;
        std::vector<std::uint32_t> pixels;

        std::uint32_t* row(int y) { return pixels.data() + std::ptrdiff_t{width} * y; }
        const std::uint32_t* row(int y) const { return pixels.data() + std::ptrdiff_t{width} * y; }
    };
    struct Layer {
        Picture picture;
        int firstRow = 0;  ///< the first that isn't transparent
        int lastRow = 0;
        int firstColumn = 0;
        int lastColumn = 0;

        float sway = 0;
        float drift = 0;
        float darkest = 1;  ///< the lowest brightness of a layer that glows
        int pulses = 0;
        float phase = 0;

        // For layers that are drawn many times.
        int lanes = 0;
        int each = 1;
        engine::Vector2 from{}, to{};
        float spread = 0;
        float wave = 0;
        engine::Vector2 size{1, 1};

        float lake = 0;  ///< if set, no layer but water, which mirrors what lies above this line
    };

    static Picture multiplied(const engine::Image& image);
    static void measure(Layer& layer);
    void lay(Picture& canvas, const Layer& layer, const engine::Vector2& offset, float size,
             float opacity) const;
    void drawSwarm(Picture& canvas, const Layer& layer, float time) const;
    static void mirror(Picture& canvas, int line, float time);

    engine::Vector2 place(const engine::Vector2& inField) const;

    engine::Vector2 corner{};  ///< upper left one of the painting, in its own units
    float density = 1;         ///< pixels for each unit of the painting
    engine::Vector2 cut{};     ///< pixels that the film leaves out to the left and above
    std::vector<Layer> layers;
};
