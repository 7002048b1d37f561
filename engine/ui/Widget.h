#pragma once

#include "engine/math/Colour.h"
#include "engine/ui/Painter.h"
#include "engine/ui/UiRect.h"

#include <array>
#include <cstddef>
#include <cstdint>

namespace engine {

class DrawCall;
class Material;
class Panel;
class Texture;

/// The point of a widget that lies at the origin of its object.
enum class Pivot : std::int32_t {
    upperLeft = 0,
    top = 1,
    upperRight = 2,
    left = 3,
    centre = 4,
    right = 5,
    lowerLeft = 6,
    bottom = 7,
    lowerRight = 8
};

/// Something flat that a panel draws: a sprite, a picture, a label. It lies around its pivot; setting pivot
/// or size doesn't move the object.
///
/// Among the widgets of a panel, `depth` alone tells what covers what. At equal depths those that share a
/// texture are drawn together, so widgets that overlap need different depths.
class Widget : public UiRect {
public:
    // Whole units, never below 0.
    int width() const;
    int height() const;
    void size(int width, int height);
    void width(int width) { size(width, height()); }
    void height(int height) { size(width(), height); }

    Pivot pivot() const { return ownPivot; }
    void pivot(Pivot pivot);
    int depth() const { return ownDepth; }
    void depth(int depth);
    const Colour& colour() const { return ownColour; }
    /// Multiplies the colours that the widget shows. Its opacity counts in addition to alpha().
    void colour(const Colour& colour);

    /// In its own space.
    Rect area() const;
    /// Lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> corners() const;

    /// Whether a box collider on the same object follows the widget's place and size.
    bool resizesCollider() const { return isColliderBound; }
    void resizesCollider(bool resizes);

    /// The material with which the widget is drawn; texture() may replace its texture. Other widgets may
    /// share it, and a change shows on all of them.
    virtual Handle<Material> material() const { return nullptr; }

    /// None before the first drawing, and while the widget is hidden. The queue of the draw call tells when
    /// the widget is drawn. Both can change in any frame.
    Handle<DrawCall> drawCall() const;

    /// Call this after a change that the widget can't notice, like one of the atlas that it shows.
    void drawAnew();
    /// Like drawAnew(), but the draw calls are ready when this returns.
    void drawAtOnce();

    float finalAlpha() const override;
    void parentChanged() override;

    const Handle<Panel>& panel() const { return ownPanel; }
    /// Of two widgets of one panel, the one with the higher place covers the other.
    std::size_t placeInPanel() const { return place; }

protected:
    void onEnabled() override;
    void onDisabled() override { leavePanel(); }
    void onMarkedDestroyed() override;
    void alphaChanged() override { drawAnew(); }

    /// Replaces the main texture of the material. None: the material's own is used.
    virtual Handle<Texture> texture() const { return nullptr; }
    virtual void paint(Painter& painter) const = 0;
    /// Updates the size of a widget whose contents decide it, like a label that fits its text.
    virtual void settle() const {}
    /// A subclass calls this when its material or texture has changed.
    void invalidateLook();

    /// colour(), with the opacity of this widget and of all widgets above it, up to the panel.
    Colour paintColour() const;

    // For settle(), which mustn't call width() and height(), since they call settle().
    int givenWidth() const { return ownWidth; }
    int givenHeight() const { return ownHeight; }
    void adoptSize(int width, int height) const;

private:
    friend class Panel;

    void leavePanel();
    void fitCollider() const;
    float alphaInPanel() const;

    mutable int ownWidth = 100;
    mutable int ownHeight = 100;
    Pivot ownPivot = Pivot::centre;
    bool isColliderBound = false;
    int ownDepth = 0;
    Colour ownColour;

    // The panel sets these.
    Handle<Panel> ownPanel;
    std::size_t place = 0;
    Placement placement;
};

}  // namespace engine
