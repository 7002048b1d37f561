#include "client/proto/ProtobufNet.h"
#include "client/proto/messages/Proto80101001.h"
#include "client/sdk/C_GameReported.h"
#include "client/sdk/RoleUtil.h"
#include "client/sdk/SignatureUtil.h"
#include "client/ui/windows/ShowWindow.h"
#include "engine/core/Gzip.h"
#include "engine/input/Input.h"
#include "tests/client/sdk/PhoneTest.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

TEST_F(PhoneTest, sdkCallsReachJavaOnlyIfTheChannelHasAnSdk) {
    takeSdkCalls();
    const std::pair<const char*, const char*> cases[]{{R"({"Platform": "channel05"})", "Login null\n"},
                                                      {R"({"Platform": "nosdk"})", ""},
                                                      {R"({"Platform": "NoSdk"})", ""},
                                                      {R"({"Platform": null})", ""},
                                                      {"{}", ""},
                                                      {"[1]", ""},
                                                      {"", ""},
                                                      {"{\"Platform\": \"channel05\"", ""}};
    for (const auto& [settings, expectedCalls] : cases) {
        SDKInterface::SdkConfig(settings);
        SDKInterface::Login();
        EXPECT_EQ(takeSdkCalls(), expectedCalls) << settings;
    }
    selectChannel(channel05);
    engine::platform(engine::Platform::windowsPlayer);
    SDKInterface::Login();
    EXPECT_EQ(takeSdkCalls(), "") << "the client called the SDK on a desktop";
}

TEST_F(PhoneTest, scriptsCanCallEveryFunctionOfTheSdk) {
    startScripts("");
    PlayerData::getInstance().data().fighting = 4711;
    takeSdkCalls();
    const std::pair<const char*, const char*> cases[]{
        {"SDKInterface.Login('a')", "Login a"},
        {"SDKInterface.LoginOut()", "LoginOut"},
        {"SDKInterface.comPelLoginOut()", "loginout"},
        {"SDKInterface.ShowCenter()", "ShowCenter"},
        {"SDKInterface.Instance:OpenUserCenter()", "OpenUserCenter"},
        {"SDKInterface.Instance:ShowService()", "ShowService"},
        {"SDKInterface.OpenPrivacyPolicy()", "OpenPrivacyPolicy"},
        {"SDKInterface.Exit()", "Exit 4711"},
        {"SDKInterface.ShieldPush(true)", "ShieldPush True"},
        {"SDKInterface.NightPushEnable(false)", "NightPushEnable False"},
        {"SDKInterface.PopupDialog('Rain', 'Stay in')", "PopupDialog Rain Stay in"},
        {"SDKInterface.copyToClipboard('x')", "setClipboard x"},
        {"SDKInterface.onBeginSpeaking()", "onBeginSpeaking"},
        {"SDKInterface.onStopSpeaking()", "onStopSpeaking"},
        {"SDKInterface.Instance:showShareDialog()", "showShareDialog"},
        {"SDKInterface.OpenAlbum()", "OpenAlbum"},
        {"SDKInterface.GetDeviceNotchHigh()", "GetScreenHight"},
        {"SDKInterface.SubmitGiftCode('g5')", "submitGiftCode g5"},
        {"SDKInterface.SubmitGiftCode('')", ""},
        {"SDKInterface.Instance:RenewRoleName('Ada')", "RenewRoleName Ada"},
        {"LuaUtil.setValue(131, 'Ada')", "RenewRoleName Ada"},
        {"SDKInterface.onVipLevelUp(3)", "VipLevelUp 3"},
        {"SDKInterface.onNewbieGuide()", "NewbieGuide"},
        {"SDKInterface.onGoldArrive(60)", "GoldArrive 60"},
        {"SDKInterface.onEnterGame()", "EnterGame"},
        {"SDKInterface.SubmitUserOnlineTime(30, 600)", "UserOnlinTime 30|600"},
        {"SDKInterface.AcceptTaskMission(101)", "AcceptTaskMission 101"},
        {"SDKInterface.SubmitTaskMission('101')", "SubmitTaskMission 101"},
        {"SDKInterface.UseItem('2', 5001)", "UseItem 2 5001"},
        {"SDKInterface.BuyItem('2', 5001)", "BuyItem 2 5001"},
        {"SDKInterface.GetGold('60')", "GetGold 60"},
        {"SDKInterface.Instance:OnLoginResponse('t', 'null', 'u')",
         R"(OnLoginResponse {"access_token":"t","user_id":"null","unique_id":"u"})"},
        {"SDKInterface.Instance:initUserInfo('{\"a\": 1}')", "initUserInfo {\"a\": 1}"},
        {"SDKInterface.PointOut('{}')", "Pay {}"},
        {"SDKInterface.Instance:PointOut('{}')", "Pay {}"},
        {"SDKInterface.Instance:SendRechargeCallbackToSDK('o9', 0.99, 'moon', 60, 160)",
         R"(RechargeCallbackToSDK {"money":0.99,"good_name":"moon","amount":60,"balance":160,"roleLevel":0,)"
         R"("vipType":-1,"ext":"o9|s1"})"},
        {"SDKInterface.CallChannelFunc('wave')", "wave"},
        {"SDKInterface.Instance:CallChannelFunc('wave')", "wave"},
        {"SDKInterface.CallSDKInterface('wave', {1, 'x'})", "wave 1 x"},
        {"SDKInterface.submitOrdinaryEventsData('e')", "submitOrdinaryEventsData e null"},
        {"C_GameReported.Instance:reportedDataV2FromLua(ReportedTypeV2.enter_dungeon, {'x'})",
         R"(submitOrdinaryEventsData enter_dungeon {"1":"x"})"},
        {"C_GameReported.Instance:reportedDataV2FromLua(99)", "submitOrdinaryEventsData 99 null"},
        {"assert(SDKInterface.stringAppend('_', {'a', 2}) == 'a_2' and SDKInterface.Print(1) == nil)", ""},
        {"assert(SDKInterface.Instance:stringAppend('_', {'a', 2}) == 'a_2')", ""},
        {"SDKInterface.Instance:writeServerSignToLog() SDKInterface.Instance:RemoveServerLog()", ""}};
    javaStandIn.setAnswer(javaStandIn.activityClassName, "Pay",
                          [](auto&, const auto&) { return engine::Value(); });
    for (const auto& [script, expectedCall] : cases) {
        luaManager.lua()->runCode(script, "test");
        EXPECT_EQ(takeSdkCalls(), *expectedCall ? std::string(expectedCall) + "\n" : "") << script;
    }
}

