#pragma once

#include "client/actor/AnimalPlayer.h"

#include <cstdint>

namespace client {

/// A character that the player can talk to. A sign above its head shows whether it has a task for the player.
class NpcPlayer final : public AnimalPlayer {
public:
    using AnimalPlayer::AnimalPlayer;

    /// Sign above the NPC. 1: a task can be taken, 2: the player works on it, 3: it is done; others: no sign.
    std::int32_t taskEffect() const { return _taskEffect; }
    void taskEffect(std::int32_t sign);

    void loadBodyComplete() override;

private:
    void checkTaskEffect();

    std::int32_t _taskEffect = -1;
};

}  // namespace client
