#include "client/login/screens/StartWindow.h"

#include "client/camera/CameraControl.h"
#include "client/core/EventsDefine.h"
#include "client/core/GlobalVar.h"
#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/core/SessionState.h"
#include "client/data/PlayerData.h"
#include "client/login/NoServerUtil.h"
#include "client/login/screens/LoginBgWindow.h"
#include "client/scene/Scene3DManager.h"
#include "client/sdk/C_GameReported.h"
#include "client/sdk/SDKInterface.h"
#include "client/sdk/SDKMessageHandle.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/render/Camera.h"

#include <utility>

namespace client {
namespace {

constexpr double minSecondsBetweenSdkLogins = 2;

bool hasSdk() {
    return SDKPlatform::CUR_PLATFORM != nosdk;
}

}  // namespace

void StartWindow::buildShowItem() {
    StartEffectWindow::buildShowItem();
    SessionState::markLoginWindowOpened();
    if (const auto camera = engine::Camera::main()) camera->clear = engine::Camera::Clear::colour;

    const auto loginBtn =
        UICreate::createUIAtlasImage(content, "loginAtlas", "ui_notice_dlzh", 0, -190, 259, 52);
    loginBtn->name("loginBtn");
    loginBtn->setDepth(3);
    loginBtn->addClickFuntion({this, &StartWindow::onStartClick});
    setOffsetObject(loginBtn);

    MsgUtil::addEventListener(EventNames::LOGIN_VIDEO_LOADED, {this, &StartWindow::onVideoLoaded});
    if (!hasSdk() && NoServerUtil::noServer) {
        NoServerUtil::enterGame();
        return hide();
    }
    // With an SDK, the background video first gets a second to load, see onVideoLoaded(). If the login has a
    // 3D scene as its background, there is no such video.
    if (!hasSdk() || LoginBgWindow::isLoadVideo || GlobalVar::useLoginScene) LoadLoginScene();
}

void StartWindow::onVideoLoaded(const engine::Value& /*argument*/) {
    if (hasSdk()) LoadLoginScene();
}

void StartWindow::LoadLoginScene() {
    Scene3DManager& scenes = Scene3DManager::instance();
    scenes.destoryAllScene();
    scenes.showHideSceneContent(false);
    if (const auto camera = engine::Camera::main()) {
        camera->transform().localRotation({});
        camera->transform().localPosition({});
    }
    if (const auto rig = CameraControl::Instance()) rig->exitMainUIScene();
    if (!GlobalVar::useLoginScene || scenes.curShowSceneId() == loginSceneId)
        return loginSceneLoaded(loginSceneId);
    scenes.OpenSceneBySceneId(loginSceneId, {this, &StartWindow::loginSceneLoaded}, true, 0);
}

void StartWindow::loginSceneLoaded(std::int32_t /*sceneId*/) {
    Scene3DManager::instance().showHideSceneContent(true);
    if (const auto camera = engine::Camera::main()) camera->transform().localRotation({});
    closeWindow(WindowDefine::LoadingScreenWindow);

    const auto storedLoginMessage = std::exchange(ServerConfig::switchingUserInfo, std::nullopt);
    if (!storedLoginMessage) return onStartClick(nullptr);
    MsgUtil::callFunc(EventNames::LOGIN_BG_CHANGE,
                      "/images/loading/" + PlayerData::getInstance().phpData.sdk_login_bg);
    SDKMessageHandle::HandleMessage(*storedLoginMessage);
}

void StartWindow::onStartClick(const SceneObject& /*button*/) {
    if (!hasSdk()) {
        openWindow(WindowDefine::LoginWindow);
        return hide();
    }
    C_GameReported::Instance().reportedData(ReportType::OPEN_LOGIN);
    const double now = engine::Clock::getInstance().realSeconds();
    if (now - lastSdkLoginTime <= minSecondsBetweenSdkLogins) return;
    lastSdkLoginTime = now;
    ServerConfig::userID.clear();
    // If the SDK throws while this window is being built, the window must not close: the player needs its
    // button to try again.
    engine::runGuarded("the login of the SDK", [] { SDKInterface::Login(); });
}

}  // namespace client
