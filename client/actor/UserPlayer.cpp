#include "client/actor/UserPlayer.h"

#include "client/data/UsData.h"

namespace client {

std::shared_ptr<UsData> UserPlayer::usData() const {
    return std::dynamic_pointer_cast<UsData>(data());
}

void UserPlayer::revive() {
    relive();
    refreshName();
}

void UserPlayer::updateFightState(std::int32_t value) {
    constexpr std::int32_t fightingState = 0;
    if (const auto record = usData()) record->curState->setState(fightingState, value != 0);
}

}  // namespace client
