#include "client/ui/windows/ShowWindow.h"

#include "client/config/LanUtil.h"
#include "client/core/EventsDefine.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WinParam.h"

namespace client {

void openWindow(const std::string& name, const engine::Value& data) {
    MsgUtil::callFunc(EventsDefine::WIN_SHOW_HIDE, WinParam::getWinParam(name, WinParam::ACTION_OPEN, data));
}

void closeWindow(const std::string& name) {
    MsgUtil::callFunc(EventsDefine::WIN_SHOW_HIDE, WinParam::getWinParam(name, WinParam::ACTION_CLOSE));
}

void openNotice(const std::string& text, const MsgUtil::funcDelegate& onClose) {
    const auto tips = engine::make<TipsData>();
    tips->type = 2;
    tips->des = text;
    tips->subName(LanUtil::getValue(10008));
    tips->onSubClick = tips->onCancelClick = onClose;
    openWindow("TipsWindow", tips);
}

}  // namespace client
