#include "client/config/tables/ErrorCodeConfigData.h"
#include "client/config/tables/RoleConfigData.h"
#include "client/core/ContainerUtil.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/net/ByteCode.h"
#include "client/proto/ProtoClass.h"
#include "client/proto/ProtobufNet.h"
#include "client/proto/messages/Proto50100001.h"
#include "client/proto/messages/Proto50100003.h"
#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/PoolConnect.h"
#include "client/ui/controls/TextInput.h"
#include "client/ui/windows/ShowWindow.h"
#include "engine/ui/Label.h"
#include "tests/client/net/GameServerTest.h"

namespace client {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

/// Does the work of the game's scripts: opens the window for a new role if the account has no role, and
/// enters the game with each new role.
class RolesTest : public GameServerTest {
protected:
    RolesTest() {
        const auto errors = engine::make<ErrorCodeConfigData>();
        errors->configs = {{1020, "taken"}};
        ConfigManager::getInstance().configs["error"] = errors;
        onReply<Proto50100001>([](const Proto50100001& reply) {
            if (reply.role_list.empty()) openWindow("CreateRoleWindow");
        });
        onReply<Proto50100003>([](const Proto50100003& reply) {
            MsgUtil::callFunc(EventsDefine::START_LOGIN_GAME, reply.role_id);
        });
        MsgUtil::addEventListener(EventsDefine::START_LOGIN_GAME, [this](const engine::Value& role) {
            enteredRoleIds.push_back(*role.asInt64());
        });
    }

    void logIn() {
        chooseServer();
        MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
    }
    /// Logs in without a role, and waits until the window for a new role shows its first random name.
    void logInWithoutRole() {
        servers.removeRoles();
        logIn();
        runFramesUntil([&] { return isWindowShown("CreateRoleWindow"); });
        runFramesFor(secondsPerFrame);  // builds the window
        runFramesUntil([&] { return !shownRoleName().empty(); });
    }
    void requestTwoRolesBeforeTheAnswer() {
        servers.setFaults({.isSilent = true});
        tap("CreateRoleWindow", "btnStart");
        runFramesFor(4);
        servers.setFaults({});
        nameInput().text("Ottilie");
        tap("CreateRoleWindow", "btnStart");
    }
    static const std::string& currentRoleName() { return PlayerData::getInstance().data().nickname(); }

    engine::SceneObject& window(const char* windowName) const {
        const ShownWindow shownWindow = windows.getShowWindow(windowName);
        auto* const cppWindow = dynamic_cast<Window*>(shownWindow.operator->());
        if (!cppWindow) throw std::runtime_error(std::string(windowName) + " isn't open");
        return cppWindow->object();
    }
    /// All texts in the window with this name, including hidden ones.
    std::vector<std::string> texts(const char* windowName) const {
        std::vector<std::string> labelTexts;
        for (const engine::Label& label : window(windowName).collect<engine::Label>(everything))
            if (!label.text().empty()) labelTexts.push_back(label.text());
        return labelTexts;
    }
    /// The image that shows this sprite or has this name. If there are several, `n` is the index.
    std::shared_ptr<AtlasImage> image(const char* windowName, std::string_view spriteOrName,
                                      int n = 0) const {
        for (const PoolConnect& link : window(windowName).collect<PoolConnect>(everything))
            if (const auto candidate = std::dynamic_pointer_cast<AtlasImage>(link.poolTarget))
                if ((candidate->spiteName() == spriteOrName || candidate->name() == spriteOrName) && n-- == 0)
                    return candidate;
        throw std::runtime_error(fmt::format("{} has no {}", windowName, spriteOrName));
    }
    void tap(const char* windowName, std::string_view spriteOrName, int n = 0) const {
        image(windowName, spriteOrName, n)->callUIItemClick();
    }

