#pragma once

#include "engine/ui/WidgetContainer.h"

#include <cstdint>

namespace engine {

class Widget;

/// Shows a value between 0 and 1 by the length of a bar.
class ProgressWidget : public WidgetContainer {
public:
    Handle<Widget> back;  ///< the background, along which the bar grows from the left
    /// A picture with DrawType::filled is filled up to the value. Any other widget changes its length.
    Handle<Widget> bar;
    Handle<SceneObject> knob;  ///< stands at the end of the bar, or at the middle in a ScrollBar
    bool isUpward = false;     ///< the bar grows upward instead of to the right

    float value() const { return ownValue; }
    void value(float value);
    /// The number of possible values, including 0 and 1. If it is 0, all values are possible.
    std::int32_t steps = 0;

protected:
    void onStarted() override { updateBarAndKnob(); }
    virtual void updateBarAndKnob() const;

    /// Converts a point in this object's space to a position along `back`: 0 is its beginning, 1 its end.
    float positionAlongBackground(const Vector2& localPoint) const;
    /// Makes the bar cover this part of `back`.
    void placeBar(float from, float to) const;
    void placeKnob(float fraction) const;

private:
    Vector3 pointOnBackground(float fraction) const;
    void moveAlongBackground(Transform& movedTransform, const Vector3& worldPoint, float fraction) const;

    float ownValue = 0;
};

/// A bar whose value the player can drag.
class Slider : public ProgressWidget {
public:
    VoidCallback onDragFinished;

protected:
    bool capturesTouch() const override { return true; }
    void onFingerDown(const Vector2& touchPosition) override { drag(touchPosition); }
    void onFingerHeld(const Vector2& touchPosition) override { drag(touchPosition); }
    void onFingerUp() override;
    virtual void drag(const Vector2& touchPosition) { value(positionAlongBackground(touchPosition)); }
};

/// Shows which part of a long list is visible, by the length and position of its bar.
class ScrollBar final : public Slider {
public:
    float barSize() const { return ownBarSize; }
    void barSize(float fraction);

protected:
    void updateBarAndKnob() const override;
    void drag(const Vector2& touchPosition) override;

private:
    float ownBarSize = 1;
};

}  // namespace engine
