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
void Label::write(T& field, const T& value) {
    if (field == value) return;
    field = value;
    written.reset();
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
    write(ownText, text);
}
void Label::hasMarks(bool marks) {
    write(ownHasMarks, marks);
}
void Label::font(Handle<Font> font) {
    write(ownFont, font);
}
void Label::fontSize(int size) {
    write(ownFontSize, size);
}
void Label::fontStyle(FontStyle style) {
    write(ownStyle, style);
}
void Label::overflow(Overflow overflow) {
    write(ownOverflow, overflow);
}
void Label::lineLimit(int limit) {
    write(ownLineLimit, limit);
}
void Label::showsEllipsis(bool dots) {
    write(ownShowsEllipsis, dots);
}
void Label::spacing(const Vector2& spacing) {
    write(ownSpacing, spacing);
}
void Label::alignment(TextAlignment alignment) {
    write(ownAlignment, alignment);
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
void Label::hasGradient(bool gradient) {
    setAndRepaint(ownHasGradient, gradient);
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
    const int place = std::clamp(static_cast<int>(pivot()), 0, 8);
    constexpr TextAlignment alignmentOfPivot[] = {TextAlignment::left, TextAlignment::centre,
                                                  TextAlignment::right};
    TextSettings settings{
        .font = ownFont,
        .size = ownFontSize,
        .spacing = ownSpacing,
        .hasMarks = ownHasMarks,
        .lineLimit = ownLineLimit,
        .shrinks = ownOverflow == Overflow::shrink,
        .showsEllipsis = ownShowsEllipsis,
        .alignment = ownAlignment == TextAlignment::automatic ? alignmentOfPivot[place % 3] : ownAlignment,
        .lift = static_cast<float>(place / 3) / 2};
    if (ownOverflow != Overflow::resizeFreely) settings.width = static_cast<float>(storedWidth());
    if (ownOverflow == Overflow::shrink || ownOverflow == Overflow::clamp)
        settings.height = static_cast<float>(storedHeight());
    return settings;
}

const TextLayout& Label::layout() const {
    const TextSettings now = settings();
    if (!written || written->width != now.width || written->height != now.height || written->pivot != pivot())
        written = Written{TextLayout(ownText, now), now.width, now.height, pivot()};
    return written->layout;
}

void Label::settle() const {
    if (ownOverflow != Overflow::resizeFreely && ownOverflow != Overflow::resizeHeight) return;
    const Vector2& size = layout().size();
    setStoredSize(ownOverflow == Overflow::resizeFreely ? roundUpToWholeUnits(size.x) : storedWidth(),
                  roundUpToWholeUnits(size.y));
}

Vector2 Label::printedSize() const {
    return layout().size();
}

std::string Label::linkAt(const Vector3& worldPoint) const {
    const Rect place = area();
    const Vector3 point = transform().pointToLocal(worldPoint);
    return layout().linkAt({point.x - place.x, point.y - place.y - place.height});
}

Handle<Material> Label::material() const {
    return sharedMaterial();
}
Handle<Texture> Label::texture() const {
    return GlyphAtlas::getInstance().texture();
}

void Label::paint(Painter& painter) const {
    const TextLayout& text = layout();
    const Rect place = area();
    const Vector2 corner(place.x, place.y + place.height);
    letterResolution =
        chooseLetterResolution(letterResolution, painter.pixelsPerUnit(), painter.isWidgetStationary());
    painter.snapToPixels(corner);
    // Aligns the caret and other rectangles with the pixels, as the letters are, or thin ones would look
    // faint.
    const auto fitted = [&](float from, float length) {
        const float begin = std::round(from * letterResolution);
        const float end = std::max(std::round((from + length) * letterResolution), begin + 1);
        return std::pair(begin / letterResolution, (end - begin) / letterResolution);
    };
    const auto paintBars = [&](bool areInFront) {
        for (const Bar& bar : ownBars) {
            if (bar.isInFront != areInFront) continue;
            const auto [x, width] = fitted(bar.place.x, bar.place.width);
            const auto [y, height] = fitted(bar.place.y, bar.place.height);
            fillRectangle(painter, {corner.x + x, corner.y + y, width, height}, bar.colour);
        }
    };
    TextStyle look{.colour = colourWithoutPanelAlpha(),
                   .isBold = ownStyle == FontStyle::bold || ownStyle == FontStyle::boldItalic,
                   .isItalic = ownStyle == FontStyle::italic || ownStyle == FontStyle::boldItalic,
                   .gradient = {}};

    paintBars(false);
    if (ownEffect != Effect::none) {
        TextStyle effect = look;
        effect.replacesMarkupColours = true;
        effect.colour = ownEffectColour;
        effect.colour.a *= look.colour.a;
        Vector2 shift(0, 0);
        if (ownEffect == Effect::shadow)
            shift = glm::round(Vector2(ownEffectDistance.x, -ownEffectDistance.y) * letterResolution) /
                    letterResolution;
        else
            effect.outline = glm::abs(ownEffectDistance);
        effect.outlineHasSquareCorners = ownEffect == Effect::outline8;
        paintText(painter, text, corner + shift, letterResolution, effect);
    }
    if (ownHasGradient) look.gradient = {ownGradientTop, ownGradientBottom};
    paintText(painter, text, corner, letterResolution, look);
    paintBars(true);
}

}  // namespace engine
