#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/SceneObject.h"

namespace engine {

class Camera;

/// Gives each press to the topmost object at that point, as seen by the Camera component beside this one.
/// Runs before the updates of each frame. Of several event cameras, the one that draws last comes first.
///
/// An object in a panel can be pressed if it has a collider on a layer that the camera sees, where it isn't
/// clipped. Its widget, if it has one, needs an opacity above 0. An object without a widget counts as just
/// behind the lowest widget below it in the tree, or behind its whole panel if there is none.
class EventCamera final : public Component {
public:
    Handle<Camera> camera() const;

    /// None where nothing can be pressed. The point is in pixels from the lower left.
    Handle<SceneObject> objectAt(const Vector2& point) const;

protected:
    void onEnabled() override;
    void onDisabled() override;
};

/// The object with the focus gets what is typed. A press gives the focus to what it meets, or to nothing.
namespace focus {

const Handle<SceneObject>& object();
void give(Handle<SceneObject> object);

}  // namespace focus
}  // namespace engine
