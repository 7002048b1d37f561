#include "client/ui/controls/QueueFollower.h"

#include "client/ui/controls/SimpleComponent.h"
#include "engine/render/DrawCall.h"

namespace client {

bool QueueFollower::follow(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset) {
    if (!control || !control->widget) return false;
    widget = control->widget;
    this->offset = offset;
    return true;
}

std::int32_t QueueFollower::queue() {
    if (const auto call = widget ? widget->drawCall() : nullptr) last = call->queue + offset;
    return last;
}

}  // namespace client
