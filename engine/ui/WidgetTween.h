#pragma once

#include "engine/core/Callback.h"
#include "engine/math/Ease.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <cstdint>

namespace engine {

/// The base class of components that change their object from one state to another over time. The change
/// begins by itself, in the frame after the component was added. The component stays on the object and can be
/// played again. Use Tween for changes that need no component.
class WidgetTween : public Component {
public:
    enum class Style : std::int32_t { once = 0, loop = 1, pingPong = 2 };
    Style style = Style::once;
    float duration = 1;
    float delay = 0;  ///< seconds before the first change
    Ease ease = Ease::linear;
    VoidCallback onFinished;  ///< called only with Style::once

    /// Continues from the current state, to the end or back to the beginning.
    void play(bool isForward = true);
    /// Returns to the beginning, waits for the delay, and plays.
    void restart();
    /// The current state: 0 at the beginning, 1 at the end.
    float playedFraction() const { return ownPlayedFraction; }

protected:
    void onUpdate() override;
    virtual void applyState(float fraction) = 0;

private:
    float ownPlayedFraction = 0;
    float waitedSeconds = 0;
    bool isForward = true;
};

class PositionTween final : public WidgetTween {
public:
    Vector3 from{0, 0, 0}, to{0, 0, 0};

protected:
    void applyState(float fraction) override;
};

class ScaleTween final : public WidgetTween {
public:
    Vector3 from{1, 1, 1}, to{1, 1, 1};

protected:
    void applyState(float fraction) override;
};

class RotationTween final : public WidgetTween {
public:
    Vector3 from{0, 0, 0}, to{0, 0, 0};  ///< in degrees; 720 are two whole turns

protected:
    void applyState(float fraction) override;
};

/// Changes the width of the widget on its object.
class WidthTween final : public WidgetTween {
public:
    std::int32_t from = 100, to = 100;

protected:
    void applyState(float fraction) override;
};

}  // namespace engine
