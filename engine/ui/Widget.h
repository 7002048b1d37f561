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

/// The base class of everything flat that a panel draws, like sprites, pictures and labels. A change of pivot
/// or size doesn't move the object.
///
/// Of two widgets in a panel, the one with the higher `depth` covers the other. Widgets with equal depth are
/// sorted by their textures, so widgets that overlap need different depths.
class Widget : public UiRect {
public:
    // Width and height are in units of the user interface, and never negative.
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
    /// Multiplies the picture or text by this colour, whose opacity applies in addition to alpha().
    void colour(const Colour& colour);

    /// The rectangle that the widget covers, in its own space.
    Rect area() const;
    /// The corners of area(): lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> corners() const;

    /// Whether a box collider on the same object always gets the position and size of the widget.
    bool resizesCollider() const { return ownResizesCollider; }
    void resizesCollider(bool resizes);

    /// The widget's material. Other widgets may share it, and a change is visible on all of them.
    virtual Handle<Material> material() const { return nullptr; }

    /// The draw call that contains the widget. Null before the first drawing, and while the widget is hidden.
    /// Both the draw call and its queue can change in any frame.
    Handle<DrawCall> drawCall() const;

    /// Call this after a change that the widget can't notice, like a change of its atlas.
    void drawAnew();
    /// Like drawAnew(), but the draw calls are ready when this returns.
    void drawAtOnce();

    float finalAlpha() const override;
    void parentChanged() override;

    const Handle<Panel>& panel() const { return ownPanel; }
    /// Of two widgets in a panel, the one that is drawn later has the higher index and covers the other.
    std::size_t indexInPanel() const { return ownIndexInPanel; }

protected:
    void onEnabled() override;
    void onDisabled() override { leavePanel(); }
    void onMarkedDestroyed() override;
    void alphaChanged() override { drawAnew(); }

    /// If the result isn't null, it replaces the main texture of the material.
    virtual Handle<Texture> texture() const { return nullptr; }
    virtual void paint(Painter& painter) const = 0;
    /// Updates the size of a widget if it depends on the contents, like that of a label that fits its text.
    virtual void fitToContents() const {}
    /// A subclass calls this when its material or texture has changed.
    void refreshMaterial();

    /// colour(), with the opacity of this widget and of the widgets between it and the panel.
    Colour colourWithoutPanelAlpha() const;

    // fitToContents() uses these instead of width() and height(), which call fitToContents() themselves.
    int storedWidth() const { return ownWidth; }
    int storedHeight() const { return ownHeight; }
    void setStoredSize(int width, int height) const;

private:
    friend class Panel;

    void leavePanel();
    void fitCollider() const;
    float alphaWithoutPanel() const;

    mutable int ownWidth = 100;
    mutable int ownHeight = 100;
    Pivot ownPivot = Pivot::centre;
    bool ownResizesCollider = false;
    int ownDepth = 0;
    Colour ownColour;

    // Only the panel changes these.
    Handle<Panel> ownPanel;
    std::size_t ownIndexInPanel = 0;
    Placement placement;
};

}  // namespace engine
