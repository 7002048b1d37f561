#include "client/actor/NpcPlayer.h"

#include "client/actor/PlayerEffect.h"

namespace client {

void NpcPlayer::taskEffect(std::int32_t sign) {
    _taskEffect = sign;
    checkTaskEffect();
}

void NpcPlayer::checkTaskEffect() {
    constexpr const char* signs[]{"npc_task_accept", "npc_task_doing", "npc_task_finish"};
    removeEffect(PlayerEffect::NPC_TASK_HEAD_EFFECT, "");
    if (_taskEffect >= 1 && _taskEffect <= 3)
        addHangerEffect(PlayerEffect::NPC_TASK_HEAD_EFFECT, signs[_taskEffect - 1]);
}

void NpcPlayer::loadBodyComplete() {
    AnimalPlayer::loadBodyComplete();
    if (avatar()) checkTaskEffect();
}

}  // namespace client
