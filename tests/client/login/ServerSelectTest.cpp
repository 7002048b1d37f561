#include "client/core/TimeTransform.h"
#include "client/login/servers/ServerListData.h"
#include "client/login/servers/ServerSelectEntry.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/PoolConnect.h"
#include "client/ui/controls/TextField.h"
#include "client/ui/windows/ShowWindow.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WinParam.h"
#include "client/update/CWebUpdateResMgr.h"
#include "engine/app/StoredSettings.h"
#include "engine/core/Background.h"
#include "engine/core/Number.h"
#include "tests/client/sdk/PhoneTest.h"

#include <latch>
#include <memory>

namespace client {
namespace {

using engine::Json;
using standin::Fault;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

/// A phone with an SDK, and a centre server that sends `serverListAnswer` as its list of game servers.
class ServerSelectTest : public PhoneTest {
protected:
    ServerSelectTest() {
        CWebUpdateResMgr::getInstance().isUpdateSkipped = true;  // there is no content server
        UrlManager::serverResourcesPath = "http://127.0.0.1:1";
        engine::log::startListening([this](const engine::LogLine& line) {
            for (const std::string_view prefix : {"the player reads: ", "TipsWindow asks: "})
                if (const auto position = line.text.find(prefix); position != line.text.npos)
                    shownTexts.push_back(line.text.substr(position + prefix.size()));
        });
        serverListAnswer.set("code", 1);
        serverListAnswer.set("zone", Json::Members{{"1", "Meadow"}, {"2", "Moor"}});
        serverListAnswer.set("server", Json::List{makeServer("Oak", 1, "oak"), makeServer("Elm", 2, "elm")});
        serverListAnswer.set("user", Json::Members{{"openId", "ch_42"}});
        updateCentreServerAnswer();
        takeSdkCalls();
    }

    static Json makeServer(const std::string& name, int zone, const std::string& flag) {
        return Json::Members{{"name", name},
                             {"zone", zone},
                             {"flag", flag},
                             {"sort", zone * 10},
                             {"sign", "sign of " + flag},
                             {"tick", 2200000000},
                             {"server_addr", "127.0.0.1"},
                             {"status", 1},
                             {"is_create", 1},
                             {"max_online", 100},
                             {"open_time", 5}};
    }
    void updateCentreServerAnswer() { centreServer.serverAnswer(serverListAnswer.write()); }

    /// The SDK reports the player's account, and the server selection opens.
    static void logIn(const std::string& account = "42") {
        ServerConfig::channel = "ch";
        SDKInterface::Instance()->OnMessage(R"(2;{"userId": ")" + account + "\"}");
    }
    void waitForSelectedServer() {
        waitInRealTime([] { return ServerListData::selectServerData != nullptr; });
        runFramesFor(1.05);  // the enter button ignores presses for a second
    }
    /// Runs the game for some seconds of real time, in which the servers can answer.
    void waitSeconds(double seconds) {
        waitInRealTime([&, end = clock.realSeconds() + seconds] { return clock.realSeconds() > end; });
    }
    std::size_t requestCount(const char* path) { return centreServer.webServer().requestCount(path); }
    std::vector<std::string> takeShownTexts() { return std::exchange(shownTexts, {}); }

    /// The form fields of the latest request to the centre server.
    Json latestRequestForm() const { return Json::read(centreServer.receivedForms().back()); }

    template <class Control>
    static Control& findControl(std::string_view name) {
        const ShownWindow window = WindowMananger::getInstance().getShowWindow("ServerSelectWindow");
        if (const auto* cppWindow = dynamic_cast<Window*>(window.operator->()))
            for (const PoolConnect& link : cppWindow->object().collect<PoolConnect>())
                if (link.object().name() == name) return dynamic_cast<Control&>(*link.poolTarget);
        throw std::runtime_error("there is no " + std::string(name));
    }
    static void tap(std::string_view name) { findControl<UIComponent>(name).callUIItemClick(); }
    static std::string shownServerName() { return findControl<TextField>("serverNameTxt").text(); }