TEST_F(PhoneTest, theGameContinuesIfTheSdkLacksAFunction) {
    const auto throwJavaError = [](auto&, const auto&) -> engine::Value {
        throw engine::JavaError("no such method");
    };
    for (const char* method : {"OpenAlbum", "EnterGame", "ShowCenter", "submitOrdinaryEventsData"})
        javaStandIn.setAnswer(javaStandIn.activityClassName, method, throwJavaError);
    SDKInterface::OpenAlbum();
    SDKInterface::onEnterGame();
    C_GameReported::Instance().reportedDataV2(ReportedTypeV2::enter_game);
    EXPECT_THROW(SDKInterface::ShowCenter(), engine::JavaError)
        << "the player called this function, so its error must be reported";
}

TEST_F(PhoneTest, theBackKeyAsksTheSdkToQuitOrLogOut) {
    takeSdkCalls();
    const auto pressKey = [&](engine::Key key) {
        engine::Input::getInstance().reportKey(key);
        runFramesFor(secondsPerFrame);
    };
    pressKey(engine::Key::escape);
    pressKey(engine::Key::escape);
    EXPECT_EQ(takeSdkCalls(), "Exit 0\n") << "Android may report one press several times";
    runFramesFor(1);
    openWindow("ServerSelectWindow");
    pressKey(engine::Key::home);
    EXPECT_EQ(takeSdkCalls(), "LoginOut\n")
        << "the key must lead from the server selection back to the login";
    EXPECT_THAT(notifications, ElementsAre("SERVER_SELECT_BACK"));
}

TEST_F(PhoneTest, theRecordedSpeechIsReturnedCompressed) {
    EXPECT_EQ(SDKInterface::GetAudioByte(), std::nullopt);
    const std::string& persistentFolder = engine::Application::getInstance().persistentDataPath();
    engine::files::write(persistentFolder + "/msc/iat.wav", "RIFF");
    EXPECT_EQ(engine::gunzip(SDKInterface::GetAudioByte()->data), "RIFF");
}

