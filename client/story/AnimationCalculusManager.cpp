#include "client/story/AnimationCalculusManager.h"

#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/media/AudioVo.h"
#include "client/resource/UrlManager.h"
#include "client/resource/loader/LoadFileType.h"
#include "client/ui/controls/SimpleComponent.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/script/Stack.h"
#include "engine/tween/Tween.h"

#include <utility>

namespace client {

engine::Handle<AnimationCalculusManager> AnimationCalculusManager::instance() {
    const auto cameraRoot = ContainerUtil::getConainer("camRoot");
    return cameraRoot
               ? engine::Handle<AnimationCalculusManager>(cameraRoot->getOrAdd<AnimationCalculusManager>())
               : nullptr;
}

void AnimationCalculusManager::onCreated() {
    MsgUtil::addEventListener(EventsDefine::RESET_ISRETURNLOGIN,
                              {this, &AnimationCalculusManager::onReturnToLogin});
}

void AnimationCalculusManager::onReturnToLogin(const engine::Value& /*eventData*/) {
    skipAnimation();
}

void AnimationCalculusManager::startAnimation(std::int32_t id) {
    skipAnimation();
    const auto newSequence = currentSequence = engine::make<AnimationCalculusData>(id);
    newSequence->startAnimation({this, &AnimationCalculusManager::onAnimationEnd});
}

void AnimationCalculusManager::skipAnimation() {
    if (const auto endedSequence = std::exchange(currentSequence, nullptr)) endedSequence->dispose();
}

void AnimationCalculusManager::onAnimationEnd() {
    if (!currentSequence) return;
    debugLog("AnimationCalculusManager_onAnimationEnd");
    const std::int32_t id = currentSequence->id;
    skipAnimation();
    MsgUtil::callFunc(EventNames::AnimationCalculusManager_onAnimationEnd, id);
}

void AnimationCalculusManager::onFixedStep() {
    if (const auto sequence = currentSequence) sequence->onEnterFrame();
}

IAnimationCalculusBaseData::PreLoadFiles AnimationCalculusManager::getPreLoadRes(std::int32_t id) {
    return engine::make<AnimationCalculusData>(id)->getPreLoadRes();
}

std::optional<std::string> AnimationCalculusManager::getPreLoadPath(const std::string& name,
                                                                    std::int32_t fileType) {
    if (name.empty()) return {};
    if (fileType == LoadFileType::ANIMATION_CALCULUS)
        return "/calculusTimeline/" + UrlManager::fixFileSuffix(name);
    const auto sound = AudioVo::of(name);
    return sound ? std::optional(sound->path()) : std::nullopt;
}

void AnimationCalculusManager::doTween(const std::shared_ptr<UIComponent>& control,
                                       const engine::script::Table& table) {
    if (!control || !control->mainContent()) return;
    const auto value = [&table](const char* key) { return table.get<float>(key); };
    const auto setDelayAndEase = [&](const std::shared_ptr<engine::Tween>& tween) {
        tween->delay = value("delayTime");
        tween->ease = engine::Ease(table.get<std::int32_t>("easeType"));
    };
    const auto& content = control->mainContent();
    const float duration = value("durationTime");
    setDelayAndEase(engine::Tween::move(*content, {value("px"), value("py"), value("pz")}, duration));

    const auto simpleControl = std::dynamic_pointer_cast<SimpleComponent>(control);
    if (!simpleControl || !simpleControl->widget) return;
    const auto fade = [widget = simpleControl->widget](float alpha) {
        if (!widget) return;
        engine::Colour colour = widget->colour();
        colour.a = alpha;
        widget->colour(colour);
    };
    setDelayAndEase(
        engine::Tween::number(simpleControl->widget->colour().a, value("alpha"), duration, fade, content));
}

void AnimationCalculusManager::killDoTween(const std::shared_ptr<UIComponent>& control) {
    if (control && control->mainContent()) engine::Tween::finishAll(control->mainContent());
}

void AnimationCalculusManager::debugLog(const std::string& text) {
    engine::log::info("AnimationCalculusManager_debugLog_{} {}", text, engine::realTime());
}

}  // namespace client
