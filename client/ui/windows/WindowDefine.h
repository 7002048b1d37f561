#pragma once

namespace client {

/// The names of the windows that the C++ code opens or finds.
struct WindowDefine {
    // Windows that are written in C++.
    static constexpr const char* StartWindow = "StartWindow";
    static constexpr const char* LoginWindow = "LoginWindow";
    static constexpr const char* LoginBgWindow = "LoginBgWindow";
    static constexpr const char* ServerSelectWindow = "ServerSelectWindow";
    static constexpr const char* ServerListWindow = "ServerListWindow";
    static constexpr const char* AnnouncementWindow = "AnnouncementWindow";
    static constexpr const char* CreateRoleWindow = "CreateRoleWindow";
    static constexpr const char* SelectRoleWindow = "SelectRoleWindow";
    static constexpr const char* ActivityIndicatorWindow = "ActivityIndicatorWindow";
    static constexpr const char* LoadingScreenWindow = "LoadingScreenWindow";
    static constexpr const char* OperateAlertWindow = "OperateAlertWindow";
    static constexpr const char* TipsWindow = "TipsWindow";
    static constexpr const char* LoadTipsWindow = "LoadTipsWindow";
    static constexpr const char* ReconnectWindow = "ReconnectWindow";
    static constexpr const char* ReconnectingWindow = "ReconnectingWindow";
    static constexpr const char* LiuHaiMaskWindow = "LiuHaiMaskWindow";

    // Windows that are written in Lua.
    static constexpr const char* tutorialWindow = "Lua_GuideWindow";
    static constexpr const char* agreementWindow = "Lua_ShiLingTipsWindow";
    static constexpr const char* mainMenuWindow = "Lua_MainMenuWindow";
    static constexpr const char* challengeNoticeWindow = "Lua_NoticeChallengeWindow";

    /// Registers the windows of client/ui/windows with WindowMananger.
    static void initWindows();
};

}  // namespace client
