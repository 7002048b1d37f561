#include "client/config/CommonConfig.h"

#include "client/config/views/ConfigRow.h"
#include "client/lua/LuaManager.h"

namespace client {

std::int32_t CommonConfig::getReconnectLimit(const char* row) {
    if (!LuaManager::getInstance().getFuntion("getConfigInLuaInt")) return 0;
    return LuaConfigUtil::getConfigInt({"tb_global_const", row, "value"});
}

const CommonConfig::Windows& CommonConfig::getWindowNames(std::optional<Windows>& known, const char* row,
                                                          const Windows& own) {
    if (known) return *known;
    const std::optional<bool> exists = LuaConfigUtil::hasConfigIfScriptsLoaded({"common", row});
    if (!exists) return own;  // the scripts aren't loaded yet, so nothing is cached
    known = *exists ? TableCell({"common", row, "arr"}).as<Windows>() : own;
    return *known;
}

const CommonConfig::Windows& CommonConfig::getNeverRemoveWindow() {
    static const Windows own{"Lua_MainMenuWindow",
                             "LoadingScreenWindow",
                             "Lua_PlayerDeadWindow",
                             "LoginBgWindow",
                             "LoginWindow",
                             "ServerSelectWindow",
                             "SelectRoleWindow",
                             "CreateRoleWindow",
                             "LoadTipsWindow",
                             "ReconnectingWindow",
                             "Lua_ReviveCountDownWindow",
                             "ReconnectWindow",
                             "TipsWindow",
                             "Lua_GuideWindow",
                             "StartWindow",
                             "Lua_ThunderStrikeWindow"};
    return getWindowNames(_neverRemoveWin, "never_remove_win", own);
}

const CommonConfig::Windows& CommonConfig::getCloseMainMenueWindow() {
    static const Windows own{"Lua_FactionBonfireTaskWindow", "Lua_FairySceneTipWindow",
                             "Lua_NewItemTipWindow", "Lua_NeedDoNowWindow", "Lua_SkillMenuTipsWindow"};
    return getWindowNames(_closeMainMenuWin, "close_main_window", own);
}

const CommonConfig::Windows& CommonConfig::getSkipRemoveWindow() {
    static const Windows own{"OperateAlertWindow", "Lua_ParamChangeWindow", "Lua_BulletinBoardSecWindow",
                             "LiuHaiMaskWindow",   "Lua_CountDownWindow",   "FightChangeWindow",
                             "LaBaWindow"};
    return getWindowNames(_skipRemoveWin, "skip_remove_window", own);
}

}  // namespace client
