#include "tools/film/Scene.h"

#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

using engine::FormatError;
using engine::Image;
using engine::Vector2;

float sineOfFullTurns(float turns) {
    return std::sin(turns * 2 * std::numbers::pi_v<float>);
}
float fraction(float value) {
    return value - std::floor(value);
}
/// A random value from 0 to 1, always the same for the same number.
float randomValue(int number) {
    return fraction(std::sin(static_cast<float>(number) * 12.9898f + 4.1f) * 43758.547f);
}

/// Mixes two colours. It takes two channels at a time, which is quicker.
std::uint32_t mix(std::uint32_t from, std::uint32_t to, std::uint32_t weight) {
    constexpr std::uint32_t twoChannels = 0xFF00FF;
    const auto mixTwoChannels = [weight](std::uint32_t fromChannels, std::uint32_t toChannels) {
        return (fromChannels * (256 - weight) + toChannels * weight) >> 8 & twoChannels;
    };
    return mixTwoChannels(from & twoChannels, to & twoChannels) |
           mixTwoChannels(from >> 8 & twoChannels, to >> 8 & twoChannels) << 8;
}

/// The words of one line.
class WordReader {
public:
    explicit WordReader(std::string_view line) : remainingText(engine::text::trim(line)) {}

    bool isEmpty() const { return remainingText.empty(); }
    std::string_view next() {
        const std::string_view word = remainingText.substr(0, remainingText.find(' '));
        remainingText = engine::text::trim(remainingText.substr(word.size()));
        return word;
    }
    float nextNumber() { return engine::readNumber<float>(next()); }
    int nextInteger() { return engine::readNumber<std::int32_t>(next()); }
    Vector2 nextVector() {
        const float first = nextNumber();
        return {first, nextNumber()};
    }

private:
    std::string_view remainingText;
};

}  // namespace

Scene::Scene(std::string_view table, const LoadLayerImage& loadLayerImage) {
    engine::Vector2 paintingSize{};
    for (const std::string_view line : engine::text::split(table, "\n")) {
        WordReader words(line.substr(0, line.find('#')));
        if (words.isEmpty()) continue;
        const std::string_view name = words.next();
        if (name == "film") {
            width = words.nextInteger();
            height = words.nextInteger();
            framesPerSecond = words.nextInteger();
            seconds = words.nextInteger();
            continue;
        }
        if (name == "field") {
            paintingOrigin = words.nextVector();
            paintingSize = words.nextVector();
            continue;
        }
        if (std::min(width, height) < 2 || framesPerSecond < 1 || seconds < 1 || !(paintingSize.x > 0))
            throw FormatError("the lines 'film' and 'field' must come before '{}'", name);
        Layer& layer = layers.emplace_back();
        if (name == "lake") {
            layer.waterLine = words.nextNumber();
            continue;
        }
        layer.picture = premultiplyAlpha(loadLayerImage(std::string(name)));
        findVisibleArea(layer);
        if (layers.size() == 1) {
            pixelsPerUnit = static_cast<float>(layer.picture.width) / paintingSize.x;
            cropOffset = Vector2(layer.picture.width - width, layer.picture.height - height) / 2.0f;
            if (cropOffset.x < 0 || cropOffset.y < 0)
                throw FormatError("the painting is smaller than the film");
        }
        while (!words.isEmpty()) {
            const std::string_view keyword = words.next();
            if (keyword == "sways") {
                layer.swayDistance = words.nextNumber();
            } else if (keyword == "drifts") {
                layer.driftDistance = words.nextNumber();
            } else if (keyword == "glows") {
                layer.minBrightness = words.nextNumber();
                layer.pulseCount = words.nextInteger();
                layer.phase = words.nextNumber();
            } else if (keyword == "many") {
                layer.laneCount = words.nextInteger();
                layer.copiesPerLane = std::max(words.nextInteger(), 1);
            } else if (keyword == "from") {
                layer.pathStart = words.nextVector();
            } else if (keyword == "to") {
                layer.pathEnd = words.nextVector();
            } else if (keyword == "spread") {
                layer.spread = words.nextNumber();
            } else if (keyword == "wave") {
                layer.waveAmplitude = words.nextNumber();
            } else if (keyword == "size") {
                layer.startAndEndSize = words.nextVector();
            } else {
                throw FormatError("{}: unknown word '{}'", name, keyword);
            }
        }
    }
}

Scene::Picture Scene::premultiplyAlpha(const Image& image) {
    if (image.isEmpty()) throw FormatError("a layer has no painting");
    Picture picture{image.width(), image.height(), {}};
    picture.pixels.reserve(image.data().size() / 4);
    for (int row = image.height() - 1; row >= 0; --row) {
        const std::uint8_t* source = image.data().data() + std::ptrdiff_t{image.width()} * 4 * row;
        for (int x = 0; x < image.width(); ++x, source += 4) {
            std::uint32_t pixel = std::uint32_t{source[3]} << 24;
            for (int channel = 0; channel < 3; ++channel)
                pixel |= (source[channel] * std::uint32_t{source[3]} + 127) / 255 << channel * 8;
            picture.pixels.push_back(pixel);
        }
    }
    return picture;
}

