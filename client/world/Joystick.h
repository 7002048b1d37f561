#pragma once

#include "engine/core/Handle.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace client {

/// On the screen, for the developers' test walk: a finger drags its knob to where somebody shall walk.
class Joystick final : public engine::Component {
public:
    static inline engine::Handle<Joystick> instance;
    /// A finger holds it away from where it came down.
    static inline bool isLocation = false;
    /// Up to 1 long; zero when nobody drags it.
    static inline engine::Vector2 position;

protected:
    void onCreated() override;
    void onStarted() override { instance = this; }
    void onDisabled() override { onPress(object(), false); }
    void onUpdate() override;

private:
    void onPress(engine::SceneObject& pressed, bool isDown);
    engine::Vector2 finger() const;

    engine::Handle<engine::Transform> knob;
    bool isPressed = false;
    int touch = 0;
    engine::Vector2 begin;  ///< where the finger came down, as seen from here
};

}  // namespace client
