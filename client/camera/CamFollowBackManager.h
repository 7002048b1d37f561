#pragma once

#include "engine/core/Shared.h"

#include <optional>

namespace client {

/// Turns the camera behind the own role while he walks, as far as 30 degrees beside his back. Nobody switches
/// it on by himself; that he stops switches it off. Main thread only.
class CamFollowBackManager : public engine::Permanent {
public:
    static CamFollowBackManager& getInstance();

    /// The own role has started to walk, or stopped.
    void checkStartMove(bool val);
    void setAutoToBack(bool val);

private:
    CamFollowBackManager() = default;

    void onAutoToBack(float deltaTime);

    bool _isAuto = false;
    std::optional<float> _angle;  ///< behind him, in degrees; it turns only when this has changed
};

}  // namespace client
