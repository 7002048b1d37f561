#pragma once

#include "client/data/FuncOpenData.h"
#include "client/sdk/PhpDefineData.h"
#include "engine/core/Shared.h"
#include "engine/core/Value.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>

namespace client {

class ConstructionData;
class Proto80101001;
class RoleData;
class VipData;

/// The player's account: his login data, his role, his town, and his settings. Main thread only.
class PlayerData : public engine::Permanent {
public:
    static PlayerData& getInstance() {
        static PlayerData& instance = *new PlayerData;
        return instance;
    }

    void readFromProto80101001(const Proto80101001& msg);
    /// Deletes the role's data, its settings and its unlocked features, but keeps the account.
    void dispose();

    // These functions create their object at the first call.
    RoleData& data();  ///< its roleId is 0 until the server has sent the role
    VipData& vipData();
    ConstructionData& constructionData();  ///< the player's own town
    FuncOpenData funcOpenData;
    PhpDefineData phpData;  ///< settings from the centre server

    /// The player's settings, by the names in SettingDefine. Those without a default value, like
    /// SHIELD_FRIEND, are 0 until setSettingValue() is called, even if a value is stored. setSettingValue()
    /// only changes the value in memory, until dispose(). The scripts store the settings themselves.
    std::int32_t getSettingValue(const std::string& key) { return settings()[key]; }
    void setSettingValue(const std::string& key, std::int32_t value) { settings()[key] = value; }

    /// The id of the thing that the player has selected, and that a ring marks in the scene; 0 is none.
    std::int64_t selectedId() const { return _selectedId; }
    void selectedId(std::int64_t id);

    std::int32_t uiShowState = 0;  ///< 1 while the interface and the names in the scene are shown
    /// True if the client has shown the user interface for the login. The next event "UI_SHOW_STATE" is then
    /// ignored, or it would hide the interface again.
    bool hasShownUiForLogin = false;
    std::int32_t openServerDays = 0;
    bool isKuaFuOpen = false;  ///< set by scripts while the player plays on a server that isn't his own

    /// The player's id and login data from the SDK. Never write the tokens and secrets to a log.
    std::optional<std::string> pid, login_token;

    // Only scripts use these.
    std::optional<std::string> appkey, appsecret, appid, appcid, push_token;
    std::int32_t gid = 0;
    std::int32_t age = 19;
    bool isVerify = false;
    std::string kuafuServer;
    std::int32_t kuafuPort = 0;
    std::optional<std::string> kuafuSession, kuafuAccount;
    engine::Value serverData;

private:
    std::unordered_map<std::string, std::int32_t>& settings();

    std::shared_ptr<RoleData> _data;
    std::shared_ptr<VipData> _vipData;
    std::shared_ptr<ConstructionData> _constructionData;
    std::int64_t _selectedId = 0;
    std::optional<std::unordered_map<std::string, std::int32_t>> settingDic;
};

}  // namespace client
