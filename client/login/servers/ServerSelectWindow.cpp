#include "client/login/servers/ServerSelectWindow.h"

#include "client/camera/CameraControl.h"
#include "client/config/LangDefine.h"
#include "client/config/views/LuaConfigUtil.h"
#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/core/SessionState.h"
#include "client/data/PlayerData.h"
#include "client/fight/FightPlayManager.h"
#include "client/login/screens/BulletinManager.h"
#include "client/login/servers/ServerSelectAgreement.h"
#include "client/login/servers/ServerSelectEntry.h"
#include "client/login/servers/ServerSelectItem.h"
#include "client/login/servers/ServerSelectRequests.h"
#include "client/lua/LuaManager.h"
#include "client/lua/LuaUtil.h"
#include "client/resource/UrlManager.h"
#include "client/sdk/C_GameReported.h"
#include "client/sdk/SDKInfo.h"
#include "client/sdk/SDKInterface.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/Button.h"
#include "client/ui/controls/Image.h"
#include "client/ui/controls/UICreate.h"
#include "client/ui/windows/MessageBox.h"
#include "client/ui/windows/OperateAlert.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/WindowDefine.h"
#include "client/ui/windows/WindowMananger.h"
#include "client/update/Version.h"
#include "engine/app/Application.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"
#include "engine/core/Number.h"

#include <utility>

