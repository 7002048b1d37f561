#include "client/ui/windows/ReconnectingWindow.h"

#include "client/config/CommonConfig.h"
#include "client/config/LanUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/MsgUtil.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"

#include <algorithm>
#include <cmath>
#include <string>

namespace client {
namespace {

constexpr std::int32_t reconnectingTextId = 100760;  // "{1}" is the attempt, "{2}" how many there are
constexpr float firstDotX = 210;
constexpr float dotSpacing = 20;
constexpr float animationPeriod = 5;  // seconds; the dots jump for three and rest for two

/// The height of a dot, `secondsSinceJump` seconds after its jump began: up 20 units in half a second, and
/// down again.
float heightOfJump(float secondsSinceJump) {
    if (secondsSinceJump <= 0 || secondsSinceJump > 1) return 0;
    return 20 - 40 * std::abs(secondsSinceJump - 0.5f);
}

}  // namespace

ReconnectingWindow::ReconnectingWindow() {
    _layer = MainWinDefine::MAX_TOP_WINDOW_LAYER;
    _showClose = false;
    _showBg = false;
    _showBlackMask = true;
    maskBgAlpha = 0.004f;
    _isAutomatic = true;
    _neverHide = true;
}

void ReconnectingWindow::buildShowItem() {
    Window::buildShowItem();
    tutorialHider.emplace();
    closeWindow(WindowDefine::ReconnectWindow);

    bg = UICreate::createUIAtlasImage(content, "commonAtlas", "ui_common_black100", 0, 0, 0, 0);
    bg->setDepth(1);
    onScreenResize({});
    MsgUtil::addEventListener(EventNames::SCREEN_RESIZE, {this, &ReconnectingWindow::onScreenResize});
    const auto addText = [this](const std::string& text, float x) {
        auto label = UICreate::createLabel(content, text, 0, 0, 100, 30, 24);
        label->overflowMethod(engine::Label::Overflow::resizeFreely);
        label->colorStr("4294967295");
        label->setDepth(2);
        label->setLocation(x, 0);
        return label;
    };
    contentTxt = addText("", 188);
    contentTxt->pivot(engine::Pivot::right);
    for (std::size_t i = 0; i < dots.size(); ++i)
        dots[i] = addText(".", firstDotX + dotSpacing * static_cast<float>(i));
    MsgUtil::addEventListener(EventsDefine::UPDATE_RECONNECT_TIMES, {this, &ReconnectingWindow::doShowData});
    FrameTimerManager::getInstance().add("RECONNECT_ANIM", 0, {this, &ReconnectingWindow::moveDot},
                                         {.runsWhilePaused = true});
}

void ReconnectingWindow::doShowData(const engine::Value& data) {
    const std::int32_t configuredAttemptCount = CommonConfig::getConnectTime();
    // The client makes one attempt more than `configuredAttemptCount`. Without std::min(), the text would say
    // "4/3".
    const std::int32_t attempt = std::min(data.asInt32().value_or(0), configuredAttemptCount);
    contentTxt->text(LanUtil::formateStr({LanUtil::getValue(reconnectingTextId), std::to_string(attempt),
                                          std::to_string(configuredAttemptCount)}));
}

void ReconnectingWindow::onScreenResize(const engine::Value& /*argument*/) {
    bg->SetDimensions(MainWinDefine::V_width, 52);
}

void ReconnectingWindow::moveDot(float elapsed) {
    moveTime = std::fmod(moveTime + elapsed, animationPeriod);
    for (std::size_t i = 0; i < dots.size(); ++i) {
        const auto dotIndex = static_cast<float>(i);
        dots[i]->setLocation(firstDotX + dotSpacing * dotIndex, heightOfJump(moveTime - dotIndex));
    }
}

}  // namespace client
