#pragma once

#include "engine/core/Handle.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace client {

/// A joystick on the screen for the developers' test walk: a finger drags its knob in the direction to walk.
class Joystick final : public engine::Component {
public:
    static inline engine::Handle<Joystick> instance;
    /// True while a finger holds the knob away from its middle.
    static inline bool isLocation = false;
    /// The direction of the knob, up to 1 long; zero when nobody drags it.
    static inline engine::Vector2 position;

protected:
    void onCreated() override;
    void onStarted() override { instance = this; }
    void onDisabled() override { onPress(object(), false); }
    void onUpdate() override;

private:
    void onPress(engine::SceneObject& pressed, bool isDown);
    engine::Vector2 fingerPosition() const;

    engine::Handle<engine::Transform> knob;
    bool isPressed = false;
    int touchId = 0;
    engine::Vector2 dragStart;  ///< where the finger touched the joystick, in this object's space
};

}  // namespace client
