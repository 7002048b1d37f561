#include "engine/ui/Label.h"

#include "engine/assets/Asset.h"
#include "engine/render/Material.h"
#include "engine/ui/SharedMaterial.h"
#include "engine/ui/text/GlyphAtlas.h"
#include "engine/ui/text/TextPainter.h"

#include <glm/common.hpp>

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {
namespace {

/// Rounds a length up to whole units. If it is only slightly above a whole unit, that is a calculation error,
/// and the length is rounded down.
int roundUpToWholeUnits(float length) {
    return length > 0 ? static_cast<int>(std::min(std::ceil(length - 0.01f), 1e9f)) : 0;
}

}  // namespace

/// Sets a value that changes the layout, like the font size.
template <class T>
void Label::setAndLayOutAgain(T& field, const T& value) {
    if (field == value) return;
    field = value;
    cachedLayout.reset();
    drawAnew();
}

/// Sets a value that doesn't change the layout, like a colour.
template <class T>
void Label::setAndRepaint(T& field, const T& value) {
    if (field == value) return;
    field = value;
    drawAnew();
}

void Label::text(const std::string& text) {
    setAndLayOutAgain(ownText, text);
}
void Label::hasMarks(bool usesMarks) {
    setAndLayOutAgain(ownHasMarks, usesMarks);
}
void Label::font(Handle<Font> font) {
    setAndLayOutAgain(ownFont, font);
}
void Label::fontSize(int size) {
    setAndLayOutAgain(ownFontSize, size);
}
void Label::fontStyle(FontStyle style) {
    setAndLayOutAgain(ownFontStyle, style);
}
void Label::overflow(Overflow overflow) {
    setAndLayOutAgain(ownOverflow, overflow);
}
void Label::lineLimit(int limit) {
    setAndLayOutAgain(ownLineLimit, limit);
}
void Label::showsEllipsis(bool endsWithEllipsis) {
    setAndLayOutAgain(ownShowsEllipsis, endsWithEllipsis);
}
void Label::spacing(const Vector2& spacing) {
    setAndLayOutAgain(ownSpacing, spacing);
}
void Label::alignment(TextAlignment alignment) {
    setAndLayOutAgain(ownAlignment, alignment);
}

void Label::effect(Effect effect) {
    setAndRepaint(ownEffect, effect);
}
void Label::effectColour(const Colour& colour) {
    setAndRepaint(ownEffectColour, colour);
}
void Label::effectDistance(const Vector2& distance) {
    setAndRepaint(ownEffectDistance, distance);
}
void Label::hasGradient(bool usesGradient) {
    setAndRepaint(ownHasGradient, usesGradient);
}
void Label::gradientTop(const Colour& colour) {
    setAndRepaint(ownGradientTop, colour);
}
void Label::gradientBottom(const Colour& colour) {
    setAndRepaint(ownGradientBottom, colour);
}
void Label::bars(std::vector<Bar> bars) {
    setAndRepaint(ownBars, bars);
}

TextSettings Label::settings() const {
    const int pivotIndex = std::clamp(static_cast<int>(pivot()), 0, 8);
    constexpr TextAlignment alignmentOfPivot[] = {TextAlignment::left, TextAlignment::centre,
                                                  TextAlignment::right};
    TextSettings settings{.font = ownFont,
                          .size = ownFontSize,
                          .spacing = ownSpacing,
                          .hasMarks = ownHasMarks,
                          .lineLimit = ownLineLimit,
                          .shrinksToFit = ownOverflow == Overflow::shrink,
                          .showsEllipsis = ownShowsEllipsis,
                          .alignment = ownAlignment == TextAlignment::automatic
                                           ? alignmentOfPivot[pivotIndex % 3]
                                           : ownAlignment,
                          .verticalAlignment = static_cast<float>(pivotIndex / 3) / 2};
    if (ownOverflow != Overflow::resizeFreely) settings.width = static_cast<float>(storedWidth());
    if (ownOverflow == Overflow::shrink || ownOverflow == Overflow::clamp)
        settings.height = static_cast<float>(storedHeight());
    return settings;
}

const TextLayout& Label::layout() const {
    const TextSettings currentSettings = settings();
    if (!cachedLayout || cachedLayout->width != currentSettings.width ||
        cachedLayout->height != currentSettings.height || cachedLayout->pivot != pivot())
        cachedLayout = CachedLayout{TextLayout(ownText, currentSettings), currentSettings.width,
                                    currentSettings.height, pivot()};
    return cachedLayout->layout;
}

void Label::fitToContents() const {
    if (ownOverflow != Overflow::resizeFreely && ownOverflow != Overflow::resizeHeight) return;
    const Vector2& size = layout().size();
    setStoredSize(ownOverflow == Overflow::resizeFreely ? roundUpToWholeUnits(size.x) : storedWidth(),
                  roundUpToWholeUnits(size.y));
}

Vector2 Label::printedSize() const {
    return layout().size();
}

std::string Label::linkAt(const Vector3& worldPoint) const {
    const Rect bounds = area();
    const Vector3 localPoint = transform().pointToLocal(worldPoint);
    return layout().linkAt({localPoint.x - bounds.x, localPoint.y - bounds.y - bounds.height});
}

Handle<Material> Label::material() const {
    return sharedMaterial();
}
Handle<Texture> Label::texture() const {
    return GlyphAtlas::getInstance().texture();
}

void Label::paint(Painter& painter) const {
    const TextLayout& textLayout = layout();
    const Rect bounds = area();
    const Vector2 upperLeft(bounds.x, bounds.y + bounds.height);
    glyphResolution =
        chooseGlyphResolution(glyphResolution, painter.pixelsPerUnit(), painter.isWidgetStationary());
    painter.snapToPixels(upperLeft);
    // Aligns the caret and other rectangles with the pixels, as the glyphs are, or thin ones would look
    // faint.
    const auto alignedWithPixels = [&](float from, float length) {
        const float begin = std::round(from * glyphResolution);
        const float end = std::max(std::round((from + length) * glyphResolution), begin + 1);
        return std::pair(begin / glyphResolution, (end - begin) / glyphResolution);
    };
    const auto paintBars = [&](bool areInFront) {
        for (const Bar& bar : ownBars) {
            if (bar.isInFront != areInFront) continue;
            const auto [x, width] = alignedWithPixels(bar.rect.x, bar.rect.width);
            const auto [y, height] = alignedWithPixels(bar.rect.y, bar.rect.height);
            fillRectangle(painter, {upperLeft.x + x, upperLeft.y + y, width, height}, bar.colour);
        }
    };
    TextStyle textStyle{
        .colour = colourWithoutPanelAlpha(),
        .isBold = ownFontStyle == FontStyle::bold || ownFontStyle == FontStyle::boldItalic,
        .isItalic = ownFontStyle == FontStyle::italic || ownFontStyle == FontStyle::boldItalic,
        .gradient = {}};

    paintBars(false);
    if (ownEffect != Effect::none) {
        TextStyle effectStyle = textStyle;
        effectStyle.replacesMarkupColours = true;
        effectStyle.colour = ownEffectColour;
        effectStyle.colour.a *= textStyle.colour.a;
        Vector2 shadowOffset(0, 0);
        if (ownEffect == Effect::shadow)
            shadowOffset = glm::round(Vector2(ownEffectDistance.x, -ownEffectDistance.y) * glyphResolution) /
                           glyphResolution;
        else
            effectStyle.outline = glm::abs(ownEffectDistance);
        effectStyle.outlineHasSquareCorners = ownEffect == Effect::outline8;
        paintText(painter, textLayout, upperLeft + shadowOffset, glyphResolution, effectStyle);
    }
    if (ownHasGradient) textStyle.gradient = {ownGradientTop, ownGradientBottom};
    paintText(painter, textLayout, upperLeft, glyphResolution, textStyle);
    paintBars(true);
}

}  // namespace engine
