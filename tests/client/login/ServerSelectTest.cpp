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

/// A phone with an SDK, and a centre server that sends `answer` as its list of game servers.
class ServerSelectTest : public PhoneTest {
protected:
    ServerSelectTest() {
        CWebUpdateResMgr::getInstance().isUpdateSkipped = true;  // there is no content server
        UrlManager::serverResourcesPath = "http://127.0.0.1:1";
        engine::log::listen([this](const engine::LogLine& line) {
            for (const std::string_view said : {"the player reads: ", "TipsWindow asks: "})
                if (const auto at = line.text.find(said); at != line.text.npos)
                    told.push_back(line.text.substr(at + said.size()));
        });
        answer.set("code", 1);
        answer.set("zone", Json::Members{{"1", "Meadow"}, {"2", "Moor"}});
        answer.set("server", Json::List{server("Oak", 1, "oak"), server("Elm", 2, "elm")});
        answer.set("user", Json::Members{{"openId", "ch_42"}});
        updateCentreServerAnswer();
        asked();
    }

    static Json server(const std::string& name, int zone, const std::string& flag) {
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
    void updateCentreServerAnswer() { centre.serverAnswer(answer.write()); }

    /// The SDK reports the player's account, and the server selection opens.
    static void logIn(const std::string& account = "42") {
        ServerConfig::channel = "ch";
        SDKInterface::Instance()->OnMessage(R"(2;{"userId": ")" + account + "\"}");
    }
    void waitForSelectedServer() {
        wait([] { return ServerListData::selectServerData != nullptr; });
        play(1.05);  // the enter button ignores presses for a second
    }
    /// Runs the game for some seconds of real time, in which the servers can answer.
    void waitSeconds(double seconds) {
        wait([&, end = clock.realSeconds() + seconds] { return clock.realSeconds() > end; });
    }
    std::size_t count(const char* path) { return centre.web().count(path); }
    std::vector<std::string> takeShownTexts() { return std::exchange(told, {}); }

    /// The form fields of the latest request to the centre server.
    Json latestRequestForm() const { return Json::read(centre.forms().back()); }

    template <class Control>
    static Control& findControl(std::string_view name) {
        const ShownWindow window = WindowMananger::getInstance().getShowWindow("ServerSelectWindow");
        if (const auto* owner = dynamic_cast<Window*>(window.operator->()))
            for (const PoolConnect& link : owner->object().collect<PoolConnect>())
                if (link.object().name() == name) return dynamic_cast<Control&>(*link.poolTarget);
        throw std::runtime_error("there is no " + std::string(name));
    }
    static void tap(std::string_view name) { findControl<UIComponent>(name).callUIItemClick(); }
    static std::string shownServerName() { return findControl<TextField>("serverNameTxt").text(); }

    Json answer;

private:
    std::vector<std::string> told;  // the texts of toasts and message boxes
};

TEST_F(ServerSelectTest, theLoginSelectsAServerAndStoresItsSignature) {
    Json elm = server("Elm", 2, "elm");
    elm.set("role_list", Json::List{Json::Members{{"role_name", "Alma"}}});
    answer.set("server", Json::List{server("Oak", 1, "oak"), elm});
    answer.set("ext", Json::Members{{"access_token", "very-secret"}, {"user_id", 42}});
    answer.set("sdk_param", Json::Members{{"a", 1}});
    updateCentreServerAnswer();
    ServerListData::SaveLastLoginInfoToPlayerPrefs("oak", "ch_42");
    logIn();
    waitForSelectedServer();
    EXPECT_EQ(shownServerName(), "Elm");
    EXPECT_EQ(ServerConfig::flag, "sign of elm");
    EXPECT_EQ(ServerConfig::time, "2200000000");
    const Json form = Json::read(centre.forms().front());
    EXPECT_EQ(form["server_flag"].toText() + form["account"].toText(), "oakch_42");
    EXPECT_EQ(ServerListData::TryGetLastLoginInfoInPlayerPrefs().write(),
              R"({"server_flag":"elm","account":"ch_42"})");
    const std::string calls = asked();
    EXPECT_THAT(
        calls,
        HasSubstr(R"(OnLoginResponse {"access_token":"very-secret","user_id":"42","unique_id":"null"})"));
    EXPECT_THAT(calls, HasSubstr(R"(initUserInfo {"a":1})"));
    EXPECT_THAT(calls, HasSubstr(R"(select_server {"server_id":"20"})"));
    EXPECT_THAT(logged, Not(HasSubstr("very-secret")));

    MsgUtil::callFunc(EventsDefine::SELECTE_SERVER, nullptr);
    EXPECT_EQ(shownServerName(), "");
    EXPECT_THAT(asked(), Not(HasSubstr("select_server")));
}

