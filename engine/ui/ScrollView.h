#pragma once

#include "engine/ui/WidgetContainer.h"

namespace engine {

/// Lets a finger drag what the panel beside it shows, wherever it presses there; toggles, sliders and text
/// fields keep their finger. Past its ends it glides back.
///
///     panel.clipping = Panel::Clipping::soft;
///     panel.clipRegion = {0, 0, 400, 600};
///     panel.object().add<ScrollView>();
///
/// The panel's object moves, and its region moves back. So does a box collider beside it, which takes what is
/// pressed between the things in the panel.
class ScrollView final : public WidgetContainer {
public:
    bool isSideways = false;  ///< else it moves up and down
    VoidCallback onDragFinished;
    /// Whether the last touch was no click on what lies in it.
    bool wasDragged() const { return isDragged; }

    /// Shows the upper or left end, as after a change of what lies in it.
    void showBeginning();

protected:
    bool feelsFinger() const override { return true; }
    void onFingerDown(const Vector2& place) override;
    void onDragStart() override { isDragged = isLoose = true; }
    void onFingerHeld(const Vector2& place) override;
    void onFingerUp() override;
    void onUpdate() override;

private:
    /// How far it would have to move to show one of its ends.
    struct Ways {
        float toBeginning = 0, toEnd = 0;
    };
    Ways ways() const;
    void move(float way);

    Vector2 grip;  ///< what the finger holds
    bool isHeld = false;
    bool isDragged = false;
    bool isLoose = false;  ///< may lie past its ends
};

}  // namespace engine