TEST_F(PhoneTest, aPurchaseByAScriptIsOrderedAndPaidThroughTheSdk) {
    startScripts("function buy() SDKInterface.Instance:PointOut(60, 0.99) end");
    SDKInterface::Login();
    waitInRealTime(
        [] { return ServerConfig::userID == "channel05_player"; });  // the name from the centre server
    PlayerData::getInstance().data().roleId = roleIdOfAlma;
    takeSdkCalls();
    call("buy");
    waitInRealTime([&] { return loggedText.find("pays for order") != loggedText.npos; });
    EXPECT_EQ(takeSdkCalls(),
              R"(Pay {"error":"","orderId":"1","myParam":"0.99 s1|7 60 星辰","userId":"channel05_player"})"
              "\n");
    EXPECT_THAT(
        centreServer.receivedForms().back(),
        HasSubstr(R"("ext":"s1|7|channel05_player|9007199254740993","money":0.99,"money_type":1,"conf_id":1,)"
                  R"("gold_num":60,"gold_name":"星辰","zoneId":12,)"));
    EXPECT_THAT(centreServer.receivedForms().back(), HasSubstr(R"("server_name":"S3-Blue")"));
}

TEST_F(PhoneTest, withoutAnSdkAPurchaseIsPaidAtTheCentreServer) {
    selectChannel(nosdk);
    ServerConfig::sign = "s1&market=9";  // the identifier of a game server may contain such characters
    takeSdkCalls();
    SDKInterface::Instance()->PointOut(60, 6);
    waitInRealTime([&] { return centreServer.webServer().requestCount("/single/charge/package/7") == 1; });
    runFramesFor(1);
    EXPECT_EQ(takeSdkCalls(), "");
    EXPECT_THAT(loggedText, HasSubstr("?extends=1|s1%26market%3D9\n"));
}

TEST_F(PhoneTest, theSdkIsntAskedToPayARefusedOrder) {
    takeSdkCalls();
    centreServer.refuseOrders("the shop is closed");
    SDKInterface::Instance()->PointOut(60, 6);
    waitInRealTime([&] { return loggedText.find("no order: the shop is closed") != loggedText.npos; });
    centreServer.webServer().failRequests("/single/callback", standin::Fault::captivePortalPage, 1);
    SDKInterface::Instance()->PointOut(60, 6);
    waitInRealTime([&] { return loggedText.find("no order: the answer") != loggedText.npos; });
    centreServer.webServer().failRequests("/single/callback", standin::Fault::unavailable, 1);
    SDKInterface::Instance()->PointOut(60, 6);
    waitInRealTime([&] { return loggedText.find("请求订单错误: ") != loggedText.npos; });
    EXPECT_EQ(takeSdkCalls(), "");
}

TEST_F(PhoneTest, anOrderIsCancelledIfAnotherPlayerLogsInMeanwhile) {
    SDKInterface::Instance()->PointOut(60, 6);
    ServerConfig::userID = "eve";  // another player logs in before the order arrives
    takeSdkCalls();
    waitInRealTime([&] { return loggedText.find("no order: the player has changed") != loggedText.npos; });
    EXPECT_EQ(takeSdkCalls(), "");
}

TEST_F(PhoneTest, aLatePaymentIsReportedForTheServerOfThePurchase) {
    const std::string address = "http://" + centreServer.webServer().host() + "/paid?order=5";
    SDKInterface::writeServerSignToLog();
    ServerConfig::sign = "s2";
    SDKInterface::Instance()->SendMsgToPhp(address);
    EXPECT_EQ(SDKInterface::zorUrl, address + "&serverFlag=s1&market=7");
    expectedClientErrors.assign(2, "/paid: only POST is served");  // the centre server knows no such page
    waitInRealTime([&] { return !centreServer.clientErrors().empty(); });
    runFramesFor(1);
    SDKInterface::Instance()->SendMsgToPhp(address);
    EXPECT_EQ(SDKInterface::zorUrl, address + "&serverFlag=s1&market=7")
        << "the first report has failed, so the second must name the same server";
    waitInRealTime([&] { return centreServer.clientErrors().size() == 2; });
}

