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

namespace client {

void WindowDefine::initWindows() {
    WindowMananger& windows = WindowMananger::getInstance();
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
