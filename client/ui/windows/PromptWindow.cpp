#include "client/ui/windows/PromptWindow.h"

#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WindowMananger.h"

namespace client {
namespace {

constexpr const char* white = "4294967295";
constexpr const char* titleColour = "4293263355";
constexpr std::int32_t buttonY = -107;
constexpr float pressedScale = 0.85f;

}  // namespace

PromptWindow::PromptWindow() {
    _showClose = false;
    _showBg = false;
    _showBlackMask = true;
    _layer = MainWinDefine::MAX_TOP_WINDOW_LAYER;
}

void PromptWindow::addFrame(const std::string& title) {
    const auto bg = UICreate::createImage(content, "/images/common/ui_common_tsecjt01.png", 0, 0, 594, 358);
    bg->name("bg");
    bg->setDepth(0);
    bg->clickScale = false;
    bg->checkListener();  // so that a press reaches nothing behind it

    const auto text = addText(content, title, 0, 148, 24);
    text->name("titleTxt");
    text->fontType(2);
    text->colorStr(titleColour);
    text->setDepth(4);
}

std::shared_ptr<TextField> PromptWindow::addText(const SceneObject& parent, const std::string& text,
                                                 std::int32_t x, std::int32_t y, std::int32_t fontSize) {
    const auto made = UICreate::createLabel(parent, text, x, y, fontSize, fontSize, fontSize);
    made->pivot(engine::Pivot::centre);
    made->overflowMethod(engine::Label::Overflow::resizeFreely);
    made->alignment(2);
    made->colorStr(white);
    return made;
}

std::shared_ptr<TextField> PromptWindow::addMessage(const std::string& text) {
    const auto made = UICreate::createLabel(content, text, -266, 50, 532, 116, 22);
    made->name("contentTxt");
    made->pivot(engine::Pivot::upperLeft);
    made->overflowMethod(engine::Label::Overflow::shrink);
    made->spacingY(12);
    made->colorStr(white);
    made->setDepth(6);
    return made;
}

void PromptWindow::addButton(Button which, const std::string& text, std::int32_t x) {
    const bool isConfirmButton = which == Button::confirm;
    const std::string name = isConfirmButton ? "subBtn" : "cancelBtn";
    Part& part = isConfirmButton ? subBtn : cancelBtn;

    part.holder = UICreate::createHolon(content, static_cast<float>(x), buttonY);
    part.holder->name(name + "Obj");
    part.face = UICreate::createUIAtlasImage(part.holder, "commonAtlas5",
                                             isConfirmButton ? "ui_common_tccylanan" : "ui_common_tccyan", 0,
                                             0, 176, 68);
    part.face->name(name);
    part.face->pivot(engine::Pivot::centre);
    part.face->clickScale = false;
    part.face->setDepth(isConfirmButton ? 11 : 10);
    part.face->addClickFuntion({this, &PromptWindow::onButtonDown});
    part.face->addMouseUpFuntion({this, &PromptWindow::onButtonUp});
    part.face->addMouseUpFuntion(
        {this, isConfirmButton ? &PromptWindow::onSubClick : &PromptWindow::onCancelClick});
    part.text = addText(part.holder, text, 0, 4, 24);
    part.text->name(name + "Text");
    part.text->setDepth(isConfirmButton ? 12 : 11);
}

void PromptWindow::answer(std::shared_ptr<TipsData> tips, MsgUtil::funcDelegate TipsData::*told) {
    hide();
    if (tips) ((*tips).*told)(tips);
}

void PromptWindow::onButtonDown(const SceneObject& button) {
    button->parent()->transform().localScale(engine::Vector3(pressedScale));
}

void PromptWindow::onButtonUp(const SceneObject& button) {
    button->parent()->transform().localScale({1, 1, 1});
}

bool PromptWindow::press(Button which) {
    const WindowMananger& windows = WindowMananger::getInstance();
    const PromptWindow* top = nullptr;
    for (const std::string& name : windows.shownWindowNames()) {
        const auto* prompt = dynamic_cast<PromptWindow*>(windows.getShowWindow(name).operator->());
        if (prompt && (!top || prompt->windowDepth() > top->windowDepth())) top = prompt;
    }
    if (!top) return false;
    const Part& part = which == Button::confirm ? top->subBtn : top->cancelBtn;
    if (!part.holder || !part.holder->isLive()) return false;
    part.face->callUIItemClick();
    return true;
}

}  // namespace client
