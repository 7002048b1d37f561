#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class Camera;

/// Gives presses on what the camera beside it sees to the listener of the topmost object, and to that alone,
/// before the updates of each frame. Of several event cameras the one that draws last comes first.
///
/// What can be pressed has a collider on a layer that the camera sees. It takes presses where its widget
/// shows, with any opacity above 0. Without a widget of its own it lies just behind the lowest one below it,
/// or behind its whole panel when there is none.
class EventCamera final : public Component {
public:
    Handle<Camera> camera() const;

    /// None where nothing takes a press. The point is in pixels from the lower left.
    Handle<SceneObject> objectAt(const Vector2& point) const;

protected:
    void onEnabled() override;
    void onDisabled() override;
};

/// The object that gets what is typed. A press takes the focus to its object, or away when it meets none.
namespace focus {

const Handle<SceneObject>& object();
void give(Handle<SceneObject> object);

}  // namespace focus
}  // namespace engine
