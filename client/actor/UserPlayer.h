#pragma once

#include "client/actor/AnimalPlayer.h"

#include <cstdint>
#include <memory>

namespace client {

class UsData;

/// Another player. His record tells what he is doing, see UsData::curState.
class UserPlayer final : public AnimalPlayer {
public:
    using AnimalPlayer::AnimalPlayer;

    std::shared_ptr<UsData> usData() const;
    void revive() override;
    void updateFightState(std::int32_t value) override;

    bool jumpingToMap = false;  ///< only scripts use this
};

}  // namespace client
