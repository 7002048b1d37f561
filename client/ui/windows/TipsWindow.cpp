#include "client/ui/windows/TipsWindow.h"

#include "client/config/LangDefine.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/windows/TipsData.h"
#include "engine/ui/Panel.h"

namespace client {
namespace {

constexpr std::int32_t buttonX = 156;
constexpr std::int32_t maxMessageHeight = 150;  // between the title and the buttons

}  // namespace

TipsWindow::TipsWindow() {
    _isAutomatic = true;
    winWidth = 612;
    winHeight = 320;
}

void TipsWindow::buildShowItem() {
    PromptWindow::buildShowItem();
    tutorialHider.emplace();
    addFrame(LangDefine::getValue(LangDefine::messageTitleTextId));
    contentTxt = addText(content, "", 0, 18, 22);
    contentTxt->name("contentTxt");
    contentTxt->spacingY(6);
    contentTxt->setDepth(6);
    contentTxt->addUrlClickFuntion({this, &TipsWindow::onTxtUrlClick});
    addButton(Button::confirm, "", buttonX);
    addButton(Button::cancel, "", -buttonX);
}

void TipsWindow::doShowData(const engine::Value& data) {
    tips = data.asShared<TipsData>();
    if (!tips) return;
    contentTxt->overflowMethod(engine::Label::Overflow::resizeHeight);
    contentTxt->SetDimensions(400, 20);
    contentTxt->text(tips->des);
    if (contentTxt->printedSize().y > maxMessageHeight) {
        contentTxt->overflowMethod(engine::Label::Overflow::shrink);
        contentTxt->SetDimensions(532, maxMessageHeight);
    }
    subBtn.label->text(tips->subName());
    cancelBtn.label->text(tips->cancelName());

    const bool isQuestion = tips->type == 1;
    subBtn.parentObject->shown(isQuestion || tips->type == 2);
    cancelBtn.parentObject->shown(isQuestion);
    engine::Transform& confirmTransform = subBtn.parentObject->transform();
    engine::Vector3 position = confirmTransform.localPosition();
    position.x = isQuestion ? buttonX : 0;
    confirmTransform.localPosition(position);
    if (tips->hideClose && btnClose) btnClose->setEnable(false);
}

void TipsWindow::onSubClick(const SceneObject& /*button*/) {
    closeAndCall(tips, &TipsData::onSubClick);
}

void TipsWindow::onClose(const SceneObject& /*button*/) {
    closeAndCall(tips, &TipsData::onCancelClick);
}

void TipsWindow::onTxtUrlClick(const std::string& url) {
    if (tips) tips->onTxtUrlClick(url);
}

}  // namespace client
