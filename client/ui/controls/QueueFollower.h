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

/// Finds the render queue right above a control, also when the toolkit moves the control to another one.
class QueueFollower {
public:
    /// The queue is now that of the control plus `offset`. If the control is null or has no widget, nothing
    /// changes and the answer is false.
    bool follow(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset);
    /// The control is still there.
    bool isFollowing() const { return static_cast<bool>(widget); }
    /// The render queue. It stays the same while the control isn't drawn, and is 0 at first.
    std::int32_t queue();
    /// Puts the materials of an object and all below it into this queue, or with `inOrder` into consecutive
    /// queues in their former order. Leaves out what is hidden. False while the queue is 0.
    bool put(const engine::SceneObject& object, bool inOrder);

private:
    engine::Handle<engine::Widget> widget;
    std::int32_t offset = 0;
    std::int32_t last = 0;
};

}  // namespace client
