#include "client/ui/windows/MessageBox.h"

#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/core/Log.h"

namespace client {

void MessageBox::open() const {
    const auto tips = engine::make<TipsData>();
    tips->type = type;
    tips->des = des;
    tips->onSubClick = onSubClick;
    tips->onCancelClick = type == notice ? onSubClick : onCancelClick;
    tips->subName(subName);
    tips->cancelName(cancelName);
    tips->hideClose = hideClose;
    engine::log::plain("{} asks: {}", WindowDefine::TipsWindow, des);
    openWindow(WindowDefine::TipsWindow, tips);
}

}  // namespace client
