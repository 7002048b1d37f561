#include "engine/ui/PictureWidget.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <vector>

namespace engine {
namespace {

/// Returns a part of a rectangle. `share` is relative to the whole: {0, 0, 0.5f, 1} is its left half.
Rect part(const Rect& whole, const Rect& share) {
    return {whole.x + share.x * whole.width, whole.y + share.y * whole.height, share.width * whole.width,
            share.height * whole.height};
}

/// Where the border of a sliced picture begins and ends, in the widget (`place`) and in its texture (`uv`):
/// four positions from left to right, or from the bottom up.
struct SliceLines {
    float place[4];
    float uv[4];
};
SliceLines cut(float begin, float length, float uvBegin, float uvLength, float own, float low, float high) {
    low = std::clamp(low, 0.0f, own);
    high = std::clamp(high, 0.0f, own - low);
    // In a widget that is smaller than the border, the border shrinks.
    const float scale = low + high > length ? length / (low + high) : 1;
    return {
        {begin, begin + low * scale, begin + length - high * scale, begin + length},
        {uvBegin, uvBegin + uvLength * low / own, uvBegin + uvLength * (1 - high / own), uvBegin + uvLength}};
}

/// Fills `place` with copies of a part of the texture. Each copy is as large as `size`.
void paintTiled(Painter& painter, const Rect& place, const Rect& uv, const Vector2& size,
                const PackedColour& colour) {
    // Very small tiles are enlarged, which nobody sees. Otherwise, tiles of one pixel could fill the screen
    // with a million rectangles.
    constexpr float maxTiles = 256;  // in one line or column
    const Vector2 tile(std::max(size.x, place.width / maxTiles), std::max(size.y, place.height / maxTiles));
    for (float y = 0; y < place.height; y += tile.y)
        for (float x = 0; x < place.width; x += tile.x) {
            const Vector2 rest(std::min(tile.x, place.width - x), std::min(tile.y, place.height - y));
            painter.rectangle({place.x + x, place.y + y, rest.x, rest.y},
                              part(uv, {0, 0, rest.x / tile.x, rest.y / tile.y}), colour);
        }
}

}  // namespace

void PictureWidget::drawType(DrawType type) {
    ownDrawType = type;
    drawAnew();
}
void PictureWidget::centre(AdvancedType type) {
    ownCentreType = type;
    drawAnew();
}
void PictureWidget::fillDirection(FillDirection direction) {
    ownFillDirection = direction;
    drawAnew();
}
void PictureWidget::fillAmount(float amount) {
    ownFillAmount = amount > 0 ? std::min(amount, 1.0f) : 0;  // written so that NaN becomes 0
    drawAnew();
}
void PictureWidget::isFillInverted(bool inverted) {
    hasInvertedFill = inverted;
    drawAnew();
}

void PictureWidget::takeOwnSize() {
    const Vector2 own = source().size;
    if (own.x > 0 && own.y > 0)
        size(static_cast<int>(std::lround(own.x)), static_cast<int>(std::lround(own.y)));
}

void PictureWidget::paint(Painter& painter) const {
    const TextureRegion shown = source();
    const Rect place = area();
    const PackedColour colour = colourWithoutPanelAlpha();
    if (!(shown.size.x > 0 && shown.size.y > 0 && place.width > 0 && place.height > 0) || colour.a == 0)
        return;
    // Alignment with the pixels makes a picture sharper only if one unit is one pixel of the screen. At other
    // scales, it would only cause gaps between neighbouring pictures.
    if (std::abs(painter.pixelsPerUnit() - 1) < 0.001f) painter.snapToPixels({place.x, place.y});
    switch (ownDrawType) {
        case DrawType::sliced:
        case DrawType::advanced: return paintSliced(painter, shown, colour);
        case DrawType::tiled: return paintTiled(painter, place, shown.uv, shown.size, colour);
        case DrawType::filled: return paintFilled(painter, shown, colour);
        case DrawType::simple: break;
    }
    painter.rectangle(place, shown.uv, colour);
}

void PictureWidget::paintSliced(Painter& painter, const TextureRegion& source,
                                const PackedColour& colour) const {
    const Rect place = area();
    const auto& [uv, size, border] = source;
    const SliceLines across = cut(place.x, place.width, uv.x, uv.width, size.x, border.x, border.z);
    const SliceLines upward = cut(place.y, place.height, uv.y, uv.height, size.y, border.y, border.w);
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            const Rect cell{across.place[column], upward.place[row],
                            across.place[column + 1] - across.place[column],
                            upward.place[row + 1] - upward.place[row]};
            if (cell.width <= 0 || cell.height <= 0) continue;
            const Rect cellUv{across.uv[column], upward.uv[row], across.uv[column + 1] - across.uv[column],
                              upward.uv[row + 1] - upward.uv[row]};
            const bool isCentre = ownDrawType == DrawType::advanced && row == 1 && column == 1;
            if (isCentre && ownCentreType == AdvancedType::invisible) continue;
            if (isCentre && ownCentreType == AdvancedType::tiled)
                paintTiled(painter, cell, cellUv,
                           size * Vector2(cellUv.width / uv.width, cellUv.height / uv.height), colour);
            else
                painter.rectangle(cell, cellUv, colour);
        }
}

