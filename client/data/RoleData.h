#pragma once

#include "client/data/MoneyData.h"
#include "client/data/UsData.h"

#include <cstdint>
#include <memory>

namespace client {

class Proto80101001;

/// The record of the player's own role.
class RoleData : public UsData {
public:
    /// Copies the data of the role from the game server's answer to the login.
    void readFromServerLoginInfo(const Proto80101001& msg);

    const std::shared_ptr<MoneyData> moneyData = engine::make<MoneyData>();
    std::int32_t totalRechargeAmount = 0;
    std::int32_t firstRechargeAmount = 0;

    /// The profit of the player's town. A change raises "CONSTRUCTION_UPDATE_PROFIT" with the difference.
    std::int64_t structureProfit() const { return _structureProfit; }
    void structureProfit(std::int64_t profit);

private:
    std::int64_t _structureProfit = 0;
};

}  // namespace client
