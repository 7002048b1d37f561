#pragma once

#include "client/data/FuncOpenData.h"
#include "client/sdk/PhpDefineData.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <string>

namespace client {

class Proto80101001;

/// The own role as the game server describes it. So far only who it is.
struct RoleData {
    std::int64_t roleId = 0;  ///< 0 until the server has sent the role
    std::string nickname;
    std::int32_t lvl = 0;
};

/// The player's own data. So far little of it.
class PlayerData : public engine::Permanent {
public:
    static PlayerData& getInstance() {
        static PlayerData& instance = *new PlayerData;
        return instance;
    }

    void readFromProto80101001(const Proto80101001& msg);
    /// Forgets the role, not the account.
    void dispose() { data = {}; }

    RoleData data;
    PhpDefineData phpData;  ///< what the operator set
    FuncOpenData funcOpenData;
    std::int32_t uiShowState = 1;  ///< 0 while the player hides the user interface
    bool isKuaFuOpen = false;      ///< connected to another server's game
};

}  // namespace client
