#include "client/ui/controls/ProgressBar.h"

#include "client/config/LanUtil.h"
#include "client/core/FrameTimerManager.h"
#include "client/ui/controls/CallEachListener.h"
#include "engine/script/CallbackConvert.h"

#include <algorithm>

namespace client {
namespace {

// Sizes of the highlight at the end of the bar. Its sprite is made for bars that are 20 units high.
constexpr std::int32_t highlightWidth = 47;
constexpr std::int32_t highlightHeight = 20;
constexpr std::int32_t highlightOverhang = 8;  // how far the highlight reaches beyond the end of the bar
constexpr std::int32_t narrowBarWidth = 37;    // a bar of this width or less has a narrower highlight

ProcessSliderDelegate toSliderDelegate(const engine::script::Table& table,
                                       const engine::script::Function& fun) {
    return engine::script::makeMethodCallback<float>(table, fun);
}

}  // namespace

void ProgressBar::buildShowItem() {
    UIComponent::buildShowItem();
    if (content) name("ProgressBar");
    proBg = makeChildControl<AtlasImage>();
    proBg->addClickFuntion({this, &ProgressBar::onBackgroundPressed});
    proBg->addMouseUpFuntion({this, &ProgressBar::onBackgroundReleased});
    proBg->clickScale = false;
    proBar = makeChildControl<AtlasImage>();
    proBar->pivot(engine::Pivot::left);
    proLight = makeChildControl<AtlasImage>();
    proLight->pivot(engine::Pivot::right);
    proLight->setAltas("loginAtlas", "ui_plot_jinduto");
    numTxt = makeChildControl<TextField>();
    numTxt->fontType(1);
    numTxt->pivot(engine::Pivot::centre);
}

void ProgressBar::SetFillType(bool isFillType) {
    _isFillType = isFillType;
    proBar->type(isFillType ? AtlasImage::DrawType::filled : AtlasImage::DrawType::sliced);
    proBar->fillDirection(AtlasImage::FillDirection::horizontal);
}

void ProgressBar::setBarOffset(std::int32_t offsetWidth, std::int32_t offsetHeight) {
    _barOffsetWidth = offsetWidth;
    _barOffsetHeight = offsetHeight;
    SetDimensions(_w, _h);
}

void ProgressBar::SetDimensions(std::int32_t w, std::int32_t h) {
    UIComponent::SetDimensions(w, h);
    proBg->SetDimensions(w, h);
    proBar->SetDimensions(maxBarWidth(), h - _barOffsetHeight);
    proLight->SetDimensions(highlightWidth, h + 14);
    setBarPosOffset(static_cast<float>(_barOffsetWidth - w) * 0.5f, 0);
}

void ProgressBar::setText(const std::string& pattern) {
    _text = pattern;
    numTxt->setEnable(!pattern.empty());
}

void ProgressBar::setValue(std::int64_t value) {
    _value = value;
    const auto currentValue = static_cast<float>(value), maxValue = static_cast<float>(_maxValue);
    const auto fullWidth = static_cast<float>(maxBarWidth());
    // Multiply before dividing: otherwise a rounding error could make the bar one unit too short.
    const auto width =
        static_cast<std::int32_t>(std::clamp(currentValue * fullWidth / maxValue, 0.0f, fullWidth));
    if (_isFillType)
        proBar->fillAmount(currentValue / maxValue);
    else
        proBar->SetDimensions(width, _h - _barOffsetHeight);
    const float barAlpha = width == 0 ? 0.0f : 1.0f;
    proBar->alpha(barAlpha);
    proLight->alpha(barAlpha);

    const auto barEndX = static_cast<float>(width - maxBarWidth() / 2);
    if (width > narrowBarWidth) {
        proLight->SetDimensions(highlightWidth, highlightHeight);
        proLight->setLocation(barEndX + highlightOverhang, proLight->y());
    } else {
        proLight->SetDimensions(width, _h + 14);
        proLight->setLocation(proBar->x() + static_cast<float>(width + highlightOverhang * width / 38),
                              proLight->y());
    }
    if (slider) slider->setLocation(barEndX, slider->y());
    if (!_text.empty()) numTxt->text(LanUtil::formateStr({_text, std::to_string(value)}));
    slidingListeners.call(static_cast<float>(value));
}

void ProgressBar::setValueByPosition(float x) {
    const float halfWidth = static_cast<float>(maxBarWidth()) / 2;
    const auto filledWidth = static_cast<std::int64_t>(std::clamp(x, -halfWidth, halfWidth) + halfWidth);
    const std::int64_t fullWidth = std::max(maxBarWidth(), 1);
    // This is `_maxValue * filledWidth / fullWidth`, calculated without a product that could overflow.
    setValue(_maxValue / fullWidth * filledWidth + _maxValue % fullWidth * filledWidth / fullWidth);
}

void ProgressBar::calculateClickBgValue() {
    setValueByPosition(localPointerPosition().x);
}

void ProgressBar::onBackgroundPressed(const SceneObject& /*target*/) {
    if (isSliding || !slider) return;
    isSliding = true;
    FrameTimerManager::getInstance().add("slider", 0.001f, {this, &ProgressBar::onSlide},
                                         {.runsWhilePaused = true});
}

void ProgressBar::onSlide(float /*deltaTime*/) {
    if (!content) return stopSliding();
    calculateClickBgValue();
}

void ProgressBar::stopSliding() {
    isSliding = false;
    FrameTimerManager::getInstance().removeCallback({this, &ProgressBar::onSlide});
}

void ProgressBar::onBackgroundReleased(const SceneObject& /*target*/) {
    stopSliding();
    slideEndListeners.call(static_cast<float>(_value));
}

void ProgressBar::createSlider(const std::string& atlas, const std::string& sprite) {
    if (!slider) slider = makeChildControl<AtlasImage>();
    slider->setAltas(atlas, sprite);
    slider->setDepth(_depth + 4);
    slider->SetDimensions(7, 23);
}

void ProgressBar::addListener(std::vector<ProcessSliderDelegate>& listeners,
                              const ProcessSliderDelegate& fun) {
    if (std::ranges::find(listeners, fun) == listeners.end()) listeners.push_back(fun);
}

void ProgressBar::addSlidingFun(const Table& table, const Function& fun) {
    addListener(slidingListeners.scriptCallbacks, toSliderDelegate(table, fun));
}

void ProgressBar::removeSlidingFun(const Table& table, const Function& fun) {
    std::erase(slidingListeners.scriptCallbacks, toSliderDelegate(table, fun));
}

void ProgressBar::addSlideEndFun(const Table& table, const Function& fun) {
    addListener(slideEndListeners.scriptCallbacks, toSliderDelegate(table, fun));
}

void ProgressBar::removeSlideEndFun(const Table& table, const Function& fun) {
    std::erase(slideEndListeners.scriptCallbacks, toSliderDelegate(table, fun));
}

void ProgressBar::Listeners::call(float value) const {
    callEachListener({&nativeCallbacks, &scriptCallbacks}, value);
}

void ProgressBar::setParent(const engine::Handle<engine::Transform>& transform) {
    UIComponent::setParent(transform);
    if (content) engine::UiRect::tellParentChanged(*content);
}

void ProgressBar::setDepth(std::int32_t value) {
    UIComponent::setDepth(value);
    proBg->setDepth(value);
    proBar->setDepth(value + 1);
    proLight->setDepth(value + 2);
    numTxt->setDepth(value + 3);
    if (slider) slider->setDepth(value + 4);
}

void ProgressBar::color(const engine::Colour& value) {
    UIComponent::color(value);
    numTxt->color(value);
    for (const auto& part : {proBg, proBar, proLight}) part->color(value);
}

void ProgressBar::doWhenReturnPool() {
    stopSliding();
    UIComponent::doWhenReturnPool();
    for (const auto& part : {proBg, proBar, proLight}) part->clearAtlas();
    if (slider) slider->dispose();
    slider = nullptr;
    slidingListeners = slideEndListeners = {};
}

}  // namespace client
