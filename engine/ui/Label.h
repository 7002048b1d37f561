#pragma once

#include "engine/ui/Widget.h"
#include "engine/ui/text/TextLayout.h"

#include <optional>
#include <string>
#include <vector>

namespace engine {

/// Shows a text, which can have the marks of MarkedText. Its size is right as soon as the text is set.
class Label final : public Widget {
public:
    const std::string& text() const { return ownText; }
    void text(const std::string& text);
    /// Off: all brackets are shown.
    bool hasMarks() const { return ownHasMarks; }
    void hasMarks(bool marks);

    /// None gives the built-in letters.
    const Handle<Font>& font() const { return ownFont; }
    void font(Handle<Font> font);
    int fontSize() const { return ownFontSize; }
    void fontSize(int size);

    enum class FontStyle : std::int32_t { normal = 0, bold = 1, italic = 2, boldItalic = 3 };
    FontStyle fontStyle() const { return ownStyle; }
    void fontStyle(FontStyle style);

    /// What happens to a text that is larger than the label.
    enum class Overflow : std::int32_t {
        shrink = 0,        ///< the text is written smaller
        clamp = 1,         ///< lines that don't fit are left out
        resizeFreely = 2,  ///< the label takes the size of the text, which is broken only at line feeds
        resizeHeight = 3   ///< the label becomes as high as the text
    };
    Overflow overflow() const { return ownOverflow; }
    void overflow(Overflow overflow);
    /// 0: none.
    int lineLimit() const { return ownLineLimit; }
    void lineLimit(int limit);

    /// Off: a text that was cut ends without "…".
    void endsInDots(bool dots);

    /// More room between letters and between lines.
    const Vector2& spacing() const { return ownSpacing; }
    void spacing(const Vector2& spacing);
    /// Automatic follows the pivot. The vertical alignment always does.
    TextAlignment alignment() const { return ownAlignment; }
    void alignment(TextAlignment alignment);

    enum class Effect : std::int32_t { none = 0, shadow = 1, outline = 2, outline8 = 3 };
    /// An `outline` has round corners, an `outline8` has square ones.
    Effect effect() const { return ownEffect; }
    void effect(Effect effect);
    const Colour& effectColour() const { return ownEffectColour; }
    void effectColour(const Colour& colour);
    /// How far the effect lies outside the letters: to the right and down for a shadow.
    const Vector2& effectDistance() const { return ownEffectDistance; }
    void effectDistance(const Vector2& distance);

    /// From the top to the bottom of each line; multiplies the other colours.
    bool hasGradient() const { return ownHasGradient; }
    void hasGradient(bool gradient);
    const Colour& gradientTop() const { return ownGradientTop; }
    void gradientTop(const Colour& colour);
    const Colour& gradientBottom() const { return ownGradientBottom; }
    void gradientBottom(const Colour& colour);

    /// Stored without effect: letters are always drawn for the pixels on which they are seen.
    std::int32_t keepsCrisp = 0;

    /// Width and height of what is written.
    Vector2 printedSize() const;
    /// The address of the link there; empty where none is.
    std::string linkAt(const Vector3& worldPoint) const;

    /// Plain rectangles, like a caret or a selection. Places: from the label's upper left corner, y upward.
    struct Bar {
        Rect place;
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
    void settle() const override;

private:
    template <class T>
    void write(T& field, const T& value);
    template <class T>
    void paintWith(T& field, const T& value);
    const TextLayout& layout() const;

    std::string ownText;
    bool ownHasMarks = true;
    Handle<Font> ownFont;
    int ownFontSize = 20;
    FontStyle ownStyle = FontStyle::normal;
    Overflow ownOverflow = Overflow::clamp;
    int ownLineLimit = 0;
    bool ownEndsInDots = true;
    Vector2 ownSpacing;
    TextAlignment ownAlignment = TextAlignment::automatic;
    Effect ownEffect = Effect::none;
    Colour ownEffectColour{0, 0, 0, 1};
    Vector2 ownEffectDistance{1, 1};
    bool ownHasGradient = false;
    Colour ownGradientTop, ownGradientBottom;
    std::vector<Bar> ownBars;

    /// The text as it was laid out last. Made anew when it is needed after a change.
    struct Written {
        TextLayout layout;
        float width, height;
        Pivot pivot;
    };
    mutable std::optional<Written> written;
    mutable float letterScale = 0;  ///< pixels for one unit, for which the letters are drawn
};

}  // namespace engine