TEST_F(ServerSelectTest, theServerListIsRequestedThreeTimesBeforeAnErrorIsShown) {
    centre.web().fail("/single/login", Fault::unavailable, 2);
    logIn();
    waitForSelectedServer();
    EXPECT_EQ(count("/single/login"), 3);
    EXPECT_THAT(takeShownTexts(), IsEmpty());

    centre.web().fail("/single/login", Fault::unavailable);
    logIn("43");
    wait([&] { return logged.find("请求服务器失败  , 已尝试请求3次后仍失败") != logged.npos; });
    EXPECT_THAT(takeShownTexts(), ElementsAre("请求服务器失败  , 已尝试请求3次后仍失败"));
    play(2);
    EXPECT_EQ(count("/single/login"), 6);
    EXPECT_EQ(ServerListData::selectServerData, nullptr) << "it was that of somebody else";

    centre.web().stopFailing();
    tap("enterIcon");
    tap("serverNameBg");
    waitForSelectedServer();
    EXPECT_EQ(count("/single/login"), 7) << "who presses again is let in";

    centre.web().fail("/single/servers", Fault::unavailable);
    tap("serverNameBg");
    wait([&] { return logged.find("请求服务器列表失败  , 已尝试请求3次后仍失败") != logged.npos; });
    EXPECT_EQ(count("/single/servers"), 3);
    EXPECT_FALSE(shows("ServerListWindow"));
}

TEST_F(ServerSelectTest, thePlayerCanRetryAfterAnUnreadableServerList) {
    logIn();
    waitForSelectedServer();
    const std::string stored = ServerListData::TryGetLastLoginInfoInPlayerPrefs().write();
    std::size_t asked = count("/single/login");
    for (
        const char* garbage :
        {"<html>", "[]", "", R"({"code":"soon"})", R"({"code":1})",
         R"({"code":1,"zone":{"1":"A"},"server":[{"zone":2,"name":"X","flag":"x"}],"user":{"openId":"ch_42"}})"}) {
        centre.serverAnswer(garbage);
        logIn();
        EXPECT_EQ(shownServerName(), "") << "the new login begins with no server";
        wait([&] { return shows("LoadTipsWindow"); });
        EXPECT_EQ(shownServerName(), "") << garbage;
        updateCentreServerAnswer();
        EXPECT_TRUE(press(PromptWindow::Button::confirm));
        waitForSelectedServer();
        EXPECT_EQ(count("/single/login"), asked += 2) << garbage;
        EXPECT_EQ(ServerListData::TryGetLastLoginInfoInPlayerPrefs().write(), stored);
    }
    takeShownTexts();
    centre.serverAnswer(R"({"code":7,"msg":"abc"})");
    MsgUtil::callFunc(EventsDefine::REQUEST_RECOMMOND_SERVER);
    wait([&] { return logged.find("msg:abc") != logged.npos; });
    EXPECT_THAT(takeShownTexts(), ElementsAre("错误号：7 , msg:abc"));
    EXPECT_FALSE(shows("LoadTipsWindow"));
}

