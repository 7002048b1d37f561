#pragma once

#include "engine/core/Shared.h"

#include <optional>

namespace client {

/// While the player's character walks, turns the camera towards his back, until at most 30 degrees are left.
/// Only setAutoToBack(true) starts this, and nothing in the client calls that. It ends when the character
/// stops. Main thread only.
class CamFollowBackManager : public engine::Permanent {
public:
    static CamFollowBackManager& getInstance();

    /// Must be called when the player's character starts to walk (true) or stops (false).
    void checkStartMove(bool isMoving);
    void setAutoToBack(bool isOn);

private:
    CamFollowBackManager() = default;

    void onAutoToBack(float deltaTime);

    bool _isAuto = false;
    /// Pan angle at which the camera is behind the character. The camera turns only when this angle changes.
    std::optional<float> _angle;
};

}  // namespace client
