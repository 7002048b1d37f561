#include "client/ui/windows/ReconnectWindow.h"

#include "client/config/CommonConfig.h"
#include "client/config/LanUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/SessionState.h"
#include "client/lua/LuaUtil.h"
#include "client/net/ConnectionManager.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/app/Clock.h"
#include "engine/app/Platform.h"

namespace client {
namespace {

constexpr std::int32_t confirmButtonX = 156;

constexpr std::int32_t serverUnreachableTextId = 100757;
constexpr std::int32_t backToLoginTextId = 100758;
constexpr std::int32_t reconnectButtonTextId = 100759;
constexpr std::int32_t connectionBrokenTextId = 100761;
constexpr std::int32_t reconnectTimeOutTextId = 100762;

}  // namespace

ReconnectWindow::ReconnectWindow() {
    _layer = MainWinDefine::MAX_TOP_WINDOW_LAYER;
    maskBgAlpha = 0.003f;
    _isAutomatic = true;
    _neverHide = true;
}

void ReconnectWindow::buildShowItem() {
    PromptWindow::buildShowItem();
    tutorialHider.emplace();
    closeWindow(WindowDefine::ReconnectingWindow);
    addFrame(LanUtil::getValue(connectionBrokenTextId));

    darkOverlay = UICreate::createImage(content, "/images/common/maskImgBg.png", 0, 0, 0, 0);
    darkOverlay->pivot(engine::Pivot::centre);
    darkOverlay->imgTypeNum(1);
    darkOverlay->alpha(0.8f);
    darkOverlay->setDepth(-10);
    onScreenResize({});
    MsgUtil::addEventListener(EventNames::SCREEN_RESIZE, {this, &ReconnectWindow::onScreenResize});

    addMessage(LanUtil::getValue(serverUnreachableTextId));
    const bool canRetry = SessionState::connectCount <= CommonConfig::getManualConnectTime();
    addButton(Button::cancel, LanUtil::getValue(backToLoginTextId), canRetry ? -confirmButtonX : 0);
    if (canRetry) addButton(Button::confirm, LanUtil::getValue(reconnectButtonTextId), confirmButtonX);
}

void ReconnectWindow::onScreenResize(const engine::Value& /*argument*/) {
    darkOverlay->SetDimensions(MainWinDefine::V_width + 20, MainWinDefine::V_height + 12);
}

void ReconnectWindow::onSubClick(const SceneObject& button) {
    ConnectionManager& connections = ConnectionManager::getInstace();
    const float waitedSeconds = engine::Clock::getInstance().realTime() - connections.startConnectTime;
    if (waitedSeconds > static_cast<float>(CommonConfig::getServerReconnectOutTime())) {
        onCancelClick(button);
        // Shown after the logout, because the logout removes all toasts.
        return OperateAlert::show(LanUtil::getValue(reconnectTimeOutTextId));
    }
    connections.errorAlert(LanUtil::getValue(LanUtil::connectionLostTextId), true);
    hide();
}

void ReconnectWindow::onCancelClick(const SceneObject& /*button*/) {
    if (!engine::isWindows()) return LuaUtil::reconnectLoginOut();  // this also closes the ReconnectWindow
    LuaUtil::relogin();
    hide();
}

}  // namespace client
