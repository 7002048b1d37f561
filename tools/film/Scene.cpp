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
float chance(int number) {
    return fraction(std::sin(static_cast<float>(number) * 12.9898f + 4.1f) * 43758.547f);
}

/// Mixes two colours. It takes two channels at a time, which is quicker.
std::uint32_t mix(std::uint32_t from, std::uint32_t to, std::uint32_t part) {
    constexpr std::uint32_t two = 0xFF00FF;
    const auto mixed = [part](std::uint32_t one, std::uint32_t other) {
        return (one * (256 - part) + other * part) >> 8 & two;
    };
    return mixed(from & two, to & two) | mixed(from >> 8 & two, to >> 8 & two) << 8;
}

/// The words of one line.
class Words {
public:
    explicit Words(std::string_view line) : rest(engine::text::trim(line)) {}

    bool isEmpty() const { return rest.empty(); }
    std::string_view next() {
        const std::string_view word = rest.substr(0, rest.find(' '));
        rest = engine::text::trim(rest.substr(word.size()));
        return word;
    }
    float number() { return engine::readNumber<float>(next()); }
    int count() { return engine::readNumber<std::int32_t>(next()); }
    Vector2 pair() {
        const float first = number();
        return {first, number()};
    }

private:
    std::string_view rest;
};

}  // namespace

Scene::Scene(std::string_view table, const LoadLayerImage& loadLayerImage) {
    engine::Vector2 field{};
    for (const std::string_view line : engine::text::split(table, "\n")) {
        Words words(line.substr(0, line.find('#')));
        if (words.isEmpty()) continue;
        const std::string_view name = words.next();
        if (name == "film") {
            width = words.count();
            height = words.count();
            rate = words.count();
            seconds = words.count();
            continue;
        }
        if (name == "field") {
            corner = words.pair();
            field = words.pair();
            continue;
        }
        if (std::min(width, height) < 2 || rate < 1 || seconds < 1 || !(field.x > 0))
            throw FormatError("the lines 'film' and 'field' must come before '{}'", name);
        Layer& layer = layers.emplace_back();
        if (name == "lake") {
            layer.waterLine = words.number();
            continue;
        }
        layer.picture = multiplied(loadLayerImage(std::string(name)));
        measure(layer);
        if (layers.size() == 1) {
            density = static_cast<float>(layer.picture.width) / field.x;
            cut = Vector2(layer.picture.width - width, layer.picture.height - height) / 2.0f;
            if (cut.x < 0 || cut.y < 0) throw FormatError("the painting is smaller than the film");
        }
        while (!words.isEmpty()) {
            const std::string_view what = words.next();
            if (what == "sways") {
                layer.swayDistance = words.number();
            } else if (what == "drifts") {
                layer.driftDistance = words.number();
            } else if (what == "glows") {
                layer.minBrightness = words.number();
                layer.pulses = words.count();
                layer.phase = words.number();
            } else if (what == "many") {
                layer.lanes = words.count();
                layer.each = std::max(words.count(), 1);
            } else if (what == "from") {
                layer.from = words.pair();
            } else if (what == "to") {
                layer.to = words.pair();
            } else if (what == "spread") {
                layer.spread = words.number();
            } else if (what == "wave") {
                layer.wave = words.number();
            } else if (what == "size") {
                layer.size = words.pair();
            } else {
                throw FormatError("{}: unknown word '{}'", name, what);
            }
        }
    }
}

Scene::Picture Scene::multiplied(const Image& image) {
    if (image.isEmpty()) throw FormatError("a layer has no painting");
    Picture picture{image.width(), image.height(), {}};
    picture.pixels.reserve(image.data().size() / 4);
    for (int row = image.height() - 1; row >= 0; --row) {
        const std::uint8_t* from = image.data().data() + std::ptrdiff_t{image.width()} * 4 * row;
        for (int x = 0; x < image.width(); ++x, from += 4) {
            std::uint32_t pixel = std::uint32_t{from[3]} << 24;
            for (int channel = 0; channel < 3; ++channel)
                pixel |= (from[channel] * std::uint32_t{from[3]} + 127) / 255 << channel * 8;
            picture.pixels.push_back(pixel);
        }
    }
    return picture;
}

