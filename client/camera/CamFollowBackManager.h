#pragma once

#include "engine/core/Shared.h"

#include <optional>

namespace client {

/// Turns the camera behind the player's own role while he walks, until it is 30 degrees beside his back. Only
/// setAutoToBack(true) switches this on, which nothing in the client calls; it goes off when he stops. Main
/// thread only.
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
    std::optional<float> _angle;  ///< pan angle behind the role; the camera turns only when it changes
};

}  // namespace client
