#pragma once

#include "client/ui/controls/IPoolable.h"
#include "engine/scene/Component.h"

#include <memory>
#include <utility>

namespace client {

/// Links a scene object to its control, and keeps the control alive as long as the object. So a closing
/// window can return its controls to their pools. When the object is destroyed, it disposes the control.
class PoolConnect final : public engine::Component {
public:
    std::shared_ptr<IPoolable> poolTarget;
    bool isPool = true;  ///< false for a part of another control, which isn't returned to a pool separately

protected:
    void onDestroyed() override {
        if (const auto target = std::exchange(poolTarget, nullptr)) target->dispose();
    }
};

}  // namespace client