void Scene::measure(Layer& layer) {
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

Vector2 Scene::place(const Vector2& paintingPosition) const {
    return (paintingPosition - corner) * density - cut;
}

Image Scene::draw(float time) const {
    Picture canvas{width, height, std::vector<std::uint32_t>(static_cast<std::size_t>(width) * height)};
    for (const Layer& layer : layers) {
        if (layer.waterLine > 0) {
            mirror(canvas, static_cast<int>(place({0, layer.waterLine}).y), time);
            continue;
        }
        if (layer.lanes > 0) {
            drawLayerCopies(canvas, layer, time);
            continue;
        }
        const float pulse =
            0.5f + 0.5f * sineOfFullTurns(static_cast<float>(layer.pulses) * time + layer.phase);
        const float light = layer.minBrightness + (1 - layer.minBrightness) * pulse;
        const Vector2 sway{layer.swayDistance * sineOfFullTurns(time), 0};
        if (layer.driftDistance == 0) {
            lay(canvas, layer, sway, 1, light);
            continue;
        }
        // A layer that drifts is drawn twice: while one copy fades out and starts again, the other one is at
        // its brightest.
        for (const float half : {0.0f, 0.5f}) {
            const float way = fraction(time + half);
            const float seen = 0.5f - 0.5f * std::cos(way * 2 * std::numbers::pi_v<float>);
            lay(canvas, layer, sway + Vector2(layer.driftDistance * (way - 0.5f), 0), 1, light * seen);
        }
    }

    std::vector<std::uint8_t> data(canvas.pixels.size() * 4);
    std::uint8_t* to = data.data();
    for (int y = height - 1; y >= 0; --y)
        for (int x = 0; x < width; ++x, to += 4) {
            const std::uint32_t pixel = canvas.row(y)[x];
            for (int channel = 0; channel < 4; ++channel)
                to[channel] = static_cast<std::uint8_t>(pixel >> channel * 8);
        }
    return Image(width, height, std::move(data));
}

/// Draws many copies of a layer, like sparks. They move in lanes, one after the other. At the end of the
/// film, each copy is where the next one was at the beginning, so that the film can be repeated.
void Scene::drawLayerCopies(Picture& canvas, const Layer& layer, float time) const {
    const Vector2 middle = Vector2(layer.firstVisibleColumn + layer.lastVisibleColumn,
                                   layer.firstVisibleRow + layer.lastVisibleRow) /
                           2.0f;
    const Vector2 way = layer.to - layer.from;
    const Vector2 sideways = glm::normalize(Vector2(-way.y, way.x));
    for (int lane = 0; lane < layer.lanes; ++lane) {
        const float late = chance(lane * 3), off = chance(lane * 3 + 1) * 2 - 1, kind = chance(lane * 3 + 2);
        for (int i = 0; i < layer.each; ++i) {
            const float life =
                fraction((time + static_cast<float>(i) + late) / static_cast<float>(layer.each));
            const float swing = layer.wave * sineOfFullTurns(life * (1 + std::round(kind * 2)) + kind);
            const Vector2 where =
                layer.from + way * life + sideways * (off * layer.spread * (0.35f + 0.65f * life) + swing);
            const float seen = std::min({life * 8, (1 - life) * 4, 1.0f});
            const float flicker =
                0.9f + 0.1f * sineOfFullTurns(time * static_cast<float>(5 + lane % 4) + kind);
            const float size = (layer.size.x + (layer.size.y - layer.size.x) * life) * (0.75f + 0.5f * kind);
            lay(canvas, layer, place(where) + cut - middle * size, size, seen * flicker);
        }
    }
}

/// Draws a layer over the canvas. Each pixel is mixed from four pixels of the painting, so that even a slow
/// layer moves smoothly.
void Scene::lay(Picture& canvas, const Layer& layer, const Vector2& offset, float size, float opacity) const {
    const auto strength = static_cast<std::uint32_t>(std::lround(opacity * 256));
    if (strength == 0) return;
    const Picture& picture = layer.picture;
    const Vector2 origin = offset - cut;
    // The columns or rows of the canvas that the layer covers. A pixel is left out if the painting lacks one
    // of the four pixels from which it is mixed.
    const auto range = [size](float from, int first, int last, int painted, int most) {
        const float begin = std::max(from + static_cast<float>(std::max(first - 1, 0)) * size, 0.0f);
        const float end = from + static_cast<float>(std::min(last + 1, painted - 1)) * size;
        return std::pair(static_cast<int>(std::ceil(begin)),
                         std::min(static_cast<int>(std::ceil(end)), most));
    };
    const auto [left, right] =
        range(origin.x, layer.firstVisibleColumn, layer.lastVisibleColumn, picture.width, canvas.width);
    const auto [top, bottom] =
        range(origin.y, layer.firstVisibleRow, layer.lastVisibleRow, picture.height, canvas.height);
    const auto toPaintingCoordinate = [size](int place, float from) {
        return std::max(static_cast<int>((static_cast<float>(place) - from) / size * 65536), 0);
    };
    const int step = static_cast<int>(65536 / size);
    for (int y = top; y < bottom; ++y) {
        const int v = toPaintingCoordinate(y, origin.y);
        const auto down = static_cast<std::uint32_t>(v >> 8 & 255);
        const std::uint32_t* const upper = picture.row(std::min(v >> 16, picture.height - 2));
        const std::uint32_t* const lower = upper + picture.width;
        std::uint32_t* const to = canvas.row(y);
        int u = toPaintingCoordinate(left, origin.x);
        for (int x = left; x < right; ++x, u += step) {
            const int near = std::min(u >> 16, picture.width - 2), far = near + 1;
            if ((upper[near] | upper[far] | lower[near] | lower[far]) == 0) continue;
            const auto across = static_cast<std::uint32_t>(u >> 8 & 255);
            std::uint32_t pixel = mix(upper[near], upper[far], across);
            if (down > 0) pixel = mix(pixel, mix(lower[near], lower[far], across), down);
            pixel = mix(0, pixel, strength);
            const std::uint32_t cover = pixel >> 24;
            to[x] = pixel + mix(0, to[x], 256 - cover - (cover >> 7));
        }
    }
}

/// Draws still water below this line, which mirrors everything above it. Toward the viewer, the mirror image
/// trembles more and gets darker.
void Scene::mirror(Picture& canvas, int line, float time) {
    constexpr std::uint32_t night = 0xFF2A1610;
    for (int y = std::max(line, 1); y < canvas.height; ++y) {
        const float away = static_cast<float>(y - line);
        const float wave = 420 / (away + 14);  // waves are closer together near the far shore
        const float ripple =
            sineOfFullTurns(wave * 1.7f + time * 4) + 0.6f * sineOfFullTurns(wave * 3.1f - time * 3 + 0.3f);
        const float sideways = ripple * (0.5f + away * 0.011f);
        const float up = away * 1.05f + sineOfFullTurns(wave * 2.3f + time * 5) * (0.4f + away * 0.014f);
        const int from = std::clamp(line - 1 - static_cast<int>(std::lround(up)), 0, line - 1);
        const auto clear =
            static_cast<std::uint32_t>(std::clamp(205 - away * 0.35f + ripple * 14, 90.0f, 235.0f));
        const int shift = static_cast<int>(std::floor(sideways));
        const auto part = static_cast<std::uint32_t>((sideways - static_cast<float>(shift)) * 256);
        const std::uint32_t* const seen = canvas.row(from);
        std::uint32_t* const to = canvas.row(y);
        for (int x = 0; x < canvas.width; ++x) {
            const int near = std::clamp(x + shift, 0, canvas.width - 2);
            to[x] = mix(night, mix(seen[near], seen[near + 1], part), clear);
        }
    }
}
