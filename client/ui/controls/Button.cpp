#include "client/ui/controls/Button.h"

#include "client/core/FrameTimerManager.h"
#include "client/ui/controls/Style.h"
#include "engine/app/Clock.h"
#include "engine/core/Error.h"

#include <fmt/format.h>

#include <cmath>

namespace client {
namespace {

constexpr const char* captionColour = "4294966455";  // a pale yellow
constexpr std::int32_t captionFontSize = 22;

}  // namespace

void Button::buildShowItem() {
    UIComponent::buildShowItem();
    bg = makeChildControl<AtlasImage>();
    textField = makeChildControl<TextField>();
    if (content) name("Button");
    setUpChildControls();
    SetDimensions(_w, _h);
    setStyle(_style);
}

/// Sets up the background and the caption after they have been created or reset.
void Button::setUpChildControls() {
    bg->dispathUIClickEvent = textField->dispathUIClickEvent = false;
    setDepth(_depth);
    textField->colorStr(captionColour);
    textField->pivot(engine::Pivot::centre);
    textField->overflowMethod(engine::Label::Overflow::resizeFreely);
    textField->fontSize(captionFontSize);
}

void Button::showBackground(BackgroundSprite sprite) {
    const StyleStruct& skin = Style::getInstance().getStyleSkin(_style);
    if (skin.spriteNames.size() < 2) throw engine::ArgumentError("style {} has no pressed sprite", _style);
    bg->setAltas(skin.uiatlas, skin.spriteNames[sprite == BackgroundSprite::normal ? 0 : 1]);
}

void Button::setStyle(std::int32_t style) {
    _style = style;
    showBackground(BackgroundSprite::normal);
    bg->clickSprite(Style::getInstance().getStyleSkin(style).spriteNames[1]);
    bg->setScale(1, 1, 1);
}

void Button::label(const std::string& value) {
    _label = value;
    textField->text(value);
}

void Button::fontSize(std::int32_t value) {
    textField->fontSize(value);
}

void Button::setIcon(const std::string& atlas, const std::string& sprite, float x, float y, float scale) {
    if (atlas.empty() || sprite.empty()) {
        if (icon) icon->dispose();
        icon = nullptr;
        return;
    }
    if (!icon) {
        icon = makeChildControl<AtlasImage>();
        icon->dispathUIClickEvent = false;
    }
    icon->setAltas(atlas, sprite);
    icon->resetSize();
    icon->setDepth(_depth + 1);
    icon->setLocation(x, y, 0);
    icon->setScale(scale, scale, scale);
}

void Button::setBtnMouseEnable(bool enable) {
    if (enable == _btnEnable) return;
    _btnEnable = enable;
    bg->mouseEnable(enable);
    bg->setScale(1, 1, 1);
}

void Button::setBtnEnable(bool enable) {
    setBtnMouseEnable(enable);
    showBackground(enable ? BackgroundSprite::normal : BackgroundSprite::pressed);
}

void Button::setDisableTime(float seconds) {
    disabledUntil = engine::Clock::getInstance().realSeconds() + seconds;
    FrameTimerManager::getInstance().add("btn_dis", 0.1f, {this, &Button::onDisTimer});
    onDisTimer(0);
}

void Button::onDisTimer(float /*deltaTime*/) {
    const double remainingSeconds = disabledUntil - engine::Clock::getInstance().realSeconds();
    if (content && remainingSeconds > 0) {
        setBtnEnable(false);
        textField->text(fmt::format("{}({}s)", _label, std::floor(remainingSeconds)));
        return;
    }
    FrameTimerManager::getInstance().removeCallback({this, &Button::onDisTimer});
    if (!content) return;
    setBtnEnable(true);
    textField->text(_label);
}

void Button::name(const std::string& value) {
    UIComponent::name(value);
    if (bg->mainContent()) bg->name(value);
}

void Button::setParent(const engine::Handle<engine::Transform>& transform) {
    UIComponent::setParent(transform);
    for (const SimpleComponent* childControl :
         std::initializer_list<const SimpleComponent*>{bg.get(), textField.get()}) {
        childControl->mainContent()->layer(transform->object().layer());
        childControl->updateParent();
    }
}

void Button::setDepth(std::int32_t value) {
    UIComponent::setDepth(value);
    bg->setDepth(value);
    textField->setDepth(value + 2);
    if (icon) icon->setDepth(value + 2);
}

void Button::SetDimensions(std::int32_t w, std::int32_t h) {
    UIComponent::SetDimensions(w, h);
    bg->SetDimensions(w, h);
    textField->SetDimensions(w, h);
}

void Button::color(const engine::Colour& value) {
    UIComponent::color(value);
    textField->color(value);
    bg->color(value);
}

void Button::setGray(bool becomesGray) {
    UIComponent::setGray(becomesGray);
    this->showBackground(becomesGray ? BackgroundSprite::pressed : BackgroundSprite::normal);
    textField->setGray(becomesGray);
}

void Button::doWhenGetOutPool() {
    UIComponent::doWhenGetOutPool();
    setStyle(_style);
    setBtnEnable(true);
}

void Button::doWhenReturnPool() {
    FrameTimerManager::getInstance().removeCallback({this, &Button::onDisTimer});
    // Set before the base class calls setGray(), which throws if the button's style doesn't exist.
    _style = 1;
    UIComponent::doWhenReturnPool();
    if (content) name("AtlasImage");
    setIcon("", "", 0, 0, 1);
    resetChildControl(*bg);
    resetChildControl(*textField);
    _btnEnable = true;
    _label.clear();
    setUpChildControls();
    SetDimensions(120, 40);
}

}  // namespace client
