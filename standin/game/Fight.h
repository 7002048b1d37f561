#pragma once

#include "standin/game/Wire.h"

#include <string>

namespace standin {

/// Makes message 50102025, the record of a whole fight, from a file that says who fights and who does what to
/// whom; sample/fight.json explains it. Everybody's health after each hit is computed here. Throws a
/// std::exception for a fight that can't have happened.
///
/// Each entry of "fights" is a ProtoActionVo, whose "cur_id" is the round. In its hits, "cur_id" is the step
/// of the skill, from 0 on, and "cur" the health that is left. If a fighter steps in for another one, "value"
/// is this guard, "flag" the fighter whom he guards, and "sub_type" the guard's skill. An action with a
/// "type" is no skill, but something that happens to the fighter "attack".
Message readFight(const std::string& file);

}  // namespace standin
