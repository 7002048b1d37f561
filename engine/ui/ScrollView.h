#pragma once

#include "engine/ui/WidgetContainer.h"

namespace engine {

/// Lets the player scroll the widgets of the panel on the same object, by dragging them. The finger may press
/// anywhere, except on sliders and text fields, which react to it themselves. If the contents are dragged
/// past their end, they move back afterwards.
///
///     panel.clipping = Panel::Clipping::soft;
///     panel.clipRegion = {0, 0, 400, 600};
///     panel.object().add<ScrollView>();
///
/// Scrolling moves the panel's object. The clip region is moved back, so that it stays in place on the
/// screen. A box collider on the object is moved back, too: it receives the touches between the widgets.
class ScrollView final : public WidgetContainer {
public:
    bool isSideways = false;  ///< the contents scroll to the left and right, and not up and down
    VoidCallback onDragFinished;
    /// True if the last touch has moved the contents, so it was no click.
    bool wasDragged() const { return isDragged; }

    void showBeginning();

protected:
    bool capturesTouch() const override { return true; }
    void onFingerDown(const Vector2& touchPosition) override;
    void onDragStart() override { isDragged = mayBeScrolledTooFar = true; }
    void onFingerHeld(const Vector2& touchPosition) override;
    void onFingerUp() override;
    void onUpdate() override;

private:
    /// How far the contents have to move until their beginning is visible, or their end.
    struct DistancesToEnds {
        float distanceToBeginning = 0, distanceToEnd = 0;
    };
    DistancesToEnds distancesToEnds() const;
    void scrollBy(float distance);

    Vector2 grabbedPoint;  ///< the point of the contents that the finger holds
    bool isHeld = false;
    bool isDragged = false;
    /// Set by a drag. If the contents are past their end, onUpdate() moves them back.
    bool mayBeScrolledTooFar = false;
};

}  // namespace engine
