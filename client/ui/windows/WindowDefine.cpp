#include "client/ui/windows/WindowDefine.h"

#include "client/ui/windows/ActivityIndicatorWindow.h"
#include "client/ui/windows/LiuHaiMaskWindow.h"
#include "client/ui/windows/LoadTipsWindow.h"
#include "client/ui/windows/LoadingScreenWindow.h"
#include "client/ui/windows/OperateAlertWindow.h"
#include "client/ui/windows/ReconnectWindow.h"
#include "client/ui/windows/ReconnectingWindow.h"
#include "client/ui/windows/TipsWindow.h"
#include "client/ui/windows/WindowMananger.h"
#include "engine/core/Log.h"

namespace client {
namespace {

/// Stands for one that comes with the login: only the log tells that it is open.
class WindowToCome : public Window {
public:
    WindowToCome() {
        _showClose = false;
        _showBg = false;
        _isModel = false;
        _hideOther = false;
    }

protected:
    void buildShowItem() override {
        engine::log::plain("{} opens", winName());
        Window::buildShowItem();
    }
};

}  // namespace

void WindowDefine::initWindows() {
    WindowMananger& windows = WindowMananger::getInstance();
    for (const char* name : {LoginWindow, ServerSelectWindow, StartWindow, ServerListWindow,
                             AnnouncementWindow, CreateRoleWindow, SelectRoleWindow, LoginBgWindow})
        windows.addWindow<WindowToCome>(name);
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
