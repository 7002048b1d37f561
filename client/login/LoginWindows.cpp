#include "client/login/LoginWindows.h"

#include "client/login/roles/CreateRoleWindow.h"
#include "client/login/roles/SelectRoleWindow.h"
#include "client/login/screens/AnnouncementWindow.h"
#include "client/login/screens/LoginBgWindow.h"
#include "client/login/screens/LoginWindow.h"
#include "client/login/screens/StartWindow.h"
#include "client/login/servers/ServerListWindow.h"
#include "client/login/servers/ServerSelectWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"

namespace client {

void registerLoginWindows() {
    WindowMananger& windows = WindowMananger::getInstance();
    windows.addWindow<AnnouncementWindow>(WindowDefine::AnnouncementWindow);
    windows.addWindow<CreateRoleWindow>(WindowDefine::CreateRoleWindow);
    windows.addWindow<LoginBgWindow>(WindowDefine::LoginBgWindow);
    windows.addWindow<LoginWindow>(WindowDefine::LoginWindow);
    windows.addWindow<SelectRoleWindow>(WindowDefine::SelectRoleWindow);
    windows.addWindow<ServerListWindow>(WindowDefine::ServerListWindow);
    windows.addWindow<ServerSelectWindow>(WindowDefine::ServerSelectWindow);
    windows.addWindow<StartWindow>(WindowDefine::StartWindow);
}

}  // namespace client