TEST_F(PhoneTest, eachSdkChannelGetsTheRoleDataInItsOwnFormat) {
    PlayerData& player = PlayerData::getInstance();
    RoleData& role = player.data();
    role.roleId = 123;
    role.nickname("S3 Aria");
    role.lvl = 35;
    role.moneyData->setMoneyNum(216500001, 600);
    player.vipData().viplv = 4;
    player.vipData().vipType = 2;
    role.league_name = "Red Moon";
    role.league_id = 77;
    role.firstRechargeAmount = 6;
    role.totalRechargeAmount = 36;
    role.fighting = 4711;
    ServerConfig::center_server = "centre";
    SDKInterface::CreateRoleTime = "1700000000";
    takeSdkCalls();
    const std::pair<SDKPlatformType, const char*> cases[]{
        {channel01, "123 Aria 35 12 S3-Blue 600 2 Red-Moon 1700000000 4711"},
        {channel02, "123 Aria 35 12 S3-Blue 600 4 Red-Moon 1700000000 centre 4711"},
        {channel05, "123 Aria 35 12 S3-Blue 600 4 Red-Moon 1700000000 centre 6 36 4711"},
        {channel20, "123 Aria 35 12 S3-Blue 600 4 Red-Moon 1700000000 centre 6 36 4711"},
        {channel27, "123 Aria 35 12 S3-Blue 600 4 Red-Moon 77 1700000000 4711"},
        {ios, "123 Aria 35 12 S3-Blue 600 4 Red-Moon 1700000000 centre 4711"}};
    for (const auto& [channel, expectedReport] : cases) {
        SDKPlatform::CUR_PLATFORM = channel;
        SDKInterface::UpdatePlayerInfo();
        EXPECT_EQ(takeSdkCalls(), std::string("UpdatePlayerInfo ") + expectedReport + "\n");
    }
    role.league_name.clear();
    role.nickname("Aria");
    SDKPlatform::CUR_PLATFORM = channel01;
    SDKInterface::IsCreateRole = true;
    SDKInterface::UpdatePlayerInfo();
    const std::string report = "123 Aria 35 12 S3-Blue 600 2 105310 1700000000 4711\n";
    EXPECT_EQ(takeSdkCalls(), "CreateRole " + report + "UpdatePlayerInfo " + report);
    SDKInterface::UpdatePlayerInfo();
    EXPECT_EQ(takeSdkCalls(), "UpdatePlayerInfo " + report) << "the creation of the role was reported twice";

    SDKInterface::UpdateLevel(36);
    SDKPlatform::CUR_PLATFORM = channel20;
    SDKInterface::UpdateLevel(37);
    SDKInterface::ServerLogin();
    SDKPlatform::CUR_PLATFORM = channel27;
    SDKInterface::ServerLogin();
    EXPECT_EQ(takeSdkCalls(), "UpdateLevel 36 4711\nUpdateLevel 37 6 36 4711\nServerLogin 12 S3-Blue\n");
    EXPECT_EQ(role.lvl, 37);
}

TEST_F(PhoneTest, theRoleIsReportedEvenIfTheCentreServerFails) {
    std::int64_t& roleId = PlayerData::getInstance().data().roleId = roleIdOfAlma;
    const std::string storedCreationTime = SDKInterface::CreateRoleTime;
    const auto requestRoleReport = [&] {
        takeSdkCalls();
        RoleUtil::GetRoleCTime(roleId);
        std::string calls;
        waitInRealTime([&] { return !(calls = takeSdkCalls()).empty(); });
        return calls;
    };
    centreServer.webServer().failRequests("/connector/client", standin::Fault::captivePortalPage, 1);
    EXPECT_THAT(requestRoleReport(), HasSubstr(storedCreationTime));
    centreServer.webServer().failRequests("/connector/client", standin::Fault::unavailable, 1);
    EXPECT_THAT(requestRoleReport(), HasSubstr(storedCreationTime));
    EXPECT_THAT(requestRoleReport(), HasSubstr("1700000000"));
    EXPECT_THAT(centreServer.receivedForms().back(),
                HasSubstr(R"({"func":"roleCreateTime","server":"s1","role_id":9007199254740993,)"));

    roleId = 5;
    centreServer.webServer().failRequests("/connector/client", standin::Fault::unavailable, 1);
    EXPECT_THAT(requestRoleReport(), Not(HasSubstr("1700000000")))
        << "the report has the creation time of another role";

    roleId = roleIdOfAlma;
    RoleUtil::GetRoleCTime(roleIdOfAlma);
    const std::size_t logPosition = loggedText.size();
    PlayerData::getInstance().dispose();  // the player leaves the game
    waitInRealTime([&] { return loggedText.find("GetTimeComplete", logPosition) != loggedText.npos; });
    EXPECT_EQ(takeSdkCalls(), "");
}