namespace client {
namespace {

constexpr const char* buttonAtlas = "loginAtlas";
constexpr std::int32_t cleanCacheQuestionTextId = 51;

/// True if the SDK or the table "tb_global_const" offers customer service. A missing or wrong value in the
/// table means no.
bool hasCustomerService() {
    if (SDKInfo::isShowServericer == 1) return true;
    std::int32_t customerServiceMode = 0;
    engine::runGuarded("the customer service", [&] {
        if (LuaConfigUtil::hasConfig({"tb_global_const", "customer_service", "value"}))
            customerServiceMode =
                LuaConfigUtil::getConfigInt({"tb_global_const", "customer_service", "value"});
    });
    const engine::Platform platform = engine::platform();
    return customerServiceMode == 1 || (customerServiceMode == 3 && platform == engine::Platform::android) ||
           (customerServiceMode == 4 && platform == engine::Platform::iphone);
}

}  // namespace

void ServerSelectWindow::buildShowItem() {
    StartEffectWindow::buildShowItem();
    SessionState::markLoginWindowOpened();
    SessionState::endConnectionInterruption();
    FightPlayManager::instance().isInFight = false;
    C_GameReported::Instance().reportedData(ReportType::ENTER_SERVER_WIN);

    requests = engine::make<ServerSelectRequests>(
        ServerSelectRequests::ServerCallback(this, &ServerSelectWindow::onSelectedServer));
    entryHandler = engine::make<ServerSelectEntry>();

    const auto enterIcon =
        UICreate::createUIAtlasImage(content, buttonAtlas, "ui_notice_jryx", 0, -256, 259, 51);
    enterIcon->name("enterIcon");
    enterIcon->setDepth(1);
    enterIcon->addClickFuntion({this, &ServerSelectWindow::onServerEnterClick});
    const auto serverNameBg =
        UICreate::createUIAtlasImage(content, buttonAtlas, "ui_notice_dltt", 0, -168, 538, 57);
    serverNameBg->name("serverNameBg");
    serverNameBg->setDepth(1);
    serverNameBg->addClickFuntion({this, &ServerSelectWindow::onServerNameClick});
    serverItem = engine::make<ServerSelectItem>(content);
    serverItem->setLocation(0, -168);
    if (SDKPlatform::ShowAgreement != 0) {
        agreement = engine::make<ServerSelectAgreement>(content);
        agreement->setLocation(-156, -216);
    }
    addSideButtons();
    if (engine::isWindows()) addSkipTutorialButton();
    // Both images are invisible. They load parts of ServerListWindow in advance, so that it appears complete.
    UICreate::createImage(content, "/images/common/ui_common_ecjt08.png", 0, 0, 0, 0)->setEnable(false);
    UICreate::createUIAtlasImage(content, "commonAtlas5", "ui_common_guanbi02", 0, 0, 0, 0)->setEnable(false);

    MsgUtil::callFunc(EventNames::LOGIN_BG_CHANGE,
                      "/images/loading/" + PlayerData::getInstance().phpData.login_bg);
    const auto listen = [this](std::string_view event, void (ServerSelectWindow::*onEvent)(const Value&)) {
        MsgUtil::addEventListener(event, {this, onEvent});
    };
    listen(EventsDefine::LOGIN_BACK_SEVER_SELECTED, &ServerSelectWindow::paltformLoginBack);
    listen(EventsDefine::SELECTE_SERVER, &ServerSelectWindow::onSelectedServer);
    listen(EventsDefine::REQUEST_RECOMMOND_SERVER, &ServerSelectWindow::loadNewRecomServer);
    listen(EventNames::SERVER_ENTER_CLCIK, &ServerSelectWindow::enterChosenServer);
    listen(EventNames::SERVER_SELECT_BACK, &ServerSelectWindow::onServerSelectBack);
    listen(EventNames::ON_HIDE_WINDOWN, &ServerSelectWindow::onHide);
    closeWindow(WindowDefine::StartWindow);
    setOffsetObject(enterIcon);
    if (const auto rig = CameraControl::Instance()) rig->checkLoginCameraRoot();
}

void ServerSelectWindow::doShowData(const Value& data) {
    StartEffectWindow::doShowData(data);
    Version::GetInstance().CheckResVersionNeedUpdate();
    if (!std::exchange(_bLoadServerList, true)) requests->RequestRecommendServer();
}

void ServerSelectWindow::dispose() {
    if (requests) requests->dispose();
    BulletinManager::Instance().cancelRequest();  // a notice that arrives later would cover the game
    if (entryHandler) entryHandler->dispose();
    if (agreement) agreement->dispose();
    StartEffectWindow::dispose();
}

// Choosing and entering a server.

void ServerSelectWindow::showServer(const std::shared_ptr<OneServerData>& server) {
    // The enter button appears where the login button was. If the player tapped that one twice, the second
    // tap mustn't enter the game.
    if (server && !ServerListData::selectServerData) entryHandler->blockEnterButton();
    ServerListData::selectServerData = server;
    serverItem->setData(server);
}

void ServerSelectWindow::onSelectedServer(const Value& server) {
    const auto chosenServer = server.asShared<OneServerData>();
    showServer(chosenServer);
    C_GameReported::Instance().reportedData(ReportType::SELECT_SERVER);
    if (chosenServer)
        C_GameReported::Instance().reportedDataV2(
            ReportedTypeV2::select_server,
            engine::Json::Members{{"server_id", engine::toText(chosenServer->sort)}});
    requests->cancelServerStateRequest();
}

void ServerSelectWindow::loadNewRecomServer(const Value&) {
    entryHandler->cancelLookup();
    showServer(nullptr);
    requests->loadNewRecomServer();
}

void ServerSelectWindow::paltformLoginBack(const Value&) {
    entryHandler->cancelLookup();
    showServer(nullptr);
    closeWindow(WindowDefine::ServerListWindow);  // it shows the servers of the previous account
    checkUserCenterBtnShow();
    requests->paltformLoginBack();
}

void ServerSelectWindow::onServerNameClick(const SceneObject&) {
    requests->RequestServerList();
}

void ServerSelectWindow::onServerEnterClick(const SceneObject&) {
    enterChosenServer({});
}

void ServerSelectWindow::enterChosenServer(const Value&) {
    if (entryHandler->onEnterClick(requests->curSelectServerData(), agreement))
        requests->RequestServerState();
    if (!requests->curSelectServerData()) requests->RequestServerList();
}

// The buttons at the right edge.

void ServerSelectWindow::addSideButtons() {
    addSideButton(buttonAtlas, "ui_notice_qhzh", {this, &ServerSelectWindow::onBackClick});
    if (PlayerData::getInstance().phpData.no_func_open_tips == 0)
        addSideButton(buttonAtlas, "ui_notice_gogao",
                      [](const SceneObject&) { BulletinManager::Instance().bulietinRequest(); });
    checkUserCenterBtnShow();
    if (SDKPlatform::ShowPrivacyBtn)
        addSideButton(buttonAtlas, "ui_notice_dlysicon",
                      [](const SceneObject&) { SDKInterface::OpenPrivacyPolicy(); });
    if (hasCustomerService())
        addSideButton("roleInfoAtlas", "ui_roleinfo_jieda",
                      [](const SceneObject&) { SDKInterface::Instance()->ShowService(); });
    const auto cleanCacheIcon =
        addSideButton(buttonAtlas, "ui_notice_zyxf", {this, &ServerSelectWindow::onCleanCacheClick});
    cleanCacheIcon->setDepth(3);
    cleanCacheIcon->clickScale = false;
}

void ServerSelectWindow::checkUserCenterBtnShow() {
    if (userCenterIcon || SDKInfo::isCanShowAccountCenter != 1) return;
    userCenterIcon = addSideButton(buttonAtlas, "ui_notice_yhzx",
                                   [](const SceneObject&) { SDKInterface::Instance()->OpenUserCenter(); });
}

std::shared_ptr<AtlasImage> ServerSelectWindow::addSideButton(const char* atlasName, const char* sprite,
                                                              const SimpleComponent::ClickFunction& onClick) {
    sideButtons.push_back(UICreate::createUIAtlasImage(content, atlasName, sprite, 0, 0, 0, 0));
    sideButtons.back()->name(sprite);
    sideButtons.back()->setDepth(1);
    sideButtons.back()->addClickFuntion(onClick);
    placeSideButtons();
    return sideButtons.back();
}

void ServerSelectWindow::placeSideButtons() const {
    auto x = static_cast<float>(MainWinDefine::safeHalfWidth() - 69);
    auto y = static_cast<float>(132 - MainWinDefine::V_height / 2);
    for (const auto& button : sideButtons) {
        button->setLocation(x, y);
        y += 84;
    }
}

void ServerSelectWindow::onScreenResize(const Value& argument) {
    StartEffectWindow::onScreenResize(argument);
    placeSideButtons();
}

void ServerSelectWindow::onBackClick(const SceneObject&) {
    onServerSelectBack({});
}

/// Called by the back button of this window and by the phone's back key. If another window is on top, only
/// that window is closed, unless the player is entering a server.
void ServerSelectWindow::onServerSelectBack(const Value&) {
    const WindowMananger& windows = WindowMananger::getInstance();
    const ShownWindow topWindow = windows.getTopWindow();
    const bool isEnteringServer = windows.isWindowShowing(WindowDefine::ActivityIndicatorWindow);
    if (topWindow && topWindow->winName() != winName() && !isEnteringServer)
        return closeWindow(topWindow->winName());
    LuaUtil::relogin();
}

void ServerSelectWindow::onCleanCacheClick(const SceneObject&) {
    const auto doCleanCache = [](const Value&) {
        UrlManager::CleanGameCache(engine::Application::getInstance().persistentDataPath(), true);
    };
    MessageBox{.des = LangDefine::getValue(cleanCacheQuestionTextId),
               .type = MessageBox::question,
               .onSubClick = doCleanCache}
        .open();
}

/// Adds a button for testers, who don't want to play the tutorial each time.
void ServerSelectWindow::addSkipTutorialButton() {
    const auto skipTutorialButton = UICreate::createButton(content, "跳过强制引导", 270, -300, 172, 42);
    skipTutorialButton->addClickFuntion([](const SceneObject&) {
        const LuaManager& scripts = LuaManager::getInstance();
        if (!scripts.getTable("DataCenter")) return;
        scripts.getFuntion("skipBoot").call();
        OperateAlert::show("强制引导已关闭,请点击进入游戏");
    });
}

}  // namespace client
