#pragma once

#include "standin/game/Wire.h"

#include <string>

namespace standin {

/// Message 50102025: a whole fight, as it went. A text says who meets and who does what to whom;
/// sample/fight.json explains it. What everybody has left after that is computed here, and a fight that can't
/// have happened throws a std::exception.
///
/// Each of its "fights" is a ProtoActionVo of the round "cur_id". In there a hit's "cur_id" is its step, from
/// 0 on, and "cur" the health that is left. Where somebody steps in for another one, "value" is he, "flag"
/// whom he guards and "sub_type" his skill. One with a "type" is no skill, but something that happens to
/// "attack".
Message readFight(const std::string& file);

}  // namespace standin