    Json serverListAnswer;

private:
    std::vector<std::string> shownTexts;  // the texts of toasts and message boxes
};

TEST_F(ServerSelectTest, theLoginSelectsAServerAndStoresItsSignature) {
    Json elm = makeServer("Elm", 2, "elm");
    elm.set("role_list", Json::List{Json::Members{{"role_name", "Alma"}}});
    serverListAnswer.set("server", Json::List{makeServer("Oak", 1, "oak"), elm});
    serverListAnswer.set("ext", Json::Members{{"access_token", "very-secret"}, {"user_id", 42}});
    serverListAnswer.set("sdk_param", Json::Members{{"a", 1}});
    updateCentreServerAnswer();
    ServerListData::SaveLastLoginInfoToPlayerPrefs("oak", "ch_42");
    logIn();
    waitForSelectedServer();
    EXPECT_EQ(shownServerName(), "Elm");
    EXPECT_EQ(ServerConfig::flag, "sign of elm");
    EXPECT_EQ(ServerConfig::time, "2200000000");
    const Json form = Json::read(centreServer.receivedForms().front());
    EXPECT_EQ(form["server_flag"].toText() + form["account"].toText(), "oakch_42");
    EXPECT_EQ(ServerListData::TryGetLastLoginInfoInPlayerPrefs().write(),
              R"({"server_flag":"elm","account":"ch_42"})");
    const std::string sdkCalls = takeSdkCalls();
    EXPECT_THAT(
        sdkCalls,
        HasSubstr(R"(OnLoginResponse {"access_token":"very-secret","user_id":"42","unique_id":"null"})"));
    EXPECT_THAT(sdkCalls, HasSubstr(R"(initUserInfo {"a":1})"));
    EXPECT_THAT(sdkCalls, HasSubstr(R"(select_server {"server_id":"20"})"));
    EXPECT_THAT(loggedText, Not(HasSubstr("very-secret")));

    MsgUtil::callFunc(EventsDefine::SELECTE_SERVER, nullptr);
    EXPECT_EQ(shownServerName(), "");
    EXPECT_THAT(takeSdkCalls(), Not(HasSubstr("select_server")));
}

TEST_F(ServerSelectTest, theServerListIsRequestedThreeTimesBeforeAnErrorIsShown) {
    centreServer.webServer().failRequests("/single/login", Fault::unavailable, 2);
    logIn();
    waitForSelectedServer();
    EXPECT_EQ(requestCount("/single/login"), 3);
    EXPECT_THAT(takeShownTexts(), IsEmpty());

    centreServer.webServer().failRequests("/single/login", Fault::unavailable);
    logIn("43");
    waitInRealTime(
        [&] { return loggedText.find("请求服务器失败  , 已尝试请求3次后仍失败") != loggedText.npos; });
    EXPECT_THAT(takeShownTexts(), ElementsAre("请求服务器失败  , 已尝试请求3次后仍失败"));
    runFramesFor(2);
    EXPECT_EQ(requestCount("/single/login"), 6);
    EXPECT_EQ(ServerListData::selectServerData, nullptr)
        << "the server of the previous account is still selected";

    centreServer.webServer().stopFailing();
    tap("enterIcon");
    tap("serverNameBg");
    waitForSelectedServer();
    EXPECT_EQ(requestCount("/single/login"), 7)
        << "the player's next press must request the server list once more";

    centreServer.webServer().failRequests("/single/servers", Fault::unavailable);
    tap("serverNameBg");
    waitInRealTime(
        [&] { return loggedText.find("请求服务器列表失败  , 已尝试请求3次后仍失败") != loggedText.npos; });
    EXPECT_EQ(requestCount("/single/servers"), 3);
    EXPECT_FALSE(isWindowShown("ServerListWindow"));
}

TEST_F(ServerSelectTest, thePlayerCanRetryAfterAnUnreadableServerList) {
    logIn();
    waitForSelectedServer();
    const std::string storedLogin = ServerListData::TryGetLastLoginInfoInPlayerPrefs().write();
    std::size_t expectedRequestCount = requestCount("/single/login");
    for (
        const char* invalidAnswer :
        {"<html>", "[]", "", R"({"code":"soon"})", R"({"code":1})",
         R"({"code":1,"zone":{"1":"A"},"server":[{"zone":2,"name":"X","flag":"x"}],"user":{"openId":"ch_42"}})"}) {
        centreServer.serverAnswer(invalidAnswer);
        logIn();
        EXPECT_EQ(shownServerName(), "") << "a new login must begin without a selected server";
        waitInRealTime([&] { return isWindowShown("LoadTipsWindow"); });
        EXPECT_EQ(shownServerName(), "") << invalidAnswer;
        updateCentreServerAnswer();
        EXPECT_TRUE(press(PromptWindow::Button::confirm));
        waitForSelectedServer();
        EXPECT_EQ(requestCount("/single/login"), expectedRequestCount += 2) << invalidAnswer;
        EXPECT_EQ(ServerListData::TryGetLastLoginInfoInPlayerPrefs().write(), storedLogin);
    }
    takeShownTexts();
    centreServer.serverAnswer(R"({"code":7,"msg":"abc"})");
    MsgUtil::callFunc(EventsDefine::REQUEST_RECOMMOND_SERVER);
    waitInRealTime([&] { return loggedText.find("msg:abc") != loggedText.npos; });
    EXPECT_THAT(takeShownTexts(), ElementsAre("错误号：7 , msg:abc"));
    EXPECT_FALSE(isWindowShown("LoadTipsWindow"));
}

TEST_F(ServerSelectTest, answersForAPreviousAccountOrAClosedWindowAreDropped) {
    centreServer.webServer().failRequests("/single/login", Fault::slow, 1);
    logIn("eve");
    waitInRealTime([&] { return requestCount("/single/login") == 1; });
    Json otherAnswer = serverListAnswer;
    otherAnswer.set("server", Json::List{makeServer("Yew", 1, "yew")});
    centreServer.serverAnswer(otherAnswer.write());
    logIn();
    waitForSelectedServer();
    EXPECT_EQ(shownServerName(), "Yew");
    updateCentreServerAnswer();
    EXPECT_THAT(takeSdkCalls(), HasSubstr("select_server"));
    waitSeconds(1.5);
    EXPECT_THAT(takeSdkCalls(), Not(HasSubstr("select_server")))
        << "the late answer for the previous account has selected a server";
    EXPECT_EQ(shownServerName(), "Yew");

    centreServer.webServer().failRequests("", Fault::slow, 1);
    logIn();
    closeWindow("ServerSelectWindow");
    waitSeconds(1.5);
    EXPECT_EQ(ServerListData::selectServerData, nullptr);
    EXPECT_THAT(takeShownTexts(), IsEmpty());
}

TEST_F(ServerSelectTest, theServerStateIsRequestedAgainAfterTheOpeningTime) {
    const auto now = [] { return engine::readNumber<std::int64_t>(TimeTransform::GetUnix()); };
    const auto hasRequestedServerState = [this] {
        return loggedText.find("/single/state") != loggedText.npos;
    };
    const auto logInWithServerOpeningTime = [&](std::int64_t openingTime) {
        Json oak = makeServer("Oak", 1, "oak");
        oak.set("open_time", openingTime);
        serverListAnswer.set("server", Json::List{oak});
        updateCentreServerAnswer();
        logIn();
        waitForSelectedServer();
        waitSeconds(0.5);  // until the request for notices is answered, too
    };
    logInWithServerOpeningTime(now() - 1);
    runFramesFor(62);
    EXPECT_FALSE(hasRequestedServerState()) << "the state of an open server was requested";

    const std::int64_t openingTime = now() + 100;
    logInWithServerOpeningTime(openingTime);
    while (!hasRequestedServerState()) runFramesFor(secondsPerFrame);
    EXPECT_GT(now(), openingTime);
    EXPECT_LE(now(), openingTime + 60);
    waitSeconds(0.5);
    EXPECT_EQ(latestRequestForm()["server_flag"].toText(), "oak");
    loggedText.clear();
    runFramesFor(170);
    EXPECT_FALSE(hasRequestedServerState()) << "the server state was requested again although it is known";

    logInWithServerOpeningTime(now() + 5);
    MsgUtil::callFunc(EventsDefine::SELECTE_SERVER, ServerListData::selectServerData);
    runFramesFor(70);
    EXPECT_FALSE(hasRequestedServerState())
        << "the state was requested although the player has selected the server himself";
}

TEST_F(ServerSelectTest, openingTheServerListReplacesThePreviousAccountsSession) {
    ServerConfig::flag = "session of eve";
    Json emptyAnswer = serverListAnswer;
    emptyAnswer.set("server", Json::List{});
    centreServer.serverAnswer(emptyAnswer.write(), "/single/login");
    logIn();
    waitInRealTime([] { return ServerConfig::userID == "ch_42"; });
    tap("serverNameBg");
    waitInRealTime([&] { return isWindowShown("ServerListWindow"); });
    EXPECT_EQ(ServerConfig::flag + " " + ServerConfig::time, "sign of oak 2200000000");
}

TEST_F(ServerSelectTest, eachPressOpensTheServerListOnlyOnce) {
    logIn();
    waitForSelectedServer();
    serverListAnswer.set("user", nullptr);  // the list of servers is valid, but the player's account isn't
    updateCentreServerAnswer();
    tap("serverNameBg");
    waitInRealTime([&] { return isWindowShown("ServerListWindow"); });
    closeWindow("ServerListWindow");
    waitInRealTime([&] { return loggedText.find("请求服务器列表失败") != loggedText.npos; });
    EXPECT_EQ(requestCount("/single/servers"), 3);
    EXPECT_FALSE(isWindowShown("ServerListWindow"))
        << "the server list has opened again after the player had closed it";

    centreServer.serverAnswer(R"({"msg":"later"})");
    takeShownTexts();
    tap("serverNameBg");
    waitInRealTime([&] { return loggedText.find("later") != loggedText.npos; });
    EXPECT_THAT(takeShownTexts(), ElementsAre("获取服务器列表 错误号：0 , msg:later"));
}

/// Tests the enter button alone. A server is already selected.
class EnterServerTest : public ServerSelectTest {
protected:
    EnterServerTest() {
        engine::network::simulateReachability(engine::network::Reachability::local);
        ServerListData::selectServerData = selectedServer;
        selectedServer->server_addr = "127.0.0.1";
        selectedServer->server_port = servers.gatewayPort();
        SDKPlatform::ShowAgreement = 0;
        // Without this, the client would connect.
        MsgUtil::removeEventListener(EventsDefine::SERVER_PROXY_CONNECT);
        MsgUtil::addEventListener(EventsDefine::SERVER_PROXY_CONNECT,
                                  [this](const engine::Value&) { ++connectCount; });
    }
    ~EnterServerTest() override { entry->dispose(); }

