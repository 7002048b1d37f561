#include "client/ui/windows/TipsWindow.h"

#include "client/config/LangDefine.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/windows/TipsData.h"
#include "engine/ui/Panel.h"

namespace client {
namespace {

constexpr std::int32_t buttonX = 156;
constexpr std::int32_t messageHeight = 150;  // between the title and the buttons

}  // namespace

TipsWindow::TipsWindow() {
    _isAutomatic = true;
    winWidth = 612;
    winHeight = 320;
}

void TipsWindow::buildShowItem() {
    PromptWindow::buildShowItem();
    guide.emplace();
    addFrame(LangDefine::getValue(21));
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
    if (contentTxt->printedSize().y > messageHeight) {
        contentTxt->overflowMethod(engine::Label::Overflow::shrink);
        contentTxt->SetDimensions(532, messageHeight);
    }
    subBtn.text->text(tips->subName());
    cancelBtn.text->text(tips->cancelName());

    const bool isQuestion = tips->type == 1;
    subBtn.holder->shown(isQuestion || tips->type == 2);
    cancelBtn.holder->shown(isQuestion);
    engine::Transform& confirm = subBtn.holder->transform();
    engine::Vector3 place = confirm.localPosition();
    place.x = isQuestion ? buttonX : 0;
    confirm.localPosition(place);
    if (tips->hideClose && btnClose) btnClose->setEnable(false);
}

void TipsWindow::onSubClick(const SceneObject& /*button*/) {
    answer(tips, &TipsData::onSubClick);
}

void TipsWindow::onClose(const SceneObject& /*button*/) {
    answer(tips, &TipsData::onCancelClick);
}

void TipsWindow::onTxtUrlClick(const std::string& url) {
    if (tips) tips->onTxtUrlClick(url);
}

}  // namespace client
