#include "engine/ui/PictureWidget.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <vector>

namespace engine {
namespace {

/// Returns a part of a rectangle. `relativeArea` is relative to the whole: {0, 0, 0.5f, 1} is its left half.
Rect subRect(const Rect& rect, const Rect& relativeArea) {
    return {rect.x + relativeArea.x * rect.width, rect.y + relativeArea.y * rect.height,
            relativeArea.width * rect.width, relativeArea.height * rect.height};
}

/// Where the border of a sliced picture begins and ends, in the widget (`positions`) and in its texture
/// (`uv`): four positions from left to right, or from the bottom up.
struct SliceLines {
    float positions[4];
    float uv[4];
};
SliceLines makeSliceLines(float begin, float length, float uvBegin, float uvLength, float textureLength,
                          float lowBorder, float highBorder) {
    lowBorder = std::clamp(lowBorder, 0.0f, textureLength);
    highBorder = std::clamp(highBorder, 0.0f, textureLength - lowBorder);
    // In a widget that is smaller than the border, the border shrinks.
    const float scale = lowBorder + highBorder > length ? length / (lowBorder + highBorder) : 1;
    return {{begin, begin + lowBorder * scale, begin + length - highBorder * scale, begin + length},
            {uvBegin, uvBegin + uvLength * lowBorder / textureLength,
             uvBegin + uvLength * (1 - highBorder / textureLength), uvBegin + uvLength}};
}

/// Fills `area` with copies of a part of the texture. Each copy is as large as `tileSize`.
void paintTiled(Painter& painter, const Rect& area, const Rect& uv, const Vector2& tileSize,
                const PackedColour& colour) {
    // Very small tiles are enlarged, which nobody sees. Otherwise, tiles of one pixel could fill the screen
    // with a million rectangles.
    constexpr float maxTiles = 256;  // in one line or column
    const Vector2 tile(std::max(tileSize.x, area.width / maxTiles),
                       std::max(tileSize.y, area.height / maxTiles));
    for (float y = 0; y < area.height; y += tile.y)
        for (float x = 0; x < area.width; x += tile.x) {
            const Vector2 visibleSize(std::min(tile.x, area.width - x), std::min(tile.y, area.height - y));
            painter.paintRectangle({area.x + x, area.y + y, visibleSize.x, visibleSize.y},
                                   subRect(uv, {0, 0, visibleSize.x / tile.x, visibleSize.y / tile.y}),
                                   colour);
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
void PictureWidget::isFillInverted(bool isInverted) {
    hasInvertedFill = isInverted;
    drawAnew();
}

void PictureWidget::takeOwnSize() {
    const Vector2 regionSize = textureRegion().size;
    if (regionSize.x > 0 && regionSize.y > 0)
        size(static_cast<int>(std::lround(regionSize.x)), static_cast<int>(std::lround(regionSize.y)));
}

void PictureWidget::paint(Painter& painter) const {
    const TextureRegion region = textureRegion();
    const Rect bounds = area();
    const PackedColour colour = colourWithoutPanelAlpha();
    if (!(region.size.x > 0 && region.size.y > 0 && bounds.width > 0 && bounds.height > 0) || colour.a == 0)
        return;
    // Alignment with the pixels makes a picture sharper only if one unit is one pixel of the screen. At other
    // scales, it would only cause gaps between neighbouring pictures.
    if (std::abs(painter.pixelsPerUnit() - 1) < 0.001f) painter.snapToPixels({bounds.x, bounds.y});
    switch (ownDrawType) {
        case DrawType::sliced:
        case DrawType::advanced: return paintSliced(painter, region, colour);
        case DrawType::tiled: return paintTiled(painter, bounds, region.uv, region.size, colour);
        case DrawType::filled: return paintFilled(painter, region, colour);
        case DrawType::simple: break;
    }
    painter.paintRectangle(bounds, region.uv, colour);
}

void PictureWidget::paintSliced(Painter& painter, const TextureRegion& region,
                                const PackedColour& colour) const {
    const Rect bounds = area();
    const auto& [uv, size, border] = region;
    const SliceLines columnLines =
        makeSliceLines(bounds.x, bounds.width, uv.x, uv.width, size.x, border.x, border.z);
    const SliceLines rowLines =
        makeSliceLines(bounds.y, bounds.height, uv.y, uv.height, size.y, border.y, border.w);
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            const Rect cell{columnLines.positions[column], rowLines.positions[row],
                            columnLines.positions[column + 1] - columnLines.positions[column],
                            rowLines.positions[row + 1] - rowLines.positions[row]};
            if (cell.width <= 0 || cell.height <= 0) continue;
            const Rect cellUv{columnLines.uv[column], rowLines.uv[row],
                              columnLines.uv[column + 1] - columnLines.uv[column],
                              rowLines.uv[row + 1] - rowLines.uv[row]};
            const bool isCentre = ownDrawType == DrawType::advanced && row == 1 && column == 1;
            if (isCentre && ownCentreType == AdvancedType::invisible) continue;
            if (isCentre && ownCentreType == AdvancedType::tiled)
                paintTiled(painter, cell, cellUv,
                           size * Vector2(cellUv.width / uv.width, cellUv.height / uv.height), colour);
            else
                painter.paintRectangle(cell, cellUv, colour);
        }
}

void PictureWidget::paintFilled(Painter& painter, const TextureRegion& region,
                                const PackedColour& colour) const {
    const Rect bounds = area();
    if (ownFillAmount == 0) return;
    if (ownFillDirection == FillDirection::horizontal || ownFillDirection == FillDirection::vertical) {
        const float begin = hasInvertedFill ? 1 - ownFillAmount : 0;
        const Rect relativeArea = ownFillDirection == FillDirection::horizontal
                                      ? Rect{begin, 0, ownFillAmount, 1}
                                      : Rect{0, begin, 1, ownFillAmount};
        return painter.paintRectangle(subRect(bounds, relativeArea), subRect(region.uv, relativeArea),
                                      colour);
    }

    // The filled part of the picture is what a clock's hand passes over when it turns around `centre`, from
    // the angle `startAngle` to the angle `endAngle`. Angles are in degrees, clockwise from the top. The
    // whole picture is a square of size 1.
    struct FillArc {
        Vector2 centre;
        float from, to;
    };
    const FillArc fillArc = ownFillDirection == FillDirection::round90    ? FillArc{{0, 0}, 0, 90}
                            : ownFillDirection == FillDirection::round180 ? FillArc{{0.5f, 0}, -90, 90}
                                                                          : FillArc{{0.5f, 0.5f}, 0, 360};
    const float sweptAngle = (fillArc.to - fillArc.from) * ownFillAmount;
    const float startAngle = hasInvertedFill ? fillArc.to - sweptAngle : fillArc.from;
    const float endAngle = startAngle + sweptAngle;

    constexpr float degree = std::numbers::pi_v<float> / 180;
    const auto edgePointAt = [&](float angle) {
        const Vector2 direction(std::sin(angle * degree), std::cos(angle * degree));
        const auto distanceToSide = [](float centre, float step) {
            if (std::abs(step) < 1e-6f) return std::numeric_limits<float>::infinity();
            return (step > 0 ? 1 - centre : -centre) / step;
        };
        return fillArc.centre + direction * std::min(distanceToSide(fillArc.centre.x, direction.x),
                                                     distanceToSide(fillArc.centre.y, direction.y));
    };
    std::vector<Vector2> edgePoints{edgePointAt(startAngle)};
    // The corners of the picture between the angles `startAngle` and `endAngle`.
    std::vector<std::pair<float, Vector2>> corners;
    for (const Vector2& corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
        const Vector2 direction = corner - fillArc.centre;
        if (direction == Vector2()) continue;
        float angle = std::atan2(direction.x, direction.y) / degree;
        if (angle < fillArc.from) angle += 360;
        if (angle > startAngle && angle < endAngle) corners.emplace_back(angle, corner);
    }
    std::ranges::sort(corners, {}, &std::pair<float, Vector2>::first);
    for (const auto& [angle, corner] : corners) edgePoints.push_back(corner);
    edgePoints.push_back(edgePointAt(endAngle));

    const auto cornerAt = [&](const Vector2& relativePoint, bool isTransparent = false) {
        return Painter::Corner{
            {bounds.x + relativePoint.x * bounds.width, bounds.y + relativePoint.y * bounds.height},
            {region.uv.x + relativePoint.x * region.uv.width,
             region.uv.y + relativePoint.y * region.uv.height},
            isTransparent};
    };
    for (std::size_t i = 1; i < edgePoints.size(); ++i)
        painter.paintQuad({cornerAt(fillArc.centre), cornerAt(edgePoints[i - 1]), cornerAt(edgePoints[i]),
                           cornerAt(edgePoints[i])},
                          colour);
    if (ownFillAmount == 1) return;

    // Adds a strip beside the edge where the filled part ends. In this strip, the picture fades out within
    // one pixel. Without it, the edge would look jagged.
    const Vector2 end = hasInvertedFill ? edgePoints.front() : edgePoints.back();
    const Vector2 size(bounds.width, bounds.height), edgeVector = (end - fillArc.centre) * size;
    const Vector2 stripOffset = Vector2(edgeVector.y, -edgeVector.x) * (hasInvertedFill ? -1.0f : 1.0f) /
                                std::max(glm::length(edgeVector) * painter.pixelsPerUnit(), 1e-6f) / size;
    // The part of the strip's outer side that lies in the widget: 0 is the beginning of that side, 1 its end.
    float outerBegin = 0, outerEnd = 1;
    for (int axisIndex = 0; axisIndex < 2; ++axisIndex) {
        const float start = fillArc.centre[axisIndex] + stripOffset[axisIndex],
                    delta = end[axisIndex] - fillArc.centre[axisIndex];
        if (std::abs(delta) < 1e-6f) {
            if (start < 0 || start > 1) return;
            continue;
        }
        outerBegin = std::max(outerBegin, std::min(-start / delta, (1 - start) / delta));
        outerEnd = std::min(outerEnd, std::max(-start / delta, (1 - start) / delta));
    }
    if (outerBegin >= outerEnd) return;
    const auto outerPointAt = [&](float fraction) {
        return fillArc.centre + stripOffset + (end - fillArc.centre) * fraction;
    };
    painter.paintQuad({cornerAt(fillArc.centre), cornerAt(end), cornerAt(outerPointAt(outerEnd), true),
                       cornerAt(outerPointAt(outerBegin), true)},
                      colour);
}

}  // namespace engine
