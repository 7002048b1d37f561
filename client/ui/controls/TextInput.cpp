#include "client/ui/controls/TextInput.h"

#include "client/core/ChatUtil.h"
#include "client/core/FrameTimerManager.h"
#include "engine/core/Text.h"
#include "engine/script/CallbackConvert.h"

namespace client {
namespace {

constexpr std::int32_t defaultFontSize = 20;
constexpr engine::Colour selectionColour{1, 0.875f, 0.553f, 0.5f};
constexpr engine::Colour transparentColour{1, 1, 1, 0};

}  // namespace

void TextInput::buildShowItem() {
    SimpleComponent::buildShowItem();
    textField = engine::make<TextField>(content);
    textField->setIsPool(false);
    textField->SetDimensions(_w, _h);
    textField->maxLineCount(1);
    if (!content) return;
    name("TextInput");
    input = content->add<engine::InputField>();
    input->label = dynamic_cast<engine::Label*>(textField->widget.get());
    box = content->add<engine::BoxCollider>();
    SetDimensions(_w, _h);
}

/// Makes the label show the text of `input` again. Must be called after changes of the label, such as a new
/// font size, because they make the label show its own text.
void TextInput::StartInput() const {
    if (input) input->start();
}

void TextInput::text(const std::string& value) {
    if (input) input->value(value);
}

void TextInput::defaultText(const std::string& value) {
    if (input) input->defaultText(value);
}

void TextInput::onUpdateLabel() {
    if (!input) return;
    input->selectionColour = transparentColour;
    input->isFocused(true);
    auto& timers = FrameTimerManager::getInstance();
    timers.removeCallback({this, &TextInput::delaySetCursor});
    timers.addDelay("InputCursor", 0.001f, {this, &TextInput::delaySetCursor},
                    {.repeat = 1, .runsWhilePaused = true});
}

void TextInput::delaySetCursor(float /*deltaTime*/) {
    if (!input) return;
    input->selectionColour = selectionColour;
    const std::int32_t end = getInputLenth(false);
    input->selectionStart(end);
    input->selectionEnd(end);
}

std::int32_t TextInput::getInputLenth(bool countsBytes) const {
    return countsBytes ? ChatUtil::getCheckLenth(text())
                       : static_cast<std::int32_t>(engine::text::length(text()));
}

void TextInput::validation(engine::InputField::Check value) {
    if (input) input->check = value;
}

void TextInput::onValidate(const Validator& value) {
    if (input) input->validator = value;
}

void TextInput::characterLimit(std::int32_t value) {
    if (input) input->characterLimit = value;
}

void TextInput::setByteLenLimit(std::int32_t limit) {
    _limitLen = limit;
    onValidate(limit != 0 ? Validator(this, &TextInput::onCheckByteLenth) : Validator());
}

void TextInput::setOnlyInputUint(bool isEnabled) {
    onValidate(isEnabled ? Validator(this, &TextInput::onChenkUint) : Validator());
}

char32_t TextInput::onChenkUint(const std::string& /*text*/, int /*position*/, char32_t character) {
    return character >= '0' && character <= '9' ? character : 0;
}

char32_t TextInput::onCheckByteLenth(const std::string& text, int /*position*/, char32_t character) {
    return ChatUtil::CheckInput(_limitLen, text, character);
}

void TextInput::setLuaCallBackFuc(const Table& table, const Function& fun) {
    inputCallBackFuc = engine::script::makeMethodCallback<const std::string&>(table, fun);
    if (input) input->addChangeListener({this, &TextInput::onInputChange});
}

void TextInput::setSelectLuaCallBackFuc(const Table& table, const Function& fun) {
    inputSelectCallBackFuc = engine::script::makeMethodCallback<bool>(table, fun);
    if (content) engine::EventListener::of(*content).focus = {this, &TextInput::onSelectChange};
}

// The next two functions copy their callback before the call, because it may replace itself or dispose the
// control.

void TextInput::onInputChange() {
    const auto callback = inputCallBackFuc;
    if (callback) callback(text());
}

void TextInput::onSelectChange(engine::SceneObject& /*object*/, bool isFocused) {
    const auto callback = inputSelectCallBackFuc;
    if (callback) callback(isFocused);
}

void TextInput::fontSize(std::int32_t value) {
    textField->fontSize(value);
    StartInput();
}

void TextInput::fontStyle(engine::Label::FontStyle value) {
    textField->fontStyle(value);
    StartInput();
}

void TextInput::overflowMethod(engine::Label::Overflow value) {
    textField->overflowMethod(value);
    StartInput();
}

void TextInput::color(const engine::Colour& value) {
    SimpleComponent::color(value);
    textField->color(value);
    if (!input) return;
    input->valueColour = tinted(value);
    StartInput();
}

void TextInput::colorStr(const std::string& value) {
    textField->colorStr(value);
    if (value == _colorStr) return;
    _colorStr = value;
    if (!input) return;
    input->valueColour = input->defaultColour = value.empty() ? engine::Colour() : colourFromText(value);
    StartInput();
}

void TextInput::inputMouseEnable(bool value) {
    if (input) input->enabled(value);
    if (box) box->enabled(value);
}

void TextInput::SetBoxCenter(float x, float y) {
    if (box) box->centre({x, y, 0});
}

void TextInput::pivot(engine::Pivot value) {
    SimpleComponent::pivot(value);
    textField->pivot(value);
    resetzBoxPos();
}

void TextInput::SetDimensions(std::int32_t w, std::int32_t h) {
    SimpleComponent::SetDimensions(w, h);
    textField->SetDimensions(w, h);
    if (box && !_boxSize) box->size(engine::Vector3(engine::Vector2(w, h), 0));
    resetzBoxPos();
    StartInput();
}

void TextInput::setDepth(std::int32_t value) {
    SimpleComponent::setDepth(value);
    textField->setDepth(value);
}

void TextInput::setParent(const engine::Handle<engine::Transform>& transform) {
    SimpleComponent::setParent(transform);
    textField->updateParent();
}

void TextInput::dispose() {
    FrameTimerManager::getInstance().removeCallback({this, &TextInput::delaySetCursor});
    SimpleComponent::dispose();
}

void TextInput::doWhenGetOutPool() {
    SimpleComponent::doWhenGetOutPool();
    inputMouseEnable(true);
}

void TextInput::doWhenReturnPool() {
    // These callbacks are removed first, because emptying the input field would call them.
    inputCallBackFuc = {};
    inputSelectCallBackFuc = {};
    SimpleComponent::doWhenReturnPool();
    resetChildControl(*textField);
    textField->maxLineCount(1);
    fontSize(defaultFontSize);
    _limitLen = 0;
    if (!input) return;
    input->removeChangeListener({this, &TextInput::onInputChange});
    engine::EventListener::of(*content).focus = {};
    input->validator = {};
    input->inputType = engine::InputField::InputType::standard;
    input->check = engine::InputField::Check::none;
    input->characterLimit = 0;
    input->valueColour = input->defaultColour = {};
    input->defaultText("");
    input->value("");
}

}  // namespace client
