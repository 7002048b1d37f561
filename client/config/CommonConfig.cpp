#include "client/config/CommonConfig.h"

#include "client/config/views/ConfigRow.h"
#include "client/lua/LuaManager.h"

namespace client {

std::int32_t CommonConfig::getReconnectLimit(const char* row) {
    if (!LuaManager::getInstance().getFuntion("getConfigInLuaInt")) return 0;
    return LuaConfigUtil::getConfigInt({"tb_global_const", row, "value"});
}

const CommonConfig::WindowNames& CommonConfig::getWindowNames(std::optional<WindowNames>& cachedNames,
                                                              const char* row,
                                                              const WindowNames& builtInNames) {
    if (cachedNames) return *cachedNames;
    const std::optional<bool> exists = LuaConfigUtil::hasConfigIfScriptsLoaded({"common", row});
    if (!exists) return builtInNames;  // the scripts aren't loaded yet, so nothing is cached
    cachedNames = *exists ? TableCell({"common", row, "arr"}).as<WindowNames>() : builtInNames;
    return *cachedNames;
}

const CommonConfig::WindowNames& CommonConfig::getNeverRemoveWindow() {
    static const WindowNames builtInNames{"Lua_MainMenuWindow",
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
    return getWindowNames(_neverRemoveWin, "never_remove_win", builtInNames);
}

const CommonConfig::WindowNames& CommonConfig::getCloseMainMenueWindow() {
    static const WindowNames builtInNames{"Lua_FactionBonfireTaskWindow", "Lua_FairySceneTipWindow",
                                          "Lua_NewItemTipWindow", "Lua_NeedDoNowWindow",
                                          "Lua_SkillMenuTipsWindow"};
    return getWindowNames(_closeMainMenuWin, "close_main_window", builtInNames);
}

const CommonConfig::WindowNames& CommonConfig::getSkipRemoveWindow() {
    static const WindowNames builtInNames{
        "OperateAlertWindow", "Lua_ParamChangeWindow", "Lua_BulletinBoardSecWindow",
        "LiuHaiMaskWindow",   "Lua_CountDownWindow",   "FightChangeWindow",
        "LaBaWindow"};
    return getWindowNames(_skipRemoveWin, "skip_remove_window", builtInNames);
}

}  // namespace client
