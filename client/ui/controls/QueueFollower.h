#pragma once

#include "engine/core/Handle.h"

#include <cstdint>
#include <memory>

namespace engine {
class Widget;
}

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

private:
    engine::Handle<engine::Widget> widget;
    std::int32_t offset = 0;
    std::int32_t last = 0;
};

}  // namespace client
