#pragma once

#include "engine/core/Callback.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace engine {

/// What makes one thing of several widgets: a toggle, a bar, a grid. It may feel the finger that presses its
/// object, beside whoever listens there.
class WidgetContainer : public Component {
public:
    /// Called after each change of what it shows, whoever made it.
    VoidCallback onChange;

    // For the event camera. Places are those of the finger, in the space of this object. Who has felt it come
    // feels it go.

    /// With true the finger moves this, and not the list that it lies in.
    virtual bool feelsFinger() const { return false; }
    virtual void onFingerDown(const Vector2& /*place*/) {}
    /// It has gone so far that it clicks nothing any more.
    virtual void onDragStart() {}
    /// In each frame until it lifts, also when it has left the object.
    virtual void onFingerHeld(const Vector2& /*place*/) {}
    virtual void onFingerUp() {}
    /// It has come and gone in one place. Also for who doesn't feel it otherwise.
    virtual void onClick() {}

protected:
    /// A copy, since the function may put another in its place.
    void tellChange() const {
        const VoidCallback call = onChange;
        call();
    }
};

}  // namespace engine
