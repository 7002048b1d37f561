#pragma once

#include "engine/ui/Widget.h"
#include "engine/ui/text/TextLayout.h"

#include <optional>
#include <string>
#include <vector>

namespace engine {

/// A widget that shows a text, which may contain the marks of FormattedText. If the label takes its size from
/// the text, width() and height() are right as soon as the text has changed.
class Label final : public Widget {
public:
    const std::string& text() const { return ownText; }
    void text(const std::string& text);
    /// If this is false, marks like [b] have no effect and are shown as text.
    bool hasMarks() const { return ownHasMarks; }
    void hasMarks(bool usesMarks);

    /// If this is null, the text is written in the built-in font.
    const Handle<Font>& font() const { return ownFont; }
    void font(Handle<Font> font);
    int fontSize() const { return ownFontSize; }
    void fontSize(int size);

    enum class FontStyle : std::int32_t { normal = 0, bold = 1, italic = 2, boldItalic = 3 };
    FontStyle fontStyle() const { return ownFontStyle; }
    void fontStyle(FontStyle style);

    /// What happens to a text that is larger than the label.
    enum class Overflow : std::int32_t {
        shrink = 0,        ///< the text is written smaller
        clamp = 1,         ///< lines that don't fit are left out
        resizeFreely = 2,  ///< the label gets the size of the text, whose lines end only at line feeds
        resizeHeight = 3   ///< the label becomes as high as the text
    };
    Overflow overflow() const { return ownOverflow; }
    void overflow(Overflow overflow);
    /// The greatest number of lines. 0: no limit.
    int lineLimit() const { return ownLineLimit; }
    void lineLimit(int limit);

    /// If this is true, as it is by default, a text that doesn't fit ends with "…".
    void showsEllipsis(bool endsWithEllipsis);

    /// Additional space between characters (x) and between lines (y).
    const Vector2& spacing() const { return ownSpacing; }
    void spacing(const Vector2& spacing);
    /// With TextAlignment::automatic, the lines are aligned like the pivot: to the left for Pivot::left. The
    /// vertical alignment always follows the pivot.
    TextAlignment alignment() const { return ownAlignment; }
    void alignment(TextAlignment alignment);

    enum class Effect : std::int32_t { none = 0, shadow = 1, outline = 2, outline8 = 3 };
    /// An `outline` has round corners, an `outline8` has square ones.
    Effect effect() const { return ownEffect; }
    void effect(Effect effect);
    const Colour& effectColour() const { return ownEffectColour; }
    void effectColour(const Colour& colour);
    /// How far a shadow is moved to the right and down, or how wide an outline is.
    const Vector2& effectDistance() const { return ownEffectDistance; }
    void effectDistance(const Vector2& distance);

    /// Whether the colour changes from gradientTop() to gradientBottom() within each line. colour() and the
    /// colours of formatting marks are multiplied by these two.
    bool hasGradient() const { return ownHasGradient; }
    void hasGradient(bool usesGradient);
    const Colour& gradientTop() const { return ownGradientTop; }
    void gradientTop(const Colour& colour);
    const Colour& gradientBottom() const { return ownGradientBottom; }
    void gradientBottom(const Colour& colour);

    /// Object templates may contain this value, but it has no effect: glyphs are always drawn as sharply as
    /// possible.
    std::int32_t keepsCrisp = 0;

    /// The size of the text, which may be smaller than the label.
    Vector2 printedSize() const;
    /// The address of the link at this point; empty if there is no link.
    std::string linkAt(const Vector3& worldPoint) const;

    /// A plain rectangle, like a caret. `rect` counts from the label's upper left corner, with y upward.
    struct Bar {
        Rect rect;
        Colour colour;
        bool isInFront;

        bool operator==(const Bar&) const = default;
    };
    void bars(std::vector<Bar> bars);

    /// The settings with which the text is laid out now.
    TextSettings settings() const;

    Handle<Material> material() const override;

protected:
    Handle<Texture> texture() const override;
    void paint(Painter& painter) const override;
    void fitToContents() const override;

private:
    template <class T>
    void setAndLayOutAgain(T& field, const T& value);
    template <class T>
    void setAndRepaint(T& field, const T& value);
    const TextLayout& layout() const;

    std::string ownText;
    bool ownHasMarks = true;
    Handle<Font> ownFont;
    int ownFontSize = 20;
    FontStyle ownFontStyle = FontStyle::normal;
    Overflow ownOverflow = Overflow::clamp;
    int ownLineLimit = 0;
    bool ownShowsEllipsis = true;
    Vector2 ownSpacing;
    TextAlignment ownAlignment = TextAlignment::automatic;
    Effect ownEffect = Effect::none;
    Colour ownEffectColour{0, 0, 0, 1};
    Vector2 ownEffectDistance{1, 1};
    bool ownHasGradient = false;
    Colour ownGradientTop, ownGradientBottom;
    std::vector<Bar> ownBars;

    /// The last layout of the text. It is discarded when the text changes, and made again when it is needed.
    struct CachedLayout {
        TextLayout layout;
        float width, height;
        Pivot pivot;
    };
    mutable std::optional<CachedLayout> cachedLayout;
    mutable float glyphResolution = 0;  ///< pixels per unit for which the glyphs were last drawn
};

}  // namespace engine
