#pragma once

#include "client/ui/controls/IPoolable.h"
#include "engine/scene/Component.h"

#include <memory>
#include <utility>

namespace client {

/// Links a scene object to its control, and keeps the control alive as long as the scene object exists. When
/// a window is closed, WindowMananger finds the window's controls by these links, and returns them to their
/// pools. When the scene object is destroyed, the control is disposed.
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