void Scene::findVisibleArea(Layer& layer) {
    const Picture& picture = layer.picture;
    layer.firstVisibleRow = picture.height;
    layer.firstVisibleColumn = picture.width;
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            if (picture.row(y)[x] == 0) continue;
            layer.firstVisibleRow = std::min(layer.firstVisibleRow, y);
            layer.lastVisibleRow = y;
            layer.firstVisibleColumn = std::min(layer.firstVisibleColumn, x);
            layer.lastVisibleColumn = std::max(layer.lastVisibleColumn, x);
        }
}

Vector2 Scene::toCanvasPosition(const Vector2& paintingPosition) const {
    return (paintingPosition - paintingOrigin) * pixelsPerUnit - cropOffset;
}

Image Scene::draw(float progress) const {
    Picture canvas{width, height, std::vector<std::uint32_t>(static_cast<std::size_t>(width) * height)};
    for (const Layer& layer : layers) {
        if (layer.waterLine > 0) {
            drawWater(canvas, static_cast<int>(toCanvasPosition({0, layer.waterLine}).y), progress);
            continue;
        }
        if (layer.laneCount > 0) {
            drawLayerCopies(canvas, layer, progress);
            continue;
        }
        const float pulse =
            0.5f + 0.5f * sineOfFullTurns(static_cast<float>(layer.pulseCount) * progress + layer.phase);
        const float brightness = layer.minBrightness + (1 - layer.minBrightness) * pulse;
        const Vector2 sway{layer.swayDistance * sineOfFullTurns(progress), 0};
        if (layer.driftDistance == 0) {
            drawLayer(canvas, layer, sway, 1, brightness);
            continue;
        }
        // A layer that drifts is drawn twice: while one copy fades out and starts again, the other one is at
        // its brightest.
        for (const float phaseOffset : {0.0f, 0.5f}) {
            const float driftProgress = fraction(progress + phaseOffset);
            const float visibility = 0.5f - 0.5f * std::cos(driftProgress * 2 * std::numbers::pi_v<float>);
            drawLayer(canvas, layer, sway + Vector2(layer.driftDistance * (driftProgress - 0.5f), 0), 1,
                      brightness * visibility);
        }
    }

    std::vector<std::uint8_t> data(canvas.pixels.size() * 4);
    std::uint8_t* output = data.data();
    for (int y = height - 1; y >= 0; --y)
        for (int x = 0; x < width; ++x, output += 4) {
            const std::uint32_t pixel = canvas.row(y)[x];
            for (int channel = 0; channel < 4; ++channel)
                output[channel] = static_cast<std::uint8_t>(pixel >> channel * 8);
        }
    return Image(width, height, std::move(data));
}

/// Draws many copies of a layer, like sparks. They move in lanes, one after the other. At the end of the
/// film, each copy is where the next one was at the beginning, so that the film can be repeated.
void Scene::drawLayerCopies(Picture& canvas, const Layer& layer, float progress) const {
    const Vector2 layerCentre = Vector2(layer.firstVisibleColumn + layer.lastVisibleColumn,
                                        layer.firstVisibleRow + layer.lastVisibleRow) /
                                2.0f;
    const Vector2 path = layer.pathEnd - layer.pathStart;
    const Vector2 sideways = glm::normalize(Vector2(-path.y, path.x));
    for (int lane = 0; lane < layer.laneCount; ++lane) {
        const float delay = randomValue(lane * 3), laneOffset = randomValue(lane * 3 + 1) * 2 - 1,
                    variation = randomValue(lane * 3 + 2);
        for (int i = 0; i < layer.copiesPerLane; ++i) {
            const float pathProgress = fraction((progress + static_cast<float>(i) + delay) /
                                                static_cast<float>(layer.copiesPerLane));
            const float swing = layer.waveAmplitude *
                                sineOfFullTurns(pathProgress * (1 + std::round(variation * 2)) + variation);
            const Vector2 position =
                layer.pathStart + path * pathProgress +
                sideways * (laneOffset * layer.spread * (0.35f + 0.65f * pathProgress) + swing);
            const float visibility = std::min({pathProgress * 8, (1 - pathProgress) * 4, 1.0f});
            const float flicker =
                0.9f + 0.1f * sineOfFullTurns(progress * static_cast<float>(5 + lane % 4) + variation);
            const float size = (layer.startAndEndSize.x +
                                (layer.startAndEndSize.y - layer.startAndEndSize.x) * pathProgress) *
                               (0.75f + 0.5f * variation);
            drawLayer(canvas, layer, toCanvasPosition(position) + cropOffset - layerCentre * size, size,
                      visibility * flicker);
        }
    }
}

