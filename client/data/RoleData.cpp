#include "client/data/RoleData.h"

#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/data/AnKind.h"
#include "client/proto/messages/Proto80101001.h"
#include "engine/math/Rounding.h"

#include <utility>

namespace client {

void RoleData::readFromServerLoginInfo(const Proto80101001& msg) {
    kind = AnKind::USER;
    roleId = msg.id;
    nickname(msg.show.name);
    career = msg.show.career;
    lvl = msg.show.level;
    if (objId != msg.show.hero) {
        objId = msg.show.hero;
        resetDefaultSrc();  // values of the previous hero may still be cached
    }
    exp = static_cast<double>(msg.cur_exp);
    fighting = msg.show.force;
    vipLv = msg.show.vip;
    league_name = msg.army_name;
    league_id = msg.legion_id;
    league_pos = msg.legion_position;
    createDays = msg.create_days;
    firstRechargeAmount = engine::truncated(msg.first_recharge_money);
    totalRechargeAmount = engine::truncated(msg.acc_recharge_money);
    GlobalVar::roleId = msg.id;
}

void RoleData::structureProfit(std::int64_t profit) {
    if (profit == _structureProfit) return;
    const std::int64_t previousProfit = std::exchange(_structureProfit, profit);
    MsgUtil::callFunc(EventsDefine::CONSTRUCTION_UPDATE_PROFIT, profit - previousProfit);
}

}  // namespace client
