#include "client/ui/windows/UpdateTip.h"

#include "client/config/LangDefine.h"
#include "client/core/EventsDefine.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WinParam.h"
#include "engine/core/Log.h"

namespace client {

void UpdateTip::open() const {
    const auto tips = engine::make<TipsData>();
    tips->type = type;
    tips->des = des;
    tips->onSubClick = onSubClick;
    tips->onCancelClick = onCancelClick;
    tips->subName(LangDefine::getValue(subName));
    tips->cancelName(LangDefine::getValue(cancelName));
    tips->hideClose = hideClose;
    engine::log::plain("the player is asked: {}", des);
    MsgUtil::callFunc(EventsDefine::WIN_SHOW_HIDE, WinParam::getWinParam("TipsWindow", 1, tips));
}

}  // namespace client
