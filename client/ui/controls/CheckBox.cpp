#include "client/ui/controls/CheckBox.h"

#include "client/ui/controls/Style.h"
#include "engine/core/Error.h"
#include "engine/script/CallbackConvert.h"

namespace client {
namespace {

constexpr std::int32_t labelSize = 22;
constexpr std::int32_t defaultBoxSize = 32;  // size of the box until its sprite is loaded
// The area that can be pressed is larger than the box and its label by this much.
constexpr std::int32_t pressAreaMargin = 15;
constexpr float almostInvisibleAlpha = 0.02f;

}  // namespace

void CheckBox::buildShowItem() {
    UIComponent::buildShowItem();
    if (content) name("CheckBox");
    box = makeChildControl<AtlasImage>();
    textField = makeChildControl<TextField>();
    boxBg = makeChildControl<AtlasImage>();
    setUpChildControls();
    SetDimensions(_w, _h);
    doWhenGetOutPool();
}

/// Sets up the box and its label after they have been created or reset.
void CheckBox::setUpChildControls() {
    setDepth(_depth);
    box->SetDimensions(defaultBoxSize, defaultBoxSize);
    textField->pivot(engine::Pivot::left);
    textField->setLocation(15, -1);
    textField->fontSize(labelSize);
}

void CheckBox::doWhenGetOutPool() {
    UIComponent::doWhenGetOutPool();
    boxBg->pivot(engine::Pivot::left);
    boxBg->setAltas("commonAtlas3", "ui_common_black40");
    boxBg->alpha(almostInvisibleAlpha);
    boxBg->addClickFuntion({this, &CheckBox::onPressed});
    boxBg->clickScale = false;
    box->addLoadCompleteFun({this, &CheckBox::onBoxLoaded});  // the new sprite may have another size
    selected(false);
}

void CheckBox::resetBoxBg() {
    const std::int32_t halfBoxWidth = box->width() / 2;
    const std::int32_t w = _label.empty() ? box->width() + pressAreaMargin
                                          : static_cast<std::int32_t>(textField->x()) + textField->width() +
                                                halfBoxWidth + pressAreaMargin;
    boxBg->SetDimensions(w, _h + pressAreaMargin);
    boxBg->setBoxClliderSize(static_cast<float>(w), static_cast<float>(_h + pressAreaMargin), 0);
    boxBg->setLocation(box->x() - static_cast<float>(halfBoxWidth) - pressAreaMargin / 2.0f, 0);
}

void CheckBox::selected(bool value) {
    _selected = value;
    const StyleStruct& skin = Style::getInstance().getStyleSkin(_style);
    if (skin.spriteNames.size() < 2) throw engine::ArgumentError("style {} has no ticked box", _style);
    box->setAltas(skin.uiatlas, skin.spriteNames[value ? 1 : 0]);
    box->resetSize();
    if (!selectedTxtColor.empty()) textField->colorStr(value ? selectedTxtColor : originTxtColor);
    resetBoxBg();
}

void CheckBox::label(const std::string& value) {
    _label = value;
    textField->text(value);
    resetBoxBg();
}

void CheckBox::setStyle(std::int32_t style) {
    _style = style;
    selected(_selected);
}

void CheckBox::setSelectedTxtColor(const std::string& color) {
    originTxtColor = textField->colorStr();
    selectedTxtColor = color;
}

void CheckBox::addBoxChange(const Table& table, const Function& fun) {
    _changeLuaFun = engine::script::makeMethodCallback<bool, const SceneObject&>(table, fun);
}

void CheckBox::onPressed(const SceneObject& /*target*/) {
    selected(!_selected);
    const bool newState = _selected;
    _changeFun(newState);
    _changeLuaFun(newState, content);
}

void CheckBox::setParent(const engine::Handle<engine::Transform>& transform) {
    UIComponent::setParent(transform);
    if (content) engine::UiRect::tellParentChanged(*content);
}

void CheckBox::setDepth(std::int32_t value) {
    UIComponent::setDepth(value);
    box->setDepth(value);
    textField->setDepth(value);
    boxBg->setDepth(value - 1);
}

void CheckBox::SetDimensions(std::int32_t w, std::int32_t h) {
    UIComponent::SetDimensions(w, h);
    textField->SetDimensions(w, h);
    resetBoxBg();
}

void CheckBox::color(const engine::Colour& value) {
    UIComponent::color(value);
    textField->color(value);
    box->color(value);
}

void CheckBox::setGray(bool becomesGray) {
    UIComponent::setGray(becomesGray);
    box->setGray(becomesGray);
    textField->setGray(becomesGray);
}

void CheckBox::doWhenReturnPool() {
    UIComponent::doWhenReturnPool();
    _changeFun = {};
    _changeLuaFun = {};
    selectedTxtColor.clear();
    _style = 2;
    _label.clear();
    for (UIComponent* childControl :
         std::initializer_list<UIComponent*>{box.get(), textField.get(), boxBg.get()})
        resetChildControl(*childControl);
    setUpChildControls();
    SetDimensions(120, 40);
}

}  // namespace client
