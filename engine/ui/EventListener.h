#pragma once

#include "engine/core/Callback.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// Reports the events of its object: press, click, drag and focus. Made when somebody first asks for it:
///
///     EventListener::of(button).press = {this, &Shop::onButton};
///
/// Each kind of event has one handler, which may close its own window. While the listener, its object or the
/// collider there is disabled, no press, drag or focus begins. What has begun before still gets its end.
class EventListener final : public Component {
public:
    static EventListener& of(SceneObject& object) { return object.getOrAdd<EventListener>(); }

    /// True when the finger comes down, false when it lifts, wherever it is then.
    Callback<void(SceneObject&, bool)> press;
    /// True when the object has gained the focus, false when it has lost it.
    Callback<void(SceneObject&, bool)> focus;

    /// The finger has lifted without a drag. Comes after the release.
    Callback<void(SceneObject&)> click;
    /// dragStart: the finger has moved more than 10 pixels from where it came down. dragEnd comes before the
    /// release, wherever the finger is then.
    Callback<void(SceneObject&)> dragStart;
    Callback<void(SceneObject&)> dragEnd;

    /// Called for every object that can be pressed, even without a listener, and before its listener.
    struct Hooks {
        Callback<void(SceneObject&)> click;
        Callback<void(SceneObject&, bool)> press;
        Callback<void(SceneObject&)> dragStart;
    };
    static Hooks& hooks();
    /// The touch that has caused the current event: -1 is the left mouse button, fingers count from 0.
    static int touch();
};

}  // namespace engine
