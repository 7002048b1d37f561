#pragma once

#include "standin/game/Wire.h"

#include <string>

namespace standin {

/// Makes message 50102025, the record of a whole fight, from a file that lists the fighters and their
/// actions; sample/fight.json explains it. The health of each fighter after each hit is computed here. Throws
/// a std::exception if the fight isn't possible, for example because a dead fighter attacks.
///
/// Each entry of the message's list "fights" is a ProtoActionVo, whose "cur_id" is the round. In its hits,
/// "cur_id" is the step of the skill, beginning with 0, and "cur" is the health that is left. If a fighter
/// protects another one, "value" is this guard, "flag" the fighter whom he protects, and "sub_type" the
/// guard's skill. An action with a "type" isn't a skill, but something that happens to the fighter "attack",
/// like burning.
Message readFight(const std::string& file);

}  // namespace standin