TEST_F(ServerSelectTest, answersForAPreviousAccountOrAClosedWindowAreDropped) {
    centre.web().fail("/single/login", Fault::slow, 1);
    logIn("eve");
    wait([&] { return count("/single/login") == 1; });
    Json other = answer;
    other.set("server", Json::List{server("Yew", 1, "yew")});
    centre.serverAnswer(other.write());
    logIn();
    waitForSelectedServer();
    EXPECT_EQ(shownServerName(), "Yew");
    updateCentreServerAnswer();
    EXPECT_THAT(asked(), HasSubstr("select_server"));
    waitSeconds(1.5);
    EXPECT_THAT(asked(), Not(HasSubstr("select_server"))) << "the slow answer was meant for eve";
    EXPECT_EQ(shownServerName(), "Yew");

    centre.web().fail("", Fault::slow, 1);
    logIn();
    closeWindow("ServerSelectWindow");
    waitSeconds(1.5);
    EXPECT_EQ(ServerListData::selectServerData, nullptr);
    EXPECT_THAT(takeShownTexts(), IsEmpty());
}

TEST_F(ServerSelectTest, theServerStateIsRequestedAgainAfterTheOpeningTime) {
    const auto now = [] { return engine::readNumber<std::int64_t>(TimeTransform::GetUnix()); };
    const auto hasRequestedServerState = [this] { return logged.find("/single/state") != logged.npos; };
    const auto logInWithServerOpeningTime = [&](std::int64_t opening) {
        Json oak = server("Oak", 1, "oak");
        oak.set("open_time", opening);
        answer.set("server", Json::List{oak});
        updateCentreServerAnswer();
        logIn();
        waitForSelectedServer();
        waitSeconds(0.5);  // until the request for notices is answered, too
    };
    logInWithServerOpeningTime(now() - 1);
    play(62);
    EXPECT_FALSE(hasRequestedServerState()) << "it is open";

    const std::int64_t opening = now() + 100;
    logInWithServerOpeningTime(opening);
    while (!hasRequestedServerState()) play(step);
    EXPECT_GT(now(), opening);
    EXPECT_LE(now(), opening + 60);
    waitSeconds(0.5);
    EXPECT_EQ(latestRequestForm()["server_flag"].toText(), "oak");
    logged.clear();
    play(170);
    EXPECT_FALSE(hasRequestedServerState()) << "the answer has told all";

    logInWithServerOpeningTime(now() + 5);
    MsgUtil::callFunc(EventsDefine::SELECTE_SERVER, ServerListData::selectServerData);
    play(70);
    EXPECT_FALSE(hasRequestedServerState()) << "the player has chosen by himself";
}

TEST_F(ServerSelectTest, openingTheServerListReplacesThePreviousAccountsSession) {
    ServerConfig::flag = "session of eve";
    Json nothing = answer;
    nothing.set("server", Json::List{});
    centre.serverAnswer(nothing.write(), "/single/login");
    logIn();
    wait([] { return ServerConfig::userID == "ch_42"; });
    tap("serverNameBg");
    wait([&] { return shows("ServerListWindow"); });
    EXPECT_EQ(ServerConfig::flag + " " + ServerConfig::time, "sign of oak 2200000000");
}

TEST_F(ServerSelectTest, eachPressOpensTheServerListOnlyOnce) {
    logIn();
    waitForSelectedServer();
    answer.set("user", nullptr);  // the list of servers is valid, but the player's account isn't
    updateCentreServerAnswer();
    tap("serverNameBg");
    wait([&] { return shows("ServerListWindow"); });
    closeWindow("ServerListWindow");
    wait([&] { return logged.find("请求服务器列表失败") != logged.npos; });
    EXPECT_EQ(count("/single/servers"), 3);
    EXPECT_FALSE(shows("ServerListWindow")) << "the player has closed it";

    centre.serverAnswer(R"({"msg":"later"})");
    takeShownTexts();
    tap("serverNameBg");
    wait([&] { return logged.find("later") != logged.npos; });
    EXPECT_THAT(takeShownTexts(), ElementsAre("获取服务器列表 错误号：0 , msg:later"));
}

