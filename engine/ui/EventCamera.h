#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class Camera;

/// Finds the topmost object under each touch and sends the touch to it. This happens before the updates of
/// each frame. The event camera sees the scene through the Camera component on its own object. If there are
/// several event cameras, the one that draws last searches first.
///
/// An object in a panel can be pressed where its collider isn't clipped, if the camera sees the collider's
/// layer. If the object has a widget, its opacity must be above 0. An object without a widget counts as lying
/// just behind all widgets on its descendants, or behind the whole panel if they have none.
class EventCamera final : public Component {
public:
    Handle<Camera> camera() const;

    /// The topmost object at this point, in pixels from the screen's lower left corner, or null.
    Handle<SceneObject> objectAt(const Vector2& point) const;

protected:
    void onEnabled() override;
    void onDisabled() override;
};

/// The object with the focus receives typed text. An object gets the focus when it is pressed, and loses it
/// when the player presses anywhere else.
namespace focus {

const Handle<SceneObject>& object();
void give(Handle<SceneObject> object);

}  // namespace focus
}  // namespace engine