    TextInput& nameInput() const {
        for (const PoolConnect& link : window("CreateRoleWindow").collect<PoolConnect>(everything))
            if (auto* const textInput = dynamic_cast<TextInput*>(link.poolTarget.get())) return *textInput;
        throw std::runtime_error("there is no input");
    }
    std::string shownRoleName() const { return nameInput().text(); }
    int timesShown(const std::string& text) {
        engine::log::deliverPendingLines();
        int times = 0;
        for (std::size_t position = 0;
             (position = loggedText.find("the player reads: " + text, position)) != loggedText.npos;
             ++position)
            ++times;
        return times;
    }

    std::vector<std::int64_t> enteredRoleIds;

private:
    /// Includes hidden objects, because the window for a new role is hidden until its stage is loaded.
    static constexpr auto everything = engine::SearchScope::liveAndHidden;

    template <class Message>
    void onReply(std::function<void(const Message&)> handleReply) {
        const std::string event = Message::protoClass.name + std::string_view("Proto").size();
        MsgUtil::addEventListener(event, [handleReply](const engine::Value& packet) {
            if (ByteCode::of(packet)->getErrorCode() == 0)
                handleReply(*ProtobufNet::unSerialize<Message>(ByteCode::of(packet)->getBody()));
        });
    }
};

TEST_F(RolesTest, aNewRoleEntersTheGameAndIsStoredByTheServer) {
    logInWithoutRole();
    const std::string knightName = shownRoleName();
    tap("CreateRoleWindow", "createRoleBtn_normal");
    runFramesUntil([&] { return shownRoleName() != knightName; });
    nameInput().text("Ottilie");
    tap("CreateRoleWindow", "btnStart");
    tap("CreateRoleWindow", "btnStart");
    runFramesUntil([] { return currentRoleName() == "Ottilie"; });
    EXPECT_EQ(PlayerData::getInstance().data().career, 2);

    MsgUtil::callFunc(EventsDefine::RELOGIN);
    EXPECT_FALSE(isWindowShown("CreateRoleWindow"));
    logIn();
    runFramesUntil([] { return currentRoleName() == "Ottilie"; });
    EXPECT_EQ(enteredRoleIds.size(), 2u);
}

TEST_F(RolesTest, roleCreationEndsIfTheServerStaysSilent) {
    logInWithoutRole();
    servers.setFaults({.isSilent = true});
    const double startTime = clock.realSeconds();
    while (!isWindowShown("TipsWindow") && clock.realSeconds() < startTime + 20) {
        tap("CreateRoleWindow", "btnStart");  // the player keeps pressing the button
        runFramesFor(1);
    }
    EXPECT_THAT(loggedText, HasSubstr("TipsWindow asks: 10001"));
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(isWindowShown("StartWindow"));
}

TEST_F(RolesTest, noSecondRoleIsCreatedWhileTheFirstEntersTheGame) {
    logInWithoutRole();
    servers.setFaults({.sendsNoRoleData = true});
    tap("CreateRoleWindow", "btnStart");
    runFramesUntil([this] { return !enteredRoleIds.empty(); });
    const double startTime = clock.realSeconds();
    while (!isWindowShown("TipsWindow") && clock.realSeconds() < startTime + 30) {
        tap("CreateRoleWindow", "btnStart");  // the player keeps pressing the button
        runFramesFor(1);
    }
    EXPECT_EQ(timesShown("taken"), 0);
    EXPECT_THAT(loggedText, HasSubstr("TipsWindow asks: 10001"));
}

TEST_F(RolesTest, aSecondRoleIsNotRequestedBeforeTheFirstAnswer) {
    logInWithoutRole();
    requestTwoRolesBeforeTheAnswer();
    runFramesFor(3);
    EXPECT_TRUE(enteredRoleIds.empty());
    runFramesFor(2);
    EXPECT_THAT(loggedText, HasSubstr("TipsWindow asks: 10001"));
}

TEST_F(RolesTest, playersInTheGameRequestOneNewRoleAtATime) {
    logIn();
    runFramesUntil([] { return currentRoleName() == "Alma"; });
    openWindow("CreateRoleWindow");
    runFramesFor(secondsPerFrame);
    runFramesUntil([&] { return !shownRoleName().empty(); });
    requestTwoRolesBeforeTheAnswer();
    runFramesFor(5);
    EXPECT_EQ(enteredRoleIds.size(), 1u) << "a second role has entered the game";
    EXPECT_THAT(loggedText, HasSubstr("TipsWindow asks: 10001"));
}

TEST_F(RolesTest, noTimeoutMessageAppearsWhileScriptsHandleANewRole) {
    startScripts(R"(
        function addLuaWindow() end
        local keeper, heard = {classname = "keeper"}, 0
        function keeper:hear() heard = heard + 1 end
        function keep() LuaUtil.addLuaMsg(50100003, keeper, keeper.hear, true) end
        function answers() return heard end
    )");
    logInWithoutRole();
    call("keep");
    servers.giveRole("somebody", "Otto", 1, 1);
    int answerCount = 0;
    for (const char* name : {"Otto", "Ottilie", "Otta"}) {  // the name "Otto" is already taken
        nameInput().text(name);
        tap("CreateRoleWindow", "btnStart");
        ++answerCount;
        runFramesUntil([&] { return call<int>("answers") == answerCount; });
        runFramesFor(20);  // longer than the client waits for an answer
    }
    EXPECT_FALSE(isWindowShown("TipsWindow"));
}

TEST_F(RolesTest, roleCreationContinuesAfterEachLostConnection) {
    logInWithoutRole();
    for (int breakNumber = 1; breakNumber <= 2; ++breakNumber) {
        runFramesFor(11);  // the player thinks of a name
        servers.closeConnections(standin::GameServers::End::closed);
        runFramesUntil([this] { return isWindowShown("ReconnectingWindow") || isWindowShown("TipsWindow"); });
        ASSERT_FALSE(isWindowShown("TipsWindow"))
            << "the client has stopped reconnecting after lost connection " << breakNumber;
        while (SessionState::reconnect() == 1) runFramesFor(secondsPerFrame);
        const std::string previousName = shownRoleName();
        tap("CreateRoleWindow", "btnRandom");
        // The server sends the random name after the client has logged in again.
        runFramesUntil([&] { return shownRoleName() != previousName; });
    }
    const std::string chosenName = shownRoleName();
    tap("CreateRoleWindow", "btnStart");
    runFramesUntil([&] { return currentRoleName() == chosenName; });
}

TEST_F(RolesTest, heartbeatsContinueWhileThePlayerRequestsRandomNames) {
    logIn();
    runFramesUntil([] { return currentRoleName() == "Alma"; });
    int receivedNameCount = 0;
    MsgUtil::addEventListener(EventsDefine::BACK_RANDOM_NAME,
                              [&](const engine::Value&) { ++receivedNameCount; });
    const int previousHeartbeatCount = servers.heartbeatCount();
    for (int requestNumber = 1; requestNumber <= 10; ++requestNumber) {
        runFramesFor(3);
        MsgUtil::callFunc(EventsDefine::GET_RANDOM_NAME, 1);
        runFramesUntil([&] { return receivedNameCount == requestNumber; });
    }
    EXPECT_GE(servers.heartbeatCount() - previousHeartbeatCount, 2);
}

TEST_F(RolesTest, onlyValidRoleNamesAreSentToTheServer) {
    const auto forbiddenWords = engine::make<RoleConfigData>();
    forbiddenWords->list = {"admin"};
    ConfigManager::getInstance().configs["roleName"] = forbiddenWords;
    logInWithoutRole();
    servers.giveRole("somebody", "twelve12long", 1, 1);
    servers.giveRole("somebody", "一二三四五龥", 1, 1);
    servers.giveRole("somebody", "ab", 1, 1);
    const struct {
        const char* typedName;
        const char* acceptedName;
        const char* expectedMessage;
    } cases[]{{"", "", "123619"},
              {" -_!？龦é😀", "", "123619"},
              {"twelve12longer", "twelve12long", "taken"},
              {"一二三四五龥", "一二三四五龥", "taken"},
              {"一二三四五六七", "一二三四五六七", "123620"},
              {"一二三四五六admin", "一二三四五六admin", "123620"},
              {"xadminx", "xadminx", "123621"},
              {"a b\\", "ab", "taken"}};
    for (const auto& [typedName, acceptedName, expectedMessage] : cases) {
        runFramesFor(3);
        loggedText.clear();
        nameInput().text(typedName);
        EXPECT_EQ(shownRoleName(), acceptedName);
        tap("CreateRoleWindow", "btnStart");
        runFramesUntil([&] { return timesShown(expectedMessage) == 1; });
        EXPECT_EQ(timesShown(""), 1) << typedName;
        EXPECT_EQ(shownRoleName(), acceptedName) << "the refused name must stay in the input field";
    }
}

TEST_F(RolesTest, aNewRoleIsRequestedAtMostEveryThreeSeconds) {
    logInWithoutRole();
    servers.giveRole("somebody", "Otto", 1, 1);
    nameInput().text("Otto");
    for (int i = 0; i < 3; ++i) tap("CreateRoleWindow", "btnStart");
    runFramesUntil([&] { return timesShown("taken") == 1; });
    runFramesFor(2.8);
    tap("CreateRoleWindow", "btnStart");
    runFramesFor(0.3);
    tap("CreateRoleWindow", "btnStart");
    runFramesUntil([&] { return timesShown("taken") == 2; });

    nameInput().text("Otto2");
    runFramesFor(3.1);
    tap("CreateRoleWindow", "btnStart");
    runFramesUntil([] { return currentRoleName() == "Otto2"; });
    EXPECT_EQ(timesShown("taken"), 2);
}

TEST_F(RolesTest, eachCareerHasItsOwnPictureAndDescriptionAndNames) {
    GlobalVar::serverDefaultCareer = 3;
    logInWithoutRole();
    const auto isSpriteShown = [&](const char* sprite) {
        return image("CreateRoleWindow", sprite)->isActive();
    };
    EXPECT_TRUE(isSpriteShown("createRole_selected_1") && isSpriteShown("createRole_normal_2") &&
                isSpriteShown("createRoleDesc_1"));
    EXPECT_THAT(texts("CreateRoleWindow"), Contains("123615"));

    std::vector<std::string> genders;
    MsgUtil::addEventListener(EventsDefine::GET_RANDOM_NAME,
                              [&](const engine::Value& gender) { genders.push_back(gender.text()); });
    tap("CreateRoleWindow", "createRoleBtn_selected");
    EXPECT_TRUE(genders.empty()) << "pressing the selected career must not request a name";
    tap("CreateRoleWindow", "createRoleBtn_normal");
    tap("CreateRoleWindow", "btnRandom");
    EXPECT_THAT(genders, testing::ElementsAre("2", "2"));
    EXPECT_TRUE(isSpriteShown("createRole_normal_1") && isSpriteShown("createRole_selected_2") &&
                isSpriteShown("createRoleName_2"));
    EXPECT_THAT(texts("CreateRoleWindow"), Contains("123616"));

    ConfigManager::getInstance().getConfig<LangConfigData>("lang")->lanDic[123615] = "";
    tap("CreateRoleWindow", "createRoleBtn_normal");
    EXPECT_FALSE(isSpriteShown("createRoleDescBg"));
}

TEST_F(RolesTest, aLateRandomNameDoesNotAppearInTheNextWindow) {
    logInWithoutRole();
    tap("CreateRoleWindow", "btnRandom");
    nameInput().text("Otto");
    runFramesUntil([&] { return shownRoleName() != "Otto"; });

    tap("CreateRoleWindow", "btnRandom");
    tap("CreateRoleWindow", "btnBack");
    MsgUtil::callFunc(EventsDefine::BACK_RANDOM_NAME, "Late");
    runFramesFor(0.1);
    logInWithoutRole();
    EXPECT_NE(shownRoleName(), "Late");
}

TEST_F(RolesTest, theBackButtonOfRoleCreationLeadsToTheLogin) {
    for (const auto platform : {engine::Platform::android, engine::Platform::windowsPlayer})
        for (const bool goesBackByScript : {false, true}) {
            engine::platform(platform);
            logInWithoutRole();
            if (goesBackByScript)
                MsgUtil::callFunc(EventNames::CREATE_ROLE_BACK);
            else
                tap("CreateRoleWindow", "btnBack");
            EXPECT_FALSE(isWindowShown("CreateRoleWindow"));
            EXPECT_TRUE(isWindowShown("StartWindow"));
            EXPECT_FALSE(connections.getConnection(Connection::MAIN_SOCKET)->isConnect());
        }
}

TEST_F(RolesTest, thePlayerReturnsToTheLoginIfHisNewRoleCannotEnterTheGame) {
    logInWithoutRole();
    servers.setFaults({.enterGameError = -7});
    MsgUtil::callFunc(EventsDefine::START_LOGIN_GAME, roleIdOfAlma);  // as scripts do with a new role
    runFramesUntil([&] { return isWindowShown("TipsWindow"); });
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(isWindowShown("StartWindow"));
}

TEST_F(RolesTest, thePlayerSelectsOneOfHisRolesOrCreatesAnother) {
    startScripts(R"(
        function addLuaWindow() end
        local function open(roles)
            MsgUtil.callFunc(EventsDefine.WIN_SHOW_HIDE, WinParam("SelectRoleWindow", WinParam.ACTION_OPEN, roles))
        end
        function openRoles() open(GlobalVar.serverRoleData) end
        function openAsDecoded() open {{role_id = "#9007199254740995", name = "Ada", level = 1, career = 2}} end
    )");
    servers.giveRole("alma", "Otto", 2, 31);
    servers.setFaults({.enterGameError = -1});
    call("openAsDecoded");
    runFramesFor(secondsPerFrame);
    logIn();
    runFramesUntil([&] { return enteredRoleIds.size() == 1; });
    ASSERT_EQ(GlobalVar::serverRoleData->size(), 2u);
    EXPECT_THAT(texts("SelectRoleWindow"), Contains("Ada"));
    tap("SelectRoleWindow", "btnStart");
    EXPECT_EQ(enteredRoleIds.back(), roleIdOfAlma + 2);
    runFramesFor(3);
    enteredRoleIds.clear();
    call("openRoles");
    const auto shownTexts = texts("SelectRoleWindow");
    for (const char* text : {"Alma", "Lv.7", "Otto", "Lv.31", "123615"})
        EXPECT_THAT(shownTexts, Contains(text));

    tap("SelectRoleWindow", "createRole_selectbg");  // this role is selected already
    tap("SelectRoleWindow", "createRole_selectbg", 1);
    EXPECT_THAT(texts("SelectRoleWindow"), Contains("123616"));
    tap("SelectRoleWindow", "btnStart");
    tap("SelectRoleWindow", "btnStart");
    EXPECT_THAT(enteredRoleIds, testing::ElementsAre(roleIdOfAlma + 1));

    tap("SelectRoleWindow", "createRoleBtn_normal", 1);  // the third slot has no role yet
    EXPECT_FALSE(isWindowShown("SelectRoleWindow"));
    runFramesFor(secondsPerFrame);
    tap("CreateRoleWindow", "btnBack");
    EXPECT_FALSE(isWindowShown("CreateRoleWindow"));
    runFramesFor(secondsPerFrame);
    EXPECT_THAT(texts("SelectRoleWindow"), Contains("Otto"));

    servers.setFaults({});
    tap("SelectRoleWindow", "btnStart");
    runFramesUntil([] { return currentRoleName() == "Alma"; });
    runFramesFor(2);  // the windows stay until the loading screen hides them
    EXPECT_FALSE(isWindowShown("SelectRoleWindow")) << "the role selection still covers the game";
}

}  // namespace
}  // namespace client
