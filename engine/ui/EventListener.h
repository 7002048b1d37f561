#pragma once

#include "engine/core/Callback.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// Hears what happens to its object. Made when somebody first asks for it:
///
///     EventListener::of(button).press = {this, &Shop::onButton};
///
/// Each kind has one handler, which may close its own window. Nothing begins while the listener, its object
/// or the collider there is off, but who has heard a beginning hears its end.
class EventListener final : public Component {
public:
    static EventListener& of(SceneObject& object) { return object.getOrAdd<EventListener>(); }

    /// True when the finger comes down, false when it lifts, wherever it is then.
    Callback<void(SceneObject&, bool)> press;
    /// True when it has gained the focus, false when it has lost it.
    Callback<void(SceneObject&, bool)> focus;

    /// Lifted again without a drag, after the release.
    Callback<void(SceneObject&)> click;
    /// The finger has moved away from where it came down, by more than 10 pixels. Its end comes before the
    /// release, wherever the finger is then.
    Callback<void(SceneObject&)> dragStart;
    Callback<void(SceneObject&)> dragEnd;

    /// What happens to any object that can be pressed, also without a listener. They hear it first.
    struct Hooks {
        Callback<void(SceneObject&)> click;
        Callback<void(SceneObject&, bool)> press;
        Callback<void(SceneObject&)> dragStart;
    };
    static Hooks& hooks();
    /// The touch whose events are being told: -1 is the left mouse button, fingers count from 0.
    static int touch();
};

}  // namespace engine
