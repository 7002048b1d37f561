#pragma once

#include "engine/core/Callback.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace engine {

/// The base of controls that consist of several widgets: a toggle, a bar, a grid. It can react to the finger
/// that presses its object, in addition to an EventListener there.
class WidgetContainer : public Component {
public:
    /// Called after each change of what it shows, whether by the player or by code.
    VoidCallback onChange;

    // The event camera calls these. Places are those of the finger, in the space of this object. onFingerUp()
    // follows each onFingerDown(), even if the object is hidden by then.

    /// True if the finger operates this control and not the ScrollView around it.
    virtual bool capturesTouch() const { return false; }
    virtual void onFingerDown(const Vector2& /*place*/) {}
    /// The finger has moved too far for a click.
    virtual void onDragStart() {}
    /// Called in each frame until the finger lifts, also when it has left the object.
    virtual void onFingerHeld(const Vector2& /*place*/) {}
    virtual void onFingerUp() {}
    /// The finger has lifted without a drag. Called even if capturesTouch() is false.
    virtual void onClick() {}

protected:
    /// Calls a copy of onChange, since the function may replace it.
    void notifyChange() const {
        const VoidCallback call = onChange;
        call();
    }
};

}  // namespace engine
