#pragma once

#include "engine/core/Handle.h"

#include <cstdint>
#include <memory>

namespace engine {
class SceneObject;
class Widget;
}  // namespace engine

namespace client {

class SimpleComponent;

/// Calculates the render queue for models that are drawn right above or below a control. When the control's
/// render queue changes, so does the result.
class RenderQueueFollower {
public:
    /// Sets the control to follow. queue() is then the control's render queue plus `offset`. If the control
    /// is null or has no widget, this function changes nothing and returns false.
    bool follow(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset);
    /// Whether the followed control still exists.
    bool isFollowing() const { return static_cast<bool>(widget); }
    /// The render queue, or 0 if the control was never drawn. It stays the same while the control is hidden.
    std::int32_t queue();
    /// Sets queue() as the render queue of all materials of an object and its children. With `keepsOrder`,
    /// the materials stay in their order: they get consecutive queues that begin with queue(). Hidden objects
    /// are skipped. Returns false if queue() is 0.
    bool applyQueueTo(const engine::SceneObject& object, bool keepsOrder);

private:
    engine::Handle<engine::Widget> widget;
    std::int32_t offset = 0;
    std::int32_t lastQueue = 0;
};

}  // namespace client
