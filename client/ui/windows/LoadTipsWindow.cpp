#include "client/ui/windows/LoadTipsWindow.h"

#include "client/config/LangDefine.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/windows/TipsData.h"

namespace client {

LoadTipsWindow::LoadTipsWindow() {
    winWidth = 450;
    winHeight = 312;
}

void LoadTipsWindow::buildShowItem() {
    PromptWindow::buildShowItem();
    addFrame(LangDefine::getValue(LangDefine::messageTitleTextId));
    contentTxt = addMessage("");
    addButton(Button::confirm, "", 0);
}

void LoadTipsWindow::doShowData(const engine::Value& data) {
    tips = data.asShared<TipsData>();
    if (!tips) return;
    contentTxt->text(tips->des);
    subBtn.label->text(tips->subName());
}

void LoadTipsWindow::onSubClick(const SceneObject& /*button*/) {
    closeAndCall(tips, &TipsData::onSubClick);
}

}  // namespace client
