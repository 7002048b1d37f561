#pragma once

#include "standin/game/Wire.h"

#include <string>

namespace standin {

/// Makes message 50102025, the record of a whole fight, from a file that lists the fighters and their
/// actions; sample/fight.json explains it. The health of each fighter after each hit is computed here. Throws
/// a std::exception if the fight isn't possible, for example because a dead fighter attacks.
///
/// Each entry of the message's list "fights" is a ProtoActionVo: a skill that the fighter "attack" uses. Its
/// "cur_id" is the round. In its hits, "cur_id" is the step of the skill, beginning with 0, and "cur" is the
/// health that is left. If a fighter protects another one, "value" is the protecting fighter, "flag" the
/// protected one, and "sub_type" the skill that protects him. If an action has a "type", it isn't a skill,
/// but damage to the fighter "attack" himself, like that of burning.
Message readFight(const std::string& file);

}  // namespace standin