    void waitAndPressEnter() {
        runFramesFor(1.05);
        entry->onEnterClick(serverListData, nullptr);
    }
    /// Runs a hundred frames in which no time passes.
    void runFrames() {
        runFramesUntil([frames = 0]() mutable { return ++frames > 100; });
    }
    void startMinimalScripts() {
        startScripts("DataCenter = {} function addLuaWindow() end function clearLua() end");
    }

    const std::shared_ptr<OneServerData> selectedServer =
        engine::make<OneServerData>(makeServer("Oak", 1, "oak"));
    const std::shared_ptr<ServerListData> serverListData = engine::make<ServerListData>();
    const std::shared_ptr<ServerSelectEntry> entry = engine::make<ServerSelectEntry>();
    int connectCount = 0;
};

TEST_F(EnterServerTest, thePlayerReadsTheFirstReasonWhyHeCannotEnter) {
    ConfigManager::getInstance().getConfig<LangConfigData>("lang")->lanDic[10009] = "{1} wait";
    // At first there are many reasons to keep the player out. Each time he reads one, the test removes it.
    engine::network::simulateReachability(engine::network::Reachability::none);
    ServerListData::selectServerData = nullptr;
    serverListData->isBan = true;
    selectedServer->is_create = 0;
    selectedServer->status = -1;
    selectedServer->text = "opens tomorrow";
    selectedServer->online = selectedServer->max_online = 5;
    GlobalVar::serverOrderCount = 3;
    const auto pressEnter = [&] { entry->onEnterClick(serverListData, nullptr); };

    pressEnter();
    EXPECT_THAT(takeShownTexts(), ElementsAre("10001"));
    engine::network::simulateReachability(engine::network::Reachability::local);
    pressEnter();
    EXPECT_THAT(takeShownTexts(), IsEmpty()) << "no message may appear before the scripts are loaded";

    engine::files::write(folder / "scripts/main.lua",
                         "DataCenter = {} function addLuaWindow() end function clearLua() end");
    const tools::ScriptPack pack = tools::makeScriptPack(folder / "scripts");
    storeResource("/lua/casual.gl", pack.scripts);
    storeResource("/lua/casualDes.gl", pack.index);
    luaManager.init();
    runFramesUntil([this] { return luaManager.lua() != nullptr; });
    ASSERT_FALSE(luaManager.isBind());
    pressEnter();
    EXPECT_THAT(takeShownTexts(), ElementsAre("123611"));
    ServerListData::selectServerData = selectedServer;
    entry->onEnterClick(nullptr, nullptr);
    EXPECT_THAT(takeShownTexts(), ElementsAre("123611"))
        << "the player can't enter before his account is known";
    pressEnter();
    EXPECT_THAT(takeShownTexts(), ElementsAre("10035"));
    EXPECT_THAT(takeSdkCalls(), HasSubstr(R"(enter_fail {"generic_enum":"seal"})"));
    serverListData->isBan = false;
    pressEnter();
    EXPECT_THAT(takeShownTexts(), ElementsAre("100756"));
    selectedServer->is_create = 1;
    pressEnter();
    EXPECT_THAT(takeShownTexts(), ElementsAre("10028"));
    while (!luaManager.isBind()) runFramesFor(secondsPerFrame);

    pressEnter();
    EXPECT_THAT(takeShownTexts(), ElementsAre("10007"));
    EXPECT_THAT(takeSdkCalls(), HasSubstr(R"(enter_fail {"generic_enum":"maintenance"})"));
    pressEnter();
    runFramesFor(0.9);
    pressEnter();
    EXPECT_THAT(takeShownTexts(), IsEmpty()) << "the same message was shown twice within a second";
    selectedServer->status = 0;
    waitAndPressEnter();
    EXPECT_THAT(takeShownTexts(), ElementsAre("opens tomorrow"));
    selectedServer->status = 2;
    waitAndPressEnter();
    EXPECT_THAT(takeShownTexts(), ElementsAre("3 wait"));
    GlobalVar::serverOrderCount = 0;
    waitAndPressEnter();
    EXPECT_THAT(takeShownTexts(), ElementsAre(" wait"));
    EXPECT_EQ(connectCount, 0);
    selectedServer->max_online = 0;
    waitAndPressEnter();
    EXPECT_THAT(takeShownTexts(), IsEmpty());
    EXPECT_EQ(connectCount, 1);
    EXPECT_TRUE(SessionState::isFirstEnterGame);
    EXPECT_EQ(ServerConfig::sign + " " + ServerConfig::serverName, "oak Oak");
    EXPECT_TRUE(isWindowShown("ActivityIndicatorWindow"));
    engine::network::simulateReachability(engine::network::Reachability::none);
    MsgUtil::callFunc(EventsDefine::NETWORK_CHANGE);
    EXPECT_TRUE(isWindowShown("ActivityIndicatorWindow"))
        << "a server on this machine must stay reachable without a network";
    selectedServer->server_addr = "192.0.2.1";
    MsgUtil::callFunc(EventsDefine::NETWORK_CHANGE);
    EXPECT_FALSE(isWindowShown("ActivityIndicatorWindow"));
}

/// Keeps all background threads busy, so that every lookup of an address has to wait.
class SlowDnsServer {
public:
    SlowDnsServer() {
        for (int i = 0; i < 8; ++i)
            engine::background::run([answerLatch = answerLatch] { answerLatch->wait(); });
    }
    ~SlowDnsServer() { answer(); }
    void answer() {
        if (!std::exchange(hasAnswered, true)) answerLatch->count_down();
    }

private:
    // Shared, because the background threads may still use it after this object is destroyed.
    const std::shared_ptr<std::latch> answerLatch = std::make_shared<std::latch>(1);
    bool hasAnswered = false;
};

TEST_F(EnterServerTest, theGameKeepsRunningWhileTheServerAddressIsLookedUp) {
    startMinimalScripts();
    {
        SlowDnsServer dnsServer;
        selectedServer->server_addr =
            "127.1";  // this address has to be looked up, and the result is 127.0.0.1
        waitAndPressEnter();
        EXPECT_TRUE(isWindowShown("ActivityIndicatorWindow"));
        runFramesFor(2);
        waitAndPressEnter();  // scripts can do this even while the player can't press the button
        EXPECT_EQ(connectCount, 0);
        dnsServer.answer();
        runFramesUntil([&] { return connectCount > 0; });
        EXPECT_EQ(ServerConfig::single_server, "127.0.0.1");
        EXPECT_TRUE(SDKInfo::isIPv4);
        runFrames();
        EXPECT_EQ(connectCount, 1) << "the second press must replace the first one";
    }
    SlowDnsServer dnsServer;
    waitAndPressEnter();
    runFramesFor(9);
    EXPECT_THAT(takeShownTexts(), ElementsAre("10001"));
    EXPECT_FALSE(isWindowShown("ActivityIndicatorWindow"));
    waitAndPressEnter();
    entry->cancelLookup();  // happens when the server selection closes
    EXPECT_FALSE(isWindowShown("ActivityIndicatorWindow"));
    dnsServer.answer();
    engine::background::stop();
    runFrames();
    EXPECT_EQ(connectCount, 1);
    EXPECT_THAT(takeShownTexts(), IsEmpty());
}

TEST_F(EnterServerTest, anUnknownServerAddressStartsNoConnection) {
    startMinimalScripts();
    for (const char* address : {"", "no..such..host"}) {
        selectedServer->server_addr = address;
        waitAndPressEnter();
        runFramesUntil([&] { return !isWindowShown("ActivityIndicatorWindow"); });
        EXPECT_THAT(takeShownTexts(), ElementsAre("10001")) << address;
    }
    EXPECT_EQ(connectCount, 0);
}

TEST_F(ServerSelectTest, theAgreementMustBeAcceptedAndItsTextsCanBeRead) {
    startScripts("DataCenter = {} function addLuaWindow() end function clearLua() end");
    SDKPlatform::ShowAgreement = 1;
    std::vector<std::string> openedAgreements;
    std::shared_ptr<TipsData> messageBox;
    MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [&](const engine::Value& window) {
        const auto windowParam = window.asShared<WinParam>();
        if (const auto tips = windowParam->data.asShared<TipsData>()) messageBox = tips;
        if (windowParam->type == "Lua_ShiLingTipsWindow")
            openedAgreements.push_back(windowParam->data.text());
    });
    logIn();
    waitForSelectedServer();
    takeShownTexts();
    tap("enterIcon");
    EXPECT_THAT(takeShownTexts(), ElementsAre("123635"));
    messageBox->onTxtUrlClick("https://elsewhere.example");
    messageBox->onTxtUrlClick("PrivacyAgreement");
    messageBox->onTxtUrlClick("PrivacyAgreement");
    waitInRealTime([&] { return loggedText.find("privacy_agreement_nosdk.txt") != loggedText.npos; });
    waitSeconds(0.3);
    EXPECT_THAT(openedAgreements, IsEmpty()) << "an agreement was shown although its file doesn't exist yet";
    storeResource("/agreement/privacy_agreement_nosdk.txt", "Be kind.");
    storeResource("/agreement/user_agreement_nosdk.txt", "Be fair.");
    messageBox->onTxtUrlClick("PrivacyAgreement");
    waitInRealTime([&] { return !openedAgreements.empty(); });
    messageBox->onTxtUrlClick("UserProtocol");
    waitInRealTime([&] { return openedAgreements.size() > 1; });
    EXPECT_THAT(openedAgreements, ElementsAre("2", "3"));
    EXPECT_EQ(luaManager.getTable("DataCenter").get<std::string>("privacyAgreementStr"), "Be kind.");