void PictureWidget::paintFilled(Painter& painter, const TextureRegion& source,
                                const PackedColour& colour) const {
    const Rect place = area();
    if (ownFillAmount == 0) return;
    if (ownFillDirection == FillDirection::horizontal || ownFillDirection == FillDirection::vertical) {
        const float begin = hasInvertedFill ? 1 - ownFillAmount : 0;
        const Rect share = ownFillDirection == FillDirection::horizontal ? Rect{begin, 0, ownFillAmount, 1}
                                                                         : Rect{0, begin, 1, ownFillAmount};
        return painter.rectangle(part(place, share), part(source.uv, share), colour);
    }

    // The filled part of the picture is what a clock's hand passes over when it turns around `centre`, from
    // the angle `from` to the angle `to`. Angles are in degrees, clockwise from the top. The whole picture is
    // a square of size 1.
    struct Turn {
        Vector2 centre;
        float from, to;
    };
    const Turn turn = ownFillDirection == FillDirection::round90    ? Turn{{0, 0}, 0, 90}
                      : ownFillDirection == FillDirection::round180 ? Turn{{0.5f, 0}, -90, 90}
                                                                    : Turn{{0.5f, 0.5f}, 0, 360};
    const float swept = (turn.to - turn.from) * ownFillAmount;
    const float from = hasInvertedFill ? turn.to - swept : turn.from;
    const float to = from + swept;

    constexpr float degree = std::numbers::pi_v<float> / 180;
    const auto edgePointAt = [&](float angle) {
        const Vector2 hand(std::sin(angle * degree), std::cos(angle * degree));
        const auto reach = [](float centre, float step) {
            if (std::abs(step) < 1e-6f) return std::numeric_limits<float>::infinity();
            return (step > 0 ? 1 - centre : -centre) / step;
        };
        return turn.centre + hand * std::min(reach(turn.centre.x, hand.x), reach(turn.centre.y, hand.y));
    };
    std::vector<Vector2> edge{edgePointAt(from)};
    // The corners of the picture between the angles `from` and `to`.
    std::vector<std::pair<float, Vector2>> corners;
    for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
        const Vector2 way = corner - turn.centre;
        if (way == Vector2()) continue;
        float angle = std::atan2(way.x, way.y) / degree;
        if (angle < turn.from) angle += 360;
        if (angle > from && angle < to) corners.emplace_back(angle, corner);
    }
    std::ranges::sort(corners, {}, &std::pair<float, Vector2>::first);
    for (const auto& [angle, corner] : corners) edge.push_back(corner);
    edge.push_back(edgePointAt(to));

    const auto at = [&](const Vector2& share, bool isTransparent = false) {
        return Painter::Corner{
            {place.x + share.x * place.width, place.y + share.y * place.height},
            {source.uv.x + share.x * source.uv.width, source.uv.y + share.y * source.uv.height},
            isTransparent};
    };
    for (std::size_t i = 1; i < edge.size(); ++i)
        painter.shape({at(turn.centre), at(edge[i - 1]), at(edge[i]), at(edge[i])}, colour);
    if (ownFillAmount == 1) return;

    // Adds a strip beside the edge where the filled part ends. In this strip, the picture fades out within
    // one pixel. Without it, the edge would look jagged.
    const Vector2 end = hasInvertedFill ? edge.front() : edge.back();
    const Vector2 size(place.width, place.height), hand = (end - turn.centre) * size;
    const Vector2 ahead = Vector2(hand.y, -hand.x) * (hasInvertedFill ? -1.0f : 1.0f) /
                          std::max(glm::length(hand) * painter.pixelsPerUnit(), 1e-6f) / size;
    // The part of the strip's outer side that lies in the widget: 0 is the beginning of that side, 1 its end.
    float begins = 0, ends = 1;
    for (int side = 0; side < 2; ++side) {
        const float start = turn.centre[side] + ahead[side], way = end[side] - turn.centre[side];
        if (std::abs(way) < 1e-6f) {
            if (start < 0 || start > 1) return;
            continue;
        }
        begins = std::max(begins, std::min(-start / way, (1 - start) / way));
        ends = std::min(ends, std::max(-start / way, (1 - start) / way));
    }
    if (begins >= ends) return;
    const auto along = [&](float share) { return turn.centre + ahead + (end - turn.centre) * share; };
    painter.shape({at(turn.centre), at(end), at(along(ends), true), at(along(begins), true)}, colour);
}

}  // namespace engine
