#include "client/ui/windows/ShowWindow.h"

#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/ui/windows/WinParam.h"

namespace client {

void openWindow(const std::string& name, const engine::Value& data) {
    MsgUtil::callFunc(EventsDefine::WIN_SHOW_HIDE, WinParam::getWinParam(name, WinParam::ACTION_OPEN, data));
}

void closeWindow(const std::string& name) {
    MsgUtil::callFunc(EventsDefine::WIN_SHOW_HIDE, WinParam::getWinParam(name, WinParam::ACTION_CLOSE));
}

}  // namespace client
