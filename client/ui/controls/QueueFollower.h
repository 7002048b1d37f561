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

/// Where something must be drawn to lie right above a control, also when the toolkit moves that.
class QueueFollower {
public:
    /// So much later than the control. False, and nothing changes, without one that shows something.
    bool follow(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset);
    /// The control is still there.
    bool isFollowing() const { return static_cast<bool>(widget); }
    /// The last one while the control isn't drawn; 0 before.
    std::int32_t queue();
    /// Draws all there that shows below the object: at once, or one after the other, as it was. False before
    /// the place is known.
    bool put(const engine::SceneObject& object, bool inOrder);

private:
    engine::Handle<engine::Widget> widget;
    std::int32_t offset = 0;
    std::int32_t last = 0;
};

}  // namespace client
