#include "client/data/PlayerData.h"

#include "client/core/GlobalVar.h"
#include "client/proto/messages/Proto80101001.h"

namespace client {

void PlayerData::readFromProto80101001(const Proto80101001& msg) {
    data.roleId = msg.id;
    data.nickname = msg.show.name;
    data.lvl = msg.show.level;
    GlobalVar::roleId = msg.id;
}

}  // namespace client
