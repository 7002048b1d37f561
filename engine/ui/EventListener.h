#pragma once

#include "engine/core/Callback.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// Calls handlers for the events of its object: press, click, drag and focus. of() adds a listener if the
/// object has none yet:
///
///     EventListener::of(button).press = {this, &Shop::onButton};
///
/// Each kind of event has one handler, which may also destroy the object. While the listener, its object or
/// the object's collider is disabled, no press, drag or focus begins, but one that has begun still ends.
class EventListener final : public Component {
public:
    static EventListener& of(SceneObject& object) { return object.getOrAdd<EventListener>(); }

    /// Called with true when a finger touches the object, and with false when it lifts, wherever it is then.
    Callback<void(SceneObject&, bool)> press;
    /// Called with true when the object has gained the focus, and with false when it has lost it.
    Callback<void(SceneObject&, bool)> focus;

    /// Called when the finger has lifted without a drag, after press(false).
    Callback<void(SceneObject&)> click;
    /// dragStart is called when the finger has moved more than 10 pixels from where it touched the object.
    /// dragEnd is called when it lifts, wherever it is then, and before press(false).
    Callback<void(SceneObject&)> dragStart;
    Callback<void(SceneObject&)> dragEnd;

    /// Called for the events of all objects that can be pressed, even of those without a listener. An
    /// object's own listener is called afterwards.
    struct Hooks {
        Callback<void(SceneObject&)> click;
        Callback<void(SceneObject&, bool)> press;
        Callback<void(SceneObject&)> dragStart;
    };
    static Hooks& hooks();
    /// The touch that has caused the current event: -1 for the left mouse button, 0 or higher for a finger.
    static int currentTouchId();
};

}  // namespace engine
