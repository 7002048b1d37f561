#pragma once

#include "client/ui/controls/IPoolable.h"
#include "engine/scene/Component.h"

#include <memory>
#include <utility>

namespace client {

/// Leads from a scene object to the control that owns it, and keeps the control alive as long as the object.
/// So a closing window finds what goes back to the pools. A destroyed object disposes its control.
class PoolConnect final : public engine::Component {
public:
    std::shared_ptr<IPoolable> poolTarget;
    bool isPool = true;  ///< false for a part of another control, which isn't returned by itself

protected:
    void onDestroyed() override {
        if (const auto target = std::exchange(poolTarget, nullptr)) target->dispose();
    }
};

}  // namespace client
