#pragma once

#include "client/proto/messages/Proto50102002.h"

#include <random>

namespace client {

/// A message about a fight of 60 turns with 300 hits.
inline Proto50102002 sampleFight() {
    // The numbers are small and large, as in a real fight, since large ones take more bytes in the message.
    std::minstd_rand random(1);
    const auto randomBelow = [&](int limit) { return static_cast<std::int32_t>(random() % limit); };
    Proto50102002 reply;
    for (int turn = 0; turn < 60; ++turn) {
        ProtoActionVo& action = reply.actions.emplace_back();
        action.attack = randomBelow(10) + 1;
        action.skill = 110240 + randomBelow(40);
        action.type = randomBelow(3);
        action.cur_id = turn;
        for (int target = 1; target <= 5; ++target) {
            ProtoHurtVo& hurt = action.hurts.emplace_back();
            hurt.target = 10 + target;
            hurt.type = randomBelow(4);
            hurt.actual_hurt = randomBelow(1 << randomBelow(18));
            hurt.value = -hurt.actual_hurt;
            hurt.cur = randomBelow(90000);
            hurt.src = action.attack;
            hurt.death = hurt.cur == 0;
            hurt.cur_id = turn;
        }
        ProtoPair& energy = action.energies.emplace_back();
        energy.key = action.attack;
        energy.value = 25;
    }
    return reply;
}

}  // namespace client
