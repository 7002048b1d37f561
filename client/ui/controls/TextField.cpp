#include "client/ui/controls/TextField.h"

#include "client/core/GlobalVar.h"
#include "client/ui/controls/CallEachListener.h"
#include "client/ui/controls/MyUISettings.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/script/CallbackConvert.h"
#include "engine/ui/EventCamera.h"
#include "engine/ui/text/TextMeasure.h"

#include <algorithm>

namespace client {
namespace {

using engine::Label;

constexpr engine::Colour white{1, 1, 1, 1};

TextFieldUrlClickFun toUrlClickFunction(const engine::script::Table& table,
                                        const engine::script::Function& fun) {
    return engine::script::makeMethodCallback<const std::string&>(table, fun);
}

engine::TextAlignment alignmentFromCode(std::int32_t code) {
    return static_cast<engine::TextAlignment>(code >= 1 && code <= 4 ? code : 0);
}

}  // namespace

TextField::TextField(const SceneObject& parent)
    : SimpleComponent(parent), _fontName(MyUISettings::FONT_DEFAULT_NAME) {
    clickScale = false;
}

void TextField::buildShowItem() {
    SimpleComponent::buildShowItem();
    if (!content) return;
    name("TextField");
    widget = content->add<Label>();
    updateState();
}

/// The widget that shows the text. Null if a script has replaced it by another kind of widget.
engine::Handle<Label> TextField::label() const {
    return dynamic_cast<Label*>(widget.get());
}

void TextField::updateState() {
    const auto labelWidget = label();
    if (!labelWidget) return;
    labelWidget->text(_text);
    if (_colorStr.empty()) labelWidget->colour(tinted(_color));
    labelWidget->transform().localScale({1, 1, 1});
    labelWidget->fontStyle(_fontStyle);
    labelWidget->fontSize(_fontSize);
    labelWidget->overflow(_overflowMethod);
    labelWidget->font(currentFont());
    labelWidget->lineLimit(_maxLineCount);
    labelWidget->spacing(_spacing);
    labelWidget->alignment(alignmentFromCode(_alignment));
    labelWidget->effectDistance(_effectDistance);
    pivot(pivot());
}

void TextField::text(const std::string& value) {
    _text = value;
    updateState();
}

void TextField::fontSize(std::int32_t value) {
    _fontSize = value;
    updateState();
}

void TextField::fontStyle(Label::FontStyle value) {
    _fontStyle = value;
    updateState();
}

void TextField::overflowMethod(Label::Overflow value) {
    _overflowMethod = value;
    updateState();
}

void TextField::maxLineCount(std::int32_t value) {
    _maxLineCount = value;
    if (const auto labelWidget = label()) labelWidget->lineLimit(value);
}

void TextField::spacingX(float value) {
    _spacing.x = value;
    if (const auto labelWidget = label()) labelWidget->spacing(_spacing);
}

void TextField::spacingY(float value) {
    _spacing.y = value;
    if (const auto labelWidget = label()) labelWidget->spacing(_spacing);
}

void TextField::alignment(std::int32_t value) {
    _alignment = value;
    if (const auto labelWidget = label()) labelWidget->alignment(alignmentFromCode(value));
}

engine::Handle<engine::Font> TextField::currentFont() const {
    const std::string fontNames[]{_fontName, MyUISettings::FONT_NAME1, MyUISettings::FONT_NAME2,
                                  MyUISettings::FONT_NAME3};
    return MyUISettings::getFontByName(_fontType >= 0 && _fontType < MyUISettings::maxFontNum
                                           ? fontNames[_fontType]
                                           : MyUISettings::FONT_DEFAULT_NAME);
}

void TextField::fontType(std::int32_t value) {
    _fontType = value;
    if (const auto labelWidget = label()) labelWidget->font(currentFont());
}

void TextField::fontName(const std::string& value) {
    if (value.empty()) return;
    _fontName = value;
    if (const auto labelWidget = label()) labelWidget->font(MyUISettings::getFontByName(value));
}

void TextField::effectStyle(std::int32_t value) {
    const auto labelWidget = label();
    if (labelWidget && value >= 0 && value <= 3) labelWidget->effect(static_cast<Label::Effect>(value));
}

void TextField::setEffectDistance(float x, float y) {
    _effectDistance = {x, y};
    if (const auto labelWidget = label()) labelWidget->effectDistance(_effectDistance);
}

void TextField::effectColorStr(const std::string& value) {
    if (const auto labelWidget = label()) labelWidget->effectColour(colourFromText(value));
}

void TextField::applyGradient(std::int32_t value) {
    if (const auto labelWidget = label()) labelWidget->hasGradient(value == 1);
}

void TextField::gradientTop(const std::string& value) {
    if (const auto labelWidget = label())
        labelWidget->gradientTop(value.empty() ? white : colourFromText(value));
}

void TextField::gradientBottom(const std::string& value) {
    if (const auto labelWidget = label())
        labelWidget->gradientBottom(value.empty() ? white : colourFromText(value));
}

void TextField::updateQuilText() const {
    if (const auto labelWidget = label()) engine::textMeasure::writeLike(*labelWidget);
}

engine::Vector2 TextField::lastPrintedSize(const std::string& str) const {
    updateQuilText();
    return engine::textMeasure::size(str);
}

void TextField::fitTextInWidth(const std::string& value, float maxWidth) {
    constexpr std::int32_t lineHeight = 30;
    overflowMethod(Label::Overflow::resizeFreely);
    maxLineCount(1);
    text(value);
    if (printedSize().x <= maxWidth) return;
    overflowMethod(Label::Overflow::shrink);
    SetDimensions(static_cast<std::int32_t>(maxWidth), lineHeight);
}

engine::Vector2 TextField::printedSize() const {
    const auto labelWidget = label();
    return labelWidget ? labelWidget->printedSize() : engine::Vector2();
}

engine::Vector2 TextField::localSize() const {
    return {width(), height()};
}

void TextField::addUrlClickListener(std::vector<TextFieldUrlClickFun>& listeners,
                                    const TextFieldUrlClickFun& callback) {
    addClickFuntion({this, &TextField::onUrlClick});
    if (std::ranges::find(listeners, callback) == listeners.end()) listeners.push_back(callback);
}

void TextField::addUrlClickFuntion(const TextFieldUrlClickFun& callback) {
    addUrlClickListener(urlClickCList, callback);
}

void TextField::addUrlClickFuntion(const Table& table, const Function& fun) {
    addUrlClickListener(urlClickLuaList, toUrlClickFunction(table, fun));
}

void TextField::removeUrlClickFuntion(const Table& table, const Function& fun) {
    std::erase(urlClickLuaList, toUrlClickFunction(table, fun));
}

std::string TextField::getUrlByMousePos() const {
    const auto labelWidget = label();
    const auto& uiCamera = GlobalVar::uiCam2D();
    if (!labelWidget || !uiCamera) return {};
    const engine::Vector2 pointerPosition = engine::Input::getInstance().pointer();
    return labelWidget->linkAt(uiCamera->camera()->screenToWorld({pointerPosition.x, pointerPosition.y, 0}));
}

void TextField::onUrlClick(const SceneObject& /*target*/) {
    const std::string url = getUrlByMousePos();
    if (url.empty()) return;
    callEachListener({&urlClickCList, &urlClickLuaList}, url);
}

void TextField::clearListener() {
    SimpleComponent::clearListener();
    urlClickCList.clear();
    urlClickLuaList.clear();
    clickScale = false;
}

/// Makes the area that can be pressed follow the size of the widget, which may change with the text.
void TextField::resetzBoxPos() {
    if (widget) widget->resizesCollider(true);
}

void TextField::doWhenReturnPool() {
    SimpleComponent::doWhenReturnPool();
    if (content) name("AtlasImage");
    _w = 100;
    _h = 30;
    _text.clear();
    _fontStyle = Label::FontStyle::normal;
    _fontSize = 20;
    _spacing = {};
    _overflowMethod = Label::Overflow::clamp;
    _maxLineCount = 0;
    _effectDistance = {};
    _alignment = 0;
    _fontName = MyUISettings::FONT_DEFAULT_NAME;
    _fontType = 0;
    dispathUIClickEvent = true;
    effectStyle(0);
    effectColorStr("");
    applyGradient(0);
    if (const auto labelWidget = label()) labelWidget->hasMarks(true);
    gradientTop("");
    gradientBottom("");
    updateState();
}

}  // namespace client
