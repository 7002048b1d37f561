#pragma once

#include "engine/ui/WidgetContainer.h"

namespace engine {

/// Lets a finger drag what the panel on the same object shows. It may press anywhere there, except on sliders
/// and text fields, which use the finger themselves. Past their ends, the contents glide back.
///
///     panel.clipping = Panel::Clipping::soft;
///     panel.clipRegion = {0, 0, 400, 600};
///     panel.object().add<ScrollView>();
///
/// The object of the panel moves, and the clip region moves back, so that it stays in place. So does a box
/// collider on the same object, which takes presses between the widgets.
class ScrollView final : public WidgetContainer {
public:
    bool isSideways = false;  ///< else it moves up and down
    VoidCallback onDragFinished;
    /// Whether the last touch has moved the contents, and so was no click.
    bool wasDragged() const { return isDragged; }

    /// Moves to the upper or left end, for example after the contents have changed.
    void showBeginning();

protected:
    bool capturesTouch() const override { return true; }
    void onFingerDown(const Vector2& place) override;
    void onDragStart() override { isDragged = isLoose = true; }
    void onFingerHeld(const Vector2& place) override;
    void onFingerUp() override;
    void onUpdate() override;

private:
    /// How far the contents would have to move to show their ends.
    struct Ways {
        float toBeginning = 0, toEnd = 0;
    };
    Ways ways() const;
    void move(float way);

    Vector2 grip;  ///< the point of the contents that the finger holds
    bool isHeld = false;
    bool isDragged = false;
    bool isLoose = false;  ///< the contents may lie past their ends
};

}  // namespace engine
