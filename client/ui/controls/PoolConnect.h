#pragma once

#include "client/ui/controls/IPoolable.h"
#include "engine/scene/Component.h"

#include <memory>
#include <utility>

namespace client {

/// Leads from a scene object to the control that owns it, and keeps that control alive for as long. Whoever
/// closes a window finds by it what goes back to the pools; what is simply destroyed disposes its control.
class PoolConnect final : public engine::Component {
public:
    std::shared_ptr<IPoolable> poolTarget;
    bool isPool = true;  ///< false for a part of another control, which goes with that

protected:
    void onDestroyed() override {
        if (const auto target = std::exchange(poolTarget, nullptr)) target->dispose();
    }
};

}  // namespace client