    const auto isAgreementStored = [] {
        return engine::StoredSettings::getInstance().getInt("UserPrivacyAuthority") == 1;
    };
    EXPECT_FALSE(isAgreementStored());
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(isAgreementStored());
    tap("privacyAgreementBg");
    EXPECT_FALSE(isAgreementStored());

    // The message box about the agreement stays open when the server selection closes. If the player confirms
    // it then, the controls of the server selection are already back in their pool.
    const auto& agreementCheckBox = findControl<AtlasImage>("privacyAgreementBg");
    const auto keptCheckBox = agreementCheckBox.shared_from_this();
    runFramesFor(1.05);
    tap("enterIcon");
    closeWindow("ServerSelectWindow");
    EXPECT_FALSE(agreementCheckBox.isPoolDispose());
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(isAgreementStored());
    EXPECT_EQ(agreementCheckBox.atlas(), "");
}

TEST_F(ServerSelectTest, aClosedServerStaysSelectedAndItsStateIsRequestedAgain) {
    startScripts("DataCenter = {} function addLuaWindow() end function clearLua() end");
    SDKPlatform::ShowAgreement = 0;
    Json elm = makeServer("Elm", 2, "elm");
    elm.set("role_list", Json::List{Json::Members{{"role_name", "Alma"}}});
    Json oak = makeServer("Oak", 1, "oak");
    oak.set("status", -1);
    serverListAnswer.set("server", Json::List{elm, oak});
    updateCentreServerAnswer();
    logIn();
    waitForSelectedServer();
    MsgUtil::callFunc(EventsDefine::SELECTE_SERVER, engine::make<OneServerData>(oak));
    oak.set("status", 2);
    serverListAnswer.set("server", Json::List{elm, oak});
    updateCentreServerAnswer();
    takeShownTexts();
    tap("enterIcon");
    EXPECT_THAT(takeShownTexts(), ElementsAre("10007"));
    waitInRealTime([] { return ServerListData::selectServerData->status != -1; });
    EXPECT_EQ(ServerListData::selectServerData->name, "Oak")
        << "Oak must stay selected although the player has a role on Elm";
}

