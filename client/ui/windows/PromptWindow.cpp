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

    const auto titleLabel = addText(content, title, 0, 148, 24);
    titleLabel->name("titleTxt");
    titleLabel->fontType(2);
    titleLabel->colorStr(titleColour);
    titleLabel->setDepth(4);
}

std::shared_ptr<TextField> PromptWindow::addText(const SceneObject& parent, const std::string& text,
                                                 std::int32_t x, std::int32_t y, std::int32_t fontSize) {
    const auto label = UICreate::createLabel(parent, text, x, y, fontSize, fontSize, fontSize);
    label->pivot(engine::Pivot::centre);
    label->overflowMethod(engine::Label::Overflow::resizeFreely);
    label->alignment(2);
    label->colorStr(white);
    return label;
}

std::shared_ptr<TextField> PromptWindow::addMessage(const std::string& text) {
    const auto label = UICreate::createLabel(content, text, -266, 50, 532, 116, 22);
    label->name("contentTxt");
    label->pivot(engine::Pivot::upperLeft);
    label->overflowMethod(engine::Label::Overflow::shrink);
    label->spacingY(12);
    label->colorStr(white);
    label->setDepth(6);
    return label;
}

void PromptWindow::addButton(Button button, const std::string& text, std::int32_t x) {
    const bool isConfirmButton = button == Button::confirm;
    const std::string name = isConfirmButton ? "subBtn" : "cancelBtn";
    ButtonControls& controls = isConfirmButton ? subBtn : cancelBtn;

    controls.parentObject = UICreate::createHolon(content, static_cast<float>(x), buttonY);
    controls.parentObject->name(name + "Obj");
    controls.sprite = UICreate::createUIAtlasImage(
        controls.parentObject, "commonAtlas5", isConfirmButton ? "ui_common_tccylanan" : "ui_common_tccyan",
        0, 0, 176, 68);
    controls.sprite->name(name);
    controls.sprite->pivot(engine::Pivot::centre);
    controls.sprite->clickScale = false;
    controls.sprite->setDepth(isConfirmButton ? 11 : 10);
    controls.sprite->addClickFuntion({this, &PromptWindow::onButtonDown});
    controls.sprite->addMouseUpFuntion({this, &PromptWindow::onButtonUp});
    controls.sprite->addMouseUpFuntion(
        {this, isConfirmButton ? &PromptWindow::onSubClick : &PromptWindow::onCancelClick});
    controls.label = addText(controls.parentObject, text, 0, 4, 24);
    controls.label->name(name + "Text");
    controls.label->setDepth(isConfirmButton ? 12 : 11);
}

void PromptWindow::closeAndCall(std::shared_ptr<TipsData> tips, MsgUtil::funcDelegate TipsData::*callback) {
    hide();
    if (tips) ((*tips).*callback)(tips);
}

void PromptWindow::onButtonDown(const SceneObject& button) {
    button->parent()->transform().localScale(engine::Vector3(pressedScale));
}

void PromptWindow::onButtonUp(const SceneObject& button) {
    button->parent()->transform().localScale({1, 1, 1});
}

bool PromptWindow::pressButton(Button button) {
    const WindowMananger& windows = WindowMananger::getInstance();
    const PromptWindow* topPrompt = nullptr;
    for (const std::string& name : windows.shownWindowNames()) {
        const auto* prompt = dynamic_cast<PromptWindow*>(windows.getShowWindow(name).operator->());
        if (prompt && (!topPrompt || prompt->windowDepth() > topPrompt->windowDepth())) topPrompt = prompt;
    }
    if (!topPrompt) return false;
    const ButtonControls& controls = button == Button::confirm ? topPrompt->subBtn : topPrompt->cancelBtn;
    if (!controls.parentObject || !controls.parentObject->isLive()) return false;
    controls.sprite->callUIItemClick();
    return true;
}

}  // namespace client
