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
/// or size moves no object.
///
/// Among the widgets of a panel, `depth` alone tells what covers what. At equal depths those that share a
/// texture are drawn together, so give them different ones where they overlap.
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
    /// Multiplies what it shows; its opacity counts beside alpha().
    void colour(const Colour& colour);

    /// In its own space.
    Rect area() const;
    /// Lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> corners() const;

    /// A box collider on its object gets its place and size, now and whenever they change.
    bool resizesCollider() const { return isColliderBound; }
    void resizesCollider(bool resizes);

    /// With which it is drawn, one texture apart. A change shows on all that share it.
    virtual Handle<Material> material() const { return nullptr; }

    /// None before the first drawing, and while it is hidden. Its queue tells when this widget is drawn;
    /// it may get another one in any frame.
    Handle<DrawCall> drawCall() const;

    /// Something that it shows has changed without its knowing.
    void drawAnew();
    /// The same, and the draw calls are ready when this returns.
    void drawAtOnce();

    float finalAlpha() const override;
    void parentChanged() override;

    const Handle<Panel>& panel() const { return ownPanel; }
    /// Of two widgets of one panel, the one with the higher place covers the other.
    std::size_t placeInPanel() const { return place; }

protected:
    void onEnabled() override;
    void onDisabled() override { leavePanel(); }
    void onVanished() override;
    void alphaChanged() override { drawAnew(); }

    /// In place of the main texture of its material, which also serves when this is none.
    virtual Handle<Texture> texture() const { return nullptr; }
    virtual void paint(Painter& painter) const = 0;
    /// Brings the size up to date, if something else decides it.
    virtual void settle() const {}
    /// Another material or texture.
    void looksChanged();

    /// The colour with all opacity from here up to the panel.
    Colour paintColour() const;

    // For settle(), which mustn't ask for width() and height().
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

    // What the panel keeps of it.
    Handle<Panel> ownPanel;
    std::size_t place = 0;
    Placement placement;
};

}  // namespace engine