/// Tests the enter button alone. A server is already selected.
class EnterServerTest : public ServerSelectTest {
protected:
    EnterServerTest() {
        engine::network::simulateReachability(engine::network::Reachability::local);
        ServerListData::selectServerData = chosen;
        chosen->server_addr = "127.0.0.1";
        chosen->server_port = servers.gatewayPort();
        SDKPlatform::ShowAgreement = 0;
        // Without this, the client would connect.
        MsgUtil::removeEventListener(EventsDefine::SERVER_PROXY_CONNECT);
        MsgUtil::addEventListener(EventsDefine::SERVER_PROXY_CONNECT,
                                  [this](const engine::Value&) { ++connects; });
    }
    ~EnterServerTest() override { entry->dispose(); }

    void enter() {
        play(1.05);
        entry->onEnterClick(account, nullptr);
    }
    /// Runs a hundred frames in which no time passes.
    void runFrames() {
        runFramesUntil([frames = 0]() mutable { return ++frames > 100; });
    }
    void startMinimalScripts() {
        startScripts("DataCenter = {} function addLuaWindow() end function clearLua() end");
    }

    const std::shared_ptr<OneServerData> chosen = engine::make<OneServerData>(server("Oak", 1, "oak"));
    const std::shared_ptr<ServerListData> account = engine::make<ServerListData>();
    const std::shared_ptr<ServerSelectEntry> entry = engine::make<ServerSelectEntry>();
    int connects = 0;
};

TEST_F(EnterServerTest, thePlayerReadsTheFirstReasonWhyHeCannotEnter) {
    ConfigManager::getInstance().getConfig<LangConfigData>("lang")->lanDic[10009] = "{1} wait";
    // At first there are many reasons to keep the player out. Each time he reads one, the test removes it.
    engine::network::simulateReachability(engine::network::Reachability::none);
    ServerListData::selectServerData = nullptr;
    account->isBan = true;
    chosen->is_create = 0;
    chosen->status = -1;
    chosen->text = "opens tomorrow";
    chosen->online = chosen->max_online = 5;
    GlobalVar::serverOrderCount = 3;
    const auto press = [&] { entry->onEnterClick(account, nullptr); };

    press();
    EXPECT_THAT(takeShownTexts(), ElementsAre("10001"));
    engine::network::simulateReachability(engine::network::Reachability::local);
    press();
    EXPECT_THAT(takeShownTexts(), IsEmpty()) << "the scripts aren't there";

    engine::files::write(folder / "scripts/main.lua",
                         "DataCenter = {} function addLuaWindow() end function clearLua() end");
    const tools::ScriptPack pack = tools::makeScriptPack(folder / "scripts");
    store("/lua/casual.gl", pack.scripts);
    store("/lua/casualDes.gl", pack.index);
    scripts.init();
    runFramesUntil([this] { return scripts.lua() != nullptr; });
    ASSERT_FALSE(scripts.isBind());
    press();
    EXPECT_THAT(takeShownTexts(), ElementsAre("123611"));
    ServerListData::selectServerData = chosen;
    entry->onEnterClick(nullptr, nullptr);
    EXPECT_THAT(takeShownTexts(), ElementsAre("123611")) << "nobody knows yet who plays";
    press();
    EXPECT_THAT(takeShownTexts(), ElementsAre("10035"));
    EXPECT_THAT(asked(), HasSubstr(R"(enter_fail {"generic_enum":"seal"})"));
    account->isBan = false;
    press();
    EXPECT_THAT(takeShownTexts(), ElementsAre("100756"));
    chosen->is_create = 1;
    press();
    EXPECT_THAT(takeShownTexts(), ElementsAre("10028"));
    while (!scripts.isBind()) play(step);

    press();
    EXPECT_THAT(takeShownTexts(), ElementsAre("10007"));
    EXPECT_THAT(asked(), HasSubstr(R"(enter_fail {"generic_enum":"maintenance"})"));
    press();
    play(0.9);
    press();
    EXPECT_THAT(takeShownTexts(), IsEmpty()) << "an impatient player isn't told twice";
    chosen->status = 0;
    enter();
    EXPECT_THAT(takeShownTexts(), ElementsAre("opens tomorrow"));
    chosen->status = 2;
    enter();
    EXPECT_THAT(takeShownTexts(), ElementsAre("3 wait"));
    GlobalVar::serverOrderCount = 0;
    enter();
    EXPECT_THAT(takeShownTexts(), ElementsAre(" wait"));
    EXPECT_EQ(connects, 0);
    chosen->max_online = 0;
    enter();
    EXPECT_THAT(takeShownTexts(), IsEmpty());
    EXPECT_EQ(connects, 1);
    EXPECT_TRUE(SessionState::isFirstEnterGame);
    EXPECT_EQ(ServerConfig::sign + " " + ServerConfig::serverName, "oak Oak");
    EXPECT_TRUE(shows("ActivityIndicatorWindow"));
    engine::network::simulateReachability(engine::network::Reachability::none);
    MsgUtil::callFunc(EventsDefine::NETWORK_CHANGE);
    EXPECT_TRUE(shows("ActivityIndicatorWindow")) << "the server is on this machine";
    chosen->server_addr = "192.0.2.1";
    MsgUtil::callFunc(EventsDefine::NETWORK_CHANGE);
    EXPECT_FALSE(shows("ActivityIndicatorWindow"));
}