/// Draws a layer over the canvas. Each pixel is mixed from four pixels of the painting, so that even a slow
/// layer moves smoothly.
void Scene::drawLayer(Picture& canvas, const Layer& layer, const Vector2& offset, float size,
                      float opacity) const {
    const auto strength = static_cast<std::uint32_t>(std::lround(opacity * 256));
    if (strength == 0) return;
    const Picture& picture = layer.picture;
    const Vector2 origin = offset - cropOffset;
    // The columns or rows of the canvas that the layer covers. A pixel is left out if the painting lacks one
    // of the four pixels from which it is mixed.
    const auto coveredRange = [size](float layerStart, int first, int last, int paintingSize,
                                     int canvasSize) {
        const float begin = std::max(layerStart + static_cast<float>(std::max(first - 1, 0)) * size, 0.0f);
        const float end = layerStart + static_cast<float>(std::min(last + 1, paintingSize - 1)) * size;
        return std::pair(static_cast<int>(std::ceil(begin)),
                         std::min(static_cast<int>(std::ceil(end)), canvasSize));
    };
    const auto [left, right] = coveredRange(origin.x, layer.firstVisibleColumn, layer.lastVisibleColumn,
                                            picture.width, canvas.width);
    const auto [top, bottom] =
        coveredRange(origin.y, layer.firstVisibleRow, layer.lastVisibleRow, picture.height, canvas.height);
    const auto toPaintingCoordinate = [size](int canvasCoordinate, float layerStart) {
        return std::max(static_cast<int>((static_cast<float>(canvasCoordinate) - layerStart) / size * 65536),
                        0);
    };
    const int step = static_cast<int>(65536 / size);
    for (int y = top; y < bottom; ++y) {
        const int v = toPaintingCoordinate(y, origin.y);
        const auto verticalWeight = static_cast<std::uint32_t>(v >> 8 & 255);
        const std::uint32_t* const upper = picture.row(std::min(v >> 16, picture.height - 2));
        const std::uint32_t* const lower = upper + picture.width;
        std::uint32_t* const targetRow = canvas.row(y);
        int u = toPaintingCoordinate(left, origin.x);
        for (int x = left; x < right; ++x, u += step) {
            const int column = std::min(u >> 16, picture.width - 2), nextColumn = column + 1;
            if ((upper[column] | upper[nextColumn] | lower[column] | lower[nextColumn]) == 0) continue;
            const auto horizontalWeight = static_cast<std::uint32_t>(u >> 8 & 255);
            std::uint32_t pixel = mix(upper[column], upper[nextColumn], horizontalWeight);
            if (verticalWeight > 0)
                pixel = mix(pixel, mix(lower[column], lower[nextColumn], horizontalWeight), verticalWeight);
            pixel = mix(0, pixel, strength);
            const std::uint32_t alpha = pixel >> 24;
            targetRow[x] = pixel + mix(0, targetRow[x], 256 - alpha - (alpha >> 7));
        }
    }
}

/// Draws still water below this line, which mirrors everything above it. Toward the viewer, the mirror image
/// trembles more and gets darker.
void Scene::drawWater(Picture& canvas, int waterRow, float progress) {
    constexpr std::uint32_t nightColour = 0xFF2A1610;
    for (int y = std::max(waterRow, 1); y < canvas.height; ++y) {
        const float distance = static_cast<float>(y - waterRow);
        const float wave = 420 / (distance + 14);  // waves are closer together near the far shore
        const float ripple = sineOfFullTurns(wave * 1.7f + progress * 4) +
                             0.6f * sineOfFullTurns(wave * 3.1f - progress * 3 + 0.3f);
        const float horizontalOffset = ripple * (0.5f + distance * 0.011f);
        const float mirroredDistance =
            distance * 1.05f + sineOfFullTurns(wave * 2.3f + progress * 5) * (0.4f + distance * 0.014f);
        const int mirroredRow =
            std::clamp(waterRow - 1 - static_cast<int>(std::lround(mirroredDistance)), 0, waterRow - 1);
        const auto reflectionStrength =
            static_cast<std::uint32_t>(std::clamp(205 - distance * 0.35f + ripple * 14, 90.0f, 235.0f));
        const int shift = static_cast<int>(std::floor(horizontalOffset));
        const auto columnFraction =
            static_cast<std::uint32_t>((horizontalOffset - static_cast<float>(shift)) * 256);
        const std::uint32_t* const sourceRow = canvas.row(mirroredRow);
        std::uint32_t* const targetRow = canvas.row(y);
        for (int x = 0; x < canvas.width; ++x) {
            const int sourceColumn = std::clamp(x + shift, 0, canvas.width - 2);
            targetRow[x] =
                mix(nightColour, mix(sourceRow[sourceColumn], sourceRow[sourceColumn + 1], columnFraction),
                    reflectionStrength);
        }
    }
}