TEST_F(ServerSelectTest, theEnterButtonLeadsIntoTheGame) {
    startScripts("DataCenter = {} function addLuaWindow() end function clearLua() end");
    SDKPlatform::ShowAgreement = 0;
    Json oak = makeServer("Oak", 1, "oak");
    oak.set("server_port", servers.gatewayPort());
    serverListAnswer.set("server", Json::List{oak});
    serverListAnswer.set("user", Json::Members{{"openId", "alma"}});
    updateCentreServerAnswer();
    logIn("alma");
    waitForSelectedServer();
    MsgUtil::callFunc(EventNames::SERVER_ENTER_CLCIK);
    runFramesUntil([] { return PlayerData::getInstance().data().roleId == roleIdOfAlma; });
    EXPECT_FALSE(isWindowShown("ServerSelectWindow"));
    EXPECT_FALSE(SessionState::isFirstEnterGame);
}

TEST_F(ServerSelectTest, theBackKeyClosesWindowsAndThenLeadsToTheLogin) {
    logIn();
    waitForSelectedServer();
    for (const char* upperWindow : {"ServerListWindow", "AnnouncementWindow", "TipsWindow"}) {
        openWindow(upperWindow);
        runFramesFor(secondsPerFrame);
        MsgUtil::callFunc(EventNames::SERVER_SELECT_BACK);
        EXPECT_FALSE(isWindowShown(upperWindow));
        EXPECT_TRUE(isWindowShown("ServerSelectWindow")) << upperWindow;
    }
    MsgUtil::callFunc(EventNames::SERVER_SELECT_BACK);
    runFramesFor(1);
    EXPECT_FALSE(isWindowShown("ServerSelectWindow"));
    EXPECT_TRUE(isWindowShown("StartWindow"));
}

}  // namespace
}  // namespace client
