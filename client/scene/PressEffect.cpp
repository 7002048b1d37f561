#include "client/scene/PressEffect.h"

#include "client/config/views/LuaConfigUtil.h"
#include "client/core/ContainerUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/models/UIEffect.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/ui/EventCamera.h"
#include "engine/ui/EventListener.h"

#include <cstdlib>
#include <string>
#include <utility>

namespace client {

PressEffect& PressEffect::getInstance() {
    static PressEffect& instance = *new PressEffect;
    return instance;
}

void PressEffect::init() {
    engine::EventListener::hooks() = {.click = {this, &PressEffect::onUICameraClick},
                                      .press = {this, &PressEffect::onUICameraPress},
                                      .dragStart = {this, &PressEffect::onUICameraStart}};
}

void PressEffect::dispose() {
    if (const auto effect = std::exchange(clickEff, nullptr)) effect->dispose();
}

void PressEffect::fadeOut() const {
    if (clickEff) clickEff->setLoop(false);
}

void PressEffect::onUICameraClick(engine::SceneObject& /*object*/) {
    MsgUtil::callFunc(EventNames::UICAMERA_CLICK);
}

void PressEffect::onUICameraPress(engine::SceneObject& /*object*/, bool pressed) {
    // The effect is only shown for the left mouse button and the first two fingers.
    if (std::abs(engine::EventListener::currentTouchId()) <= 1) showMouseClickUIEffect(pressed);
}

void PressEffect::onUICameraStart(engine::SceneObject& /*object*/) {
    showMouseClickUIEffect(false);
}

void PressEffect::showMouseClickUIEffect(bool pressed) {
    const auto container = ContainerUtil::getConainer("uiContainer");
    const auto& uiCamera = GlobalVar::uiCam2D();
    if (!container || !uiCamera) return;
    constexpr std::int32_t hideWhenStopped = 1;
    if (!pressed) {
        if (!clickEff) return;
        clickEff->setParticleStopActionType(hideWhenStopped);
        clickEff->setLoop(false);
        return;
    }
    if (!clickEff) {
        const ConfigPath effectNamePath{"tb_global_const", "ui_click_effect", "strvalue"};
        const std::string name = LuaConfigUtil::hasConfig(effectNamePath)
                                     ? LuaConfigUtil::getConfigString(effectNamePath)
                                     : "gui_click_2";
        clickEff = UICreate::createUIEffect(container, "/effects/scsEffects/" + name, name, 0, 0);
        clickEff->setIgnoreTimeScale(true);
    }
    const auto& touches = engine::Input::getInstance().touches();
    const engine::Vector2 touchPosition =
        touches.size() > 1 ? touches.back().position : engine::Input::getInstance().pointer();
    const engine::Vector3 localPosition = container->transform().pointToLocal(
        uiCamera->camera()->screenToWorld(engine::Vector3(touchPosition, 0)));
    clickEff->setLoop(true);
    clickEff->setParticleEnadBle(true);
    clickEff->setParticleStopActionType(0);
    clickEff->setLocation(localPosition.x, localPosition.y, -7600);
    clickEff->setAction(1);
}

}  // namespace client
