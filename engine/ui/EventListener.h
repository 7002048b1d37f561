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
};

}  // namespace engine
