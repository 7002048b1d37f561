#pragma once

#include "engine/core/Callback.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace engine {

/// The base class of controls that consist of several widgets, like toggles, sliders and grids. A control can
/// react to touches of its object itself, in addition to an EventListener on the object.
class WidgetContainer : public Component {
public:
    /// Called after each change of what the control shows, whether the player or the code has changed it.
    VoidCallback onChange;

    // EventCamera calls these functions. `touchPosition` is in the space of this object.
    // onFingerUp() follows each onFingerDown(), even if the object is hidden by then.

    /// True if the finger operates this control and not the ScrollView around it.
    virtual bool capturesTouch() const { return false; }
    virtual void onFingerDown(const Vector2& /*touchPosition*/) {}
    /// Called when the finger has moved so far that this is no click any more.
    virtual void onDragStart() {}
    /// Called in each frame until the finger lifts, even when it has left the object.
    virtual void onFingerHeld(const Vector2& /*touchPosition*/) {}
    virtual void onFingerUp() {}
    /// Called when the finger has lifted without a drag, even if capturesTouch() is false.
    virtual void onClick() {}

protected:
    /// Calls a copy of onChange, since the function may replace it.
    void notifyChange() const {
        const VoidCallback call = onChange;
        call();
    }
};

}  // namespace engine