TEST_F(PhoneTest, enteringTheGameReportsTheRoleOnce) {
    startScripts("");
    SDKInterface::Login();
    waitInRealTime([] { return ServerConfig::userID == "channel05_player"; });
    ServerConfig::userID = "alma";  // this account exists on the game servers
    takeSdkCalls();
    chooseServer();
    MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
    std::string calls;
    waitInRealTime([&] { return (calls += takeSdkCalls()).find("UpdatePlayerInfo") != calls.npos; });
    runFramesFor(5);
    calls += takeSdkCalls();
    EXPECT_THAT(calls, HasSubstr("UpdatePlayerInfo 9007199254740993 Alma "));
    EXPECT_EQ(calls.find("UpdatePlayerInfo"), calls.rfind("UpdatePlayerInfo"));

    Proto80101001 newRoleMessage;
    newRoleMessage.id = roleIdOfAlma;
    newRoleMessage.is_new = 1;
    servers.push(80101001, ProtobufNet::Serialize(newRoleMessage));
    runFramesUntil([] { return PlayerData::getInstance().data().nickname().empty(); });
    SDKInterface::UpdatePlayerInfo();
    EXPECT_THAT(takeSdkCalls(), Not(HasSubstr("CreateRole")));
}

TEST_F(PhoneTest, deviceDataIsSentToTheCentreServer) {
    const C_GameReported& reports = C_GameReported::Instance();
    SDKInterface& sdkInterface = *SDKInterface::Instance();
    SDKInfo::MACAddress.clear();
    reports.reportedData(ReportType::OPEN_LOGIN);
    reports.reportedData(ReportType::SDK_INIT_BEGIN);
    for (const char* deviceData : {"no json", "[1]", "{}", R"({"location": null})", R"({"location": "here"})",
                                   R"({"location": 103})", R"({"location": "102", "x": [1]})"})
        sdkInterface.SendPhoneData(deviceData);
    waitInRealTime([&] { return centreServer.receivedForms().size() == 2; });
    runFramesFor(1);
    const std::vector<std::string> forms = centreServer.receivedForms();
    ASSERT_EQ(forms.size(), 2u);
    EXPECT_THAT(forms, testing::Contains(R"({"location":"102","x":[1],"func":"device","gzencode":1})"));
    EXPECT_THAT(forms, testing::Contains(testing::AllOf(HasSubstr(R"("#account_id":1000000001)"),
                                                        Not(HasSubstr(R"("mac")")))));
}

TEST_F(PhoneTest, theTextModerationServerAcceptsTheClientsRequests) {
    Deployment& deployment = Deployment::getInstance();
    deployment.moderationAddress = "http://" + centreServer.webServer().host() + "/v4/text/check";
    deployment.moderationKey = "0123456789abcdef0123456789abcdef";
    centreServer.moderationKey(deployment.moderationKey);
    PlayerData::getInstance().data().nickname("Ärger & Söhne");
    for (const char* text : {"hello 你好+%", "a forbidden word"}) {
        SignatureUtil::Instance().CheckContent(3, text);
        waitInRealTime([&] { return !notifications.empty(); });
        EXPECT_THAT(takeNotifications(), ElementsAre(*text == 'h' ? "Text_Check_Pass0" : "Text_Check_Pass2"));
    }
    EXPECT_THAT(loggedText, Not(HasSubstr(deployment.moderationKey)));

    standin::WebServer faultyServer(0, [](const standin::Request&) { return standin::Answer{200, "null"}; });
    deployment.moderationAddress = "http://" + faultyServer.host() + "/v4/text/check";
    SignatureUtil::Instance().CheckContent(3, "hello");
    waitInRealTime([&] { return loggedText.find("(the text moderation)") != loggedText.npos; });
    EXPECT_THAT(notifications, testing::IsEmpty());
    EXPECT_THAT(loggedText, Not(HasSubstr("the player reads"))) << "the player saw a message without a text";
}

}  // namespace
}  // namespace client