/// Keeps all background threads busy, so that every lookup of an address has to wait.
class SlowDnsServer {
public:
    SlowDnsServer() {
        for (int i = 0; i < 8; ++i) engine::background::run([answered = answered] { answered->wait(); });
    }
    ~SlowDnsServer() { answer(); }
    void answer() {
        if (!std::exchange(hasAnswered, true)) answered->count_down();
    }

private:
    // Shared, because the background threads may still use it after this object is destroyed.
    const std::shared_ptr<std::latch> answered = std::make_shared<std::latch>(1);
    bool hasAnswered = false;
};

TEST_F(EnterServerTest, theGameKeepsRunningWhileTheServerAddressIsLookedUp) {
    startMinimalScripts();
    {
        SlowDnsServer names;
        chosen->server_addr = "127.1";  // this address has to be looked up, and the result is 127.0.0.1
        enter();
        EXPECT_TRUE(shows("ActivityIndicatorWindow"));
        play(2);
        enter();  // scripts can do this even while the player can't press the button
        EXPECT_EQ(connects, 0);
        names.answer();
        runFramesUntil([&] { return connects > 0; });
        EXPECT_EQ(ServerConfig::single_server, "127.0.0.1");
        EXPECT_TRUE(SDKInfo::isIPv4);
        runFrames();
        EXPECT_EQ(connects, 1) << "the first press was replaced";
    }
    SlowDnsServer names;
    enter();
    play(9);
    EXPECT_THAT(takeShownTexts(), ElementsAre("10001"));
    EXPECT_FALSE(shows("ActivityIndicatorWindow"));
    enter();
    entry->stop();  // happens when the server selection closes
    EXPECT_FALSE(shows("ActivityIndicatorWindow"));
    names.answer();
    engine::background::stop();
    runFrames();
    EXPECT_EQ(connects, 1);
    EXPECT_THAT(takeShownTexts(), IsEmpty());
}

TEST_F(EnterServerTest, anUnknownServerAddressStartsNoConnection) {
    startMinimalScripts();
    for (const char* name : {"", "no..such..host"}) {
        chosen->server_addr = name;
        enter();
        runFramesUntil([&] { return !shows("ActivityIndicatorWindow"); });
        EXPECT_THAT(takeShownTexts(), ElementsAre("10001")) << name;
    }
    EXPECT_EQ(connects, 0);
}

