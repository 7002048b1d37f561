#pragma once

#include "engine/ui/WidgetContainer.h"

#include <cstdint>

namespace engine {

class Widget;

/// Shows a value between 0 and 1 by the length of a bar.
class ProgressWidget : public WidgetContainer {
public:
    Handle<Widget> back;       ///< along which the bar grows, from the left
    Handle<Widget> bar;        ///< a `filled` picture shows a part of itself, another widget gets longer
    Handle<SceneObject> knob;  ///< at the end of the bar
    bool isUpward = false;     ///< the bar grows from below

    float value() const { return ownValue; }
    void value(float value);
    /// How many different values there are, 0 and 1 included; 0: any number.
    std::int32_t steps = 0;

protected:
    void onStarted() override { show(); }
    virtual void show() const;

    /// How much of the back lies before a place in the space of this object.
    float shareAt(const Vector2& place) const;
    /// Lets the bar cover this part of the back.
    void showBar(float from, float to) const;
    void showKnob(float at) const;

private:
    Vector3 placeOnBack(float share) const;
    void move(Transform& thing, const Vector3& from, float to) const;

    float ownValue = 0;
};

/// A bar whose value the player can drag.
class Slider : public ProgressWidget {
public:
    VoidCallback onDragFinished;

protected:
    bool capturesTouch() const override { return true; }
    void onFingerDown(const Vector2& place) override { drag(place); }
    void onFingerHeld(const Vector2& place) override { drag(place); }
    void onFingerUp() override;
    virtual void drag(const Vector2& place) { value(shareAt(place)); }
};

/// Tells which part of something long is seen: the bar is as long as that part, and the value says where it
/// lies.
class ScrollBar final : public Slider {
public:
    float barSize() const { return ownBarSize; }
    void barSize(float share);

protected:
    void show() const override;
    void drag(const Vector2& place) override;

private:
    float ownBarSize = 1;
};

}  // namespace engine
