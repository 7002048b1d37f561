#include "client/ui/windows/WindowDefine.h"

#include "client/login/roles/CreateRoleWindow.h"
#include "client/login/roles/SelectRoleWindow.h"
#include "client/login/screens/AnnouncementWindow.h"
#include "client/login/screens/LoginBgWindow.h"
#include "client/login/screens/LoginWindow.h"
#include "client/login/screens/StartWindow.h"
#include "client/login/servers/ServerListWindow.h"
#include "client/login/servers/ServerSelectWindow.h"
#include "client/ui/windows/ActivityIndicatorWindow.h"
#include "client/ui/windows/LiuHaiMaskWindow.h"
#include "client/ui/windows/LoadTipsWindow.h"
#include "client/ui/windows/LoadingScreenWindow.h"
#include "client/ui/windows/OperateAlertWindow.h"
#include "client/ui/windows/ReconnectWindow.h"
#include "client/ui/windows/ReconnectingWindow.h"
#include "client/ui/windows/TipsWindow.h"
#include "client/ui/windows/WindowMananger.h"

namespace client {

void WindowDefine::initWindows() {
    WindowMananger& windows = WindowMananger::getInstance();
    windows.addWindow<client::AnnouncementWindow>(AnnouncementWindow);
    windows.addWindow<client::CreateRoleWindow>(CreateRoleWindow);
    windows.addWindow<client::LoginBgWindow>(LoginBgWindow);
    windows.addWindow<client::LoginWindow>(LoginWindow);
    windows.addWindow<client::SelectRoleWindow>(SelectRoleWindow);
    windows.addWindow<client::ServerListWindow>(ServerListWindow);
    windows.addWindow<client::ServerSelectWindow>(ServerSelectWindow);
    windows.addWindow<client::StartWindow>(StartWindow);
    windows.addWindow<client::ActivityIndicatorWindow>(ActivityIndicatorWindow);
    windows.addWindow<client::LiuHaiMaskWindow>(LiuHaiMaskWindow);
    windows.addWindow<client::LoadingScreenWindow>(LoadingScreenWindow);
    windows.addWindow<client::OperateAlertWindow>(OperateAlertWindow);
    windows.addWindow<client::TipsWindow>(TipsWindow);
    windows.addWindow<client::ReconnectWindow>(ReconnectWindow);
    windows.addWindow<client::ReconnectingWindow>(ReconnectingWindow);
    windows.addWindow<client::LoadTipsWindow>(LoadTipsWindow);
}

}  // namespace client
