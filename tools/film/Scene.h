#pragma once

#include "engine/image/Image.h"
#include "engine/math/Vector.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// An animation of painted layers, which move one behind another. At its end, everything is where it was at
/// the beginning, so that its film can be repeated without a visible cut. It is read from a table like the
/// one in sample/video, whose comments explain it. Any thread may call draw().
class Scene {
public:
    /// Loads the painting of one layer. The constructor throws a FormatError if something in the table is
    /// wrong.
    using LoadLayerImage = std::function<engine::Image(const std::string& name)>;
    Scene(std::string_view table, const LoadLayerImage& loadLayerImage);

    int width = 0;
    int height = 0;
    int framesPerSecond = 0;
    int seconds = 0;

    /// Draws one picture of the animation. `progress` is 0 at its beginning and 1 at its end.
    engine::Image draw(float progress) const;

private:
    /// A picture whose pixels have red in the lowest byte and opacity in the highest. The colours are
    /// multiplied by the opacity. The first row is the highest one.
    struct Picture {
        int width = 0;
        int height = 0;
        std::vector<std::uint32_t> pixels;

        std::uint32_t* row(int y) { return pixels.data() + std::ptrdiff_t{width} * y; }
        const std::uint32_t* row(int y) const { return pixels.data() + std::ptrdiff_t{width} * y; }
    };
    struct Layer {
        Picture picture;
        int firstVisibleRow = 0;
        int lastVisibleRow = 0;
        int firstVisibleColumn = 0;
        int lastVisibleColumn = 0;

        float swayDistance = 0;
        float driftDistance = 0;
        float minBrightness = 1;  ///< the lowest brightness of a glowing layer
        int pulseCount = 0;
        float phase = 0;

        // Only for layers of which many copies are drawn, see drawLayerCopies().
        int laneCount = 0;
        int copiesPerLane = 1;
        engine::Vector2 pathStart{}, pathEnd{};
        float spread = 0;
        float waveAmplitude = 0;
        engine::Vector2 startAndEndSize{1, 1};

        float waterLine = 0;  ///< if not 0, this layer is water that mirrors everything above this line
    };

    static Picture premultiplyAlpha(const engine::Image& image);
    static void findVisibleArea(Layer& layer);
    void drawLayer(Picture& canvas, const Layer& layer, const engine::Vector2& offset, float size,
                   float opacity) const;
    void drawLayerCopies(Picture& canvas, const Layer& layer, float progress) const;
    static void drawWater(Picture& canvas, int waterRow, float progress);

    engine::Vector2 toCanvasPosition(const engine::Vector2& paintingPosition) const;

    engine::Vector2 paintingOrigin{};  ///< the painting's upper left corner, in the painting's units
    float pixelsPerUnit = 1;           ///< pixels for each unit of the painting
    engine::Vector2 cropOffset{};      ///< pixels of the painting that are cut off on the left and at the top
    std::vector<Layer> layers;
};