TEST_F(ServerSelectTest, theAgreementMustBeAcceptedAndItsTextsCanBeRead) {
    startScripts("DataCenter = {} function addLuaWindow() end function clearLua() end");
    SDKPlatform::ShowAgreement = 1;
    std::vector<std::string> opened;
    std::shared_ptr<TipsData> box;
    MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [&](const engine::Value& window) {
        const auto wish = window.asShared<WinParam>();
        if (const auto tips = wish->data.asShared<TipsData>()) box = tips;
        if (wish->type == "Lua_ShiLingTipsWindow") opened.push_back(wish->data.text());
    });
    logIn();
    waitForSelectedServer();
    takeShownTexts();
    tap("enterIcon");
    EXPECT_THAT(takeShownTexts(), ElementsAre("123635"));
    box->onTxtUrlClick("https://elsewhere.example");
    box->onTxtUrlClick("PrivacyAgreement");
    box->onTxtUrlClick("PrivacyAgreement");
    wait([&] { return logged.find("privacy_agreement_nosdk.txt") != logged.npos; });
    waitSeconds(0.3);
    EXPECT_THAT(opened, IsEmpty()) << "there is none yet";
    store("/agreement/privacy_agreement_nosdk.txt", "Be kind.");
    store("/agreement/user_agreement_nosdk.txt", "Be fair.");
    box->onTxtUrlClick("PrivacyAgreement");
    wait([&] { return !opened.empty(); });
    box->onTxtUrlClick("UserProtocol");
    wait([&] { return opened.size() > 1; });
    EXPECT_THAT(opened, ElementsAre("2", "3"));
    EXPECT_EQ(scripts.getTable("DataCenter").get<std::string>("privacyAgreementStr"), "Be kind.");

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
    const auto& tick = findControl<AtlasImage>("privacyAgreementBg");
    const auto kept = tick.shared_from_this();
    play(1.05);
    tap("enterIcon");
    closeWindow("ServerSelectWindow");
    EXPECT_FALSE(tick.isPoolDispose());
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(isAgreementStored());
    EXPECT_EQ(tick.atlas(), "");
}

TEST_F(ServerSelectTest, aClosedServerStaysSelectedAndItsStateIsRequestedAgain) {
    startScripts("DataCenter = {} function addLuaWindow() end function clearLua() end");
    SDKPlatform::ShowAgreement = 0;
    Json elm = server("Elm", 2, "elm");
    elm.set("role_list", Json::List{Json::Members{{"role_name", "Alma"}}});
    Json oak = server("Oak", 1, "oak");
    oak.set("status", -1);
    answer.set("server", Json::List{elm, oak});
    updateCentreServerAnswer();
    logIn();
    waitForSelectedServer();
    MsgUtil::callFunc(EventsDefine::SELECTE_SERVER, engine::make<OneServerData>(oak));
    oak.set("status", 2);
    answer.set("server", Json::List{elm, oak});
    updateCentreServerAnswer();
    takeShownTexts();
    tap("enterIcon");
    EXPECT_THAT(takeShownTexts(), ElementsAre("10007"));
    wait([] { return ServerListData::selectServerData->status != -1; });
    EXPECT_EQ(ServerListData::selectServerData->name, "Oak") << "though she has a role on Elm";
}

TEST_F(ServerSelectTest, theEnterButtonLeadsIntoTheGame) {
    startScripts("DataCenter = {} function addLuaWindow() end function clearLua() end");
    SDKPlatform::ShowAgreement = 0;
    Json oak = server("Oak", 1, "oak");
    oak.set("server_port", servers.gatewayPort());
    answer.set("server", Json::List{oak});
    answer.set("user", Json::Members{{"openId", "alma"}});
    updateCentreServerAnswer();
    logIn("alma");
    waitForSelectedServer();
    MsgUtil::callFunc(EventNames::SERVER_ENTER_CLCIK);
    runFramesUntil([] { return PlayerData::getInstance().data().roleId == roleIdOfAlma; });
    EXPECT_FALSE(shows("ServerSelectWindow"));
    EXPECT_FALSE(SessionState::isFirstEnterGame);
}

TEST_F(ServerSelectTest, theBackKeyClosesWindowsAndThenLeadsToTheLogin) {
    logIn();
    waitForSelectedServer();
    for (const char* above : {"ServerListWindow", "AnnouncementWindow", "TipsWindow"}) {
        openWindow(above);
        play(step);
        MsgUtil::callFunc(EventNames::SERVER_SELECT_BACK);
        EXPECT_FALSE(shows(above));
        EXPECT_TRUE(shows("ServerSelectWindow")) << above;
    }
    MsgUtil::callFunc(EventNames::SERVER_SELECT_BACK);
    play(1);
    EXPECT_FALSE(shows("ServerSelectWindow"));
    EXPECT_TRUE(shows("StartWindow"));
}

}  // namespace
}  // namespace client
