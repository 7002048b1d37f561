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
        on<Proto50100001>([](const Proto50100001& reply) {
            if (reply.role_list.empty()) openWindow("CreateRoleWindow");
        });
        on<Proto50100003>([](const Proto50100003& reply) {
            MsgUtil::callFunc(EventsDefine::START_LOGIN_GAME, reply.role_id);
        });
        MsgUtil::addEventListener(EventsDefine::START_LOGIN_GAME,
                                  [this](const engine::Value& role) { entered.push_back(*role.asInt64()); });
    }

    void logIn() {
        chooseServer();
        MsgUtil::callFunc(EventsDefine::SERVER_PROXY_CONNECT);
    }
    /// Logs in without a role, and waits until the window for a new role shows its first random name.
    void logInWithoutRole() {
        servers.removeRoles();
        logIn();
        runFramesUntil([&] { return shows("CreateRoleWindow"); });
        play(step);  // builds the window
        runFramesUntil([&] { return !name().empty(); });
    }
    void requestTwoRolesBeforeTheAnswer() {
        servers.faults({.isSilent = true});
        tap("CreateRoleWindow", "btnStart");
        play(4);
        servers.faults({});
        input().text("Ottilie");
        tap("CreateRoleWindow", "btnStart");
    }
    static const std::string& currentRoleName() { return PlayerData::getInstance().data().nickname(); }

    engine::SceneObject& window(const char* title) const {
        const ShownWindow shown = windows.getShowWindow(title);
        auto* const owner = dynamic_cast<Window*>(shown.operator->());
        if (!owner) throw std::runtime_error(std::string(title) + " isn't open");
        return owner->object();
    }
    /// All texts in the window with this title, including hidden ones.
    std::vector<std::string> texts(const char* title) const {
        std::vector<std::string> found;
        for (const engine::Label& label : window(title).collect<engine::Label>(everything))
            if (!label.text().empty()) found.push_back(label.text());
        return found;
    }
    /// The image that shows this sprite or has this name. If there are several, `n` is the index.
    std::shared_ptr<AtlasImage> image(const char* title, std::string_view which, int n = 0) const {
        for (const PoolConnect& link : window(title).collect<PoolConnect>(everything))
            if (const auto found = std::dynamic_pointer_cast<AtlasImage>(link.poolTarget))
                if ((found->spiteName() == which || found->name() == which) && n-- == 0) return found;
        throw std::runtime_error(fmt::format("{} has no {}", title, which));
    }
    void tap(const char* title, std::string_view which, int n = 0) const {
        image(title, which, n)->callUIItemClick();
    }

    TextInput& input() const {
        for (const PoolConnect& link : window("CreateRoleWindow").collect<PoolConnect>(everything))
            if (auto* const found = dynamic_cast<TextInput*>(link.poolTarget.get())) return *found;
        throw std::runtime_error("there is no input");
    }
    std::string name() const { return input().text(); }
    int timesShown(const std::string& text) {
        engine::log::deliver();
        int times = 0;
        for (std::size_t at = 0; (at = logged.find("the player reads: " + text, at)) != logged.npos; ++at)
            ++times;
        return times;
    }

    std::vector<std::int64_t> entered;

private:
    /// Includes hidden objects, because the window for a new role is hidden until its stage is loaded.
    static constexpr auto everything = engine::Take::liveAndHidden;

    template <class Message>
    void on(std::function<void(const Message&)> answer) {
        const std::string event = Message::protoClass.name + std::string_view("Proto").size();
        MsgUtil::addEventListener(event, [answer](const engine::Value& packet) {
            if (ByteCode::of(packet)->getErrorCode() == 0)
                answer(*ProtobufNet::unSerialize<Message>(ByteCode::of(packet)->getBody()));
        });
    }
};

TEST_F(RolesTest, aNewRoleEntersTheGameAndIsStoredByTheServer) {
    logInWithoutRole();
    const std::string knightName = name();
    tap("CreateRoleWindow", "createRoleBtn_normal");
    runFramesUntil([&] { return name() != knightName; });
    input().text("Ottilie");
    tap("CreateRoleWindow", "btnStart");
    tap("CreateRoleWindow", "btnStart");
    runFramesUntil([] { return currentRoleName() == "Ottilie"; });
    EXPECT_EQ(PlayerData::getInstance().data().career, 2);

    MsgUtil::callFunc(EventsDefine::RELOGIN);
    EXPECT_FALSE(shows("CreateRoleWindow"));
    logIn();
    runFramesUntil([] { return currentRoleName() == "Ottilie"; });
    EXPECT_EQ(entered.size(), 2u);
}

TEST_F(RolesTest, roleCreationEndsIfTheServerStaysSilent) {
    logInWithoutRole();
    servers.faults({.isSilent = true});
    const double begin = clock.realSeconds();
    while (!shows("TipsWindow") && clock.realSeconds() < begin + 20) {
        tap("CreateRoleWindow", "btnStart");  // the player keeps pressing the button
        play(1);
    }
    EXPECT_THAT(logged, HasSubstr("TipsWindow asks: 10001"));
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(shows("StartWindow"));
}

TEST_F(RolesTest, noSecondRoleIsCreatedWhileTheFirstEntersTheGame) {
    logInWithoutRole();
    servers.faults({.sendsNoRoleData = true});
    tap("CreateRoleWindow", "btnStart");
    runFramesUntil([this] { return !entered.empty(); });
    const double begin = clock.realSeconds();
    while (!shows("TipsWindow") && clock.realSeconds() < begin + 30) {
        tap("CreateRoleWindow", "btnStart");  // the player keeps pressing the button
        play(1);
    }
    EXPECT_EQ(timesShown("taken"), 0);
    EXPECT_THAT(logged, HasSubstr("TipsWindow asks: 10001"));
}

TEST_F(RolesTest, aSecondRoleIsNotRequestedBeforeTheFirstAnswer) {
    logInWithoutRole();
    requestTwoRolesBeforeTheAnswer();
    play(3);
    EXPECT_TRUE(entered.empty());
    play(2);
    EXPECT_THAT(logged, HasSubstr("TipsWindow asks: 10001"));
}

TEST_F(RolesTest, playersInTheGameRequestOneNewRoleAtATime) {
    logIn();
    runFramesUntil([] { return currentRoleName() == "Alma"; });
    openWindow("CreateRoleWindow");
    play(step);
    runFramesUntil([&] { return !name().empty(); });
    requestTwoRolesBeforeTheAnswer();
    play(5);
    EXPECT_EQ(entered.size(), 1u) << "only Alma";
    EXPECT_THAT(logged, HasSubstr("TipsWindow asks: 10001"));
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
    int answers = 0;
    for (const char* name : {"Otto", "Ottilie", "Otta"}) {  // the name "Otto" is already taken
        input().text(name);
        tap("CreateRoleWindow", "btnStart");
        ++answers;
        runFramesUntil([&] { return call<int>("answers") == answers; });
        play(20);  // longer than the client waits for an answer
    }
    EXPECT_FALSE(shows("TipsWindow"));
}

TEST_F(RolesTest, roleCreationContinuesAfterEachLostConnection) {
    logInWithoutRole();
    for (int breaks = 1; breaks <= 2; ++breaks) {
        play(11);  // the player thinks of a name
        servers.closeConnections(standin::GameServers::End::closed);
        runFramesUntil([this] { return shows("ReconnectingWindow") || shows("TipsWindow"); });
        ASSERT_FALSE(shows("TipsWindow")) << "he is at the login after break " << breaks;
        while (SessionState::reconnect() == 1) play(step);
        const std::string before = name();
        tap("CreateRoleWindow", "btnRandom");
        // The server sends the random name after the client has logged in again.
        runFramesUntil([&] { return name() != before; });
    }
    const std::string wish = name();
    tap("CreateRoleWindow", "btnStart");
    runFramesUntil([&] { return currentRoleName() == wish; });
}

TEST_F(RolesTest, heartbeatsContinueWhileThePlayerRequestsRandomNames) {
    logIn();
    runFramesUntil([] { return currentRoleName() == "Alma"; });
    int names = 0;
    MsgUtil::addEventListener(EventsDefine::BACK_RANDOM_NAME, [&](const engine::Value&) { ++names; });
    const int before = servers.heartbeats();
    for (int rolls = 1; rolls <= 10; ++rolls) {
        play(3);
        MsgUtil::callFunc(EventsDefine::GET_RANDOM_NAME, 1);
        runFramesUntil([&] { return names == rolls; });
    }
    EXPECT_GE(servers.heartbeats() - before, 2);
}

TEST_F(RolesTest, onlyValidRoleNamesAreSentToTheServer) {
    const auto words = engine::make<RoleConfigData>();
    words->list = {"admin"};
    ConfigManager::getInstance().configs["roleName"] = words;
    logInWithoutRole();
    servers.giveRole("somebody", "twelve12long", 1, 1);
    servers.giveRole("somebody", "一二三四五龥", 1, 1);
    servers.giveRole("somebody", "ab", 1, 1);
    const struct {
        const char* written;
        const char* shown;
        const char* answer;
    } cases[]{{"", "", "123619"},
              {" -_!？龦é😀", "", "123619"},
              {"twelve12longer", "twelve12long", "taken"},
              {"一二三四五龥", "一二三四五龥", "taken"},
              {"一二三四五六七", "一二三四五六七", "123620"},
              {"一二三四五六admin", "一二三四五六admin", "123620"},
              {"xadminx", "xadminx", "123621"},
              {"a b\\", "ab", "taken"}};
    for (const auto& [written, shown, answer] : cases) {
        play(3);
        logged.clear();
        input().text(written);
        EXPECT_EQ(name(), shown);
        tap("CreateRoleWindow", "btnStart");
        runFramesUntil([&] { return timesShown(answer) == 1; });
        EXPECT_EQ(timesShown(""), 1) << written;
        EXPECT_EQ(name(), shown) << "the player may mend it";
    }
}

TEST_F(RolesTest, aNewRoleIsRequestedAtMostEveryThreeSeconds) {
    logInWithoutRole();
    servers.giveRole("somebody", "Otto", 1, 1);
    input().text("Otto");
    for (int i = 0; i < 3; ++i) tap("CreateRoleWindow", "btnStart");
    runFramesUntil([&] { return timesShown("taken") == 1; });
    play(2.8);
    tap("CreateRoleWindow", "btnStart");
    play(0.3);
    tap("CreateRoleWindow", "btnStart");
    runFramesUntil([&] { return timesShown("taken") == 2; });

    input().text("Otto2");
    play(3.1);
    tap("CreateRoleWindow", "btnStart");
    runFramesUntil([] { return currentRoleName() == "Otto2"; });
    EXPECT_EQ(timesShown("taken"), 2);
}

TEST_F(RolesTest, eachCareerHasItsOwnPictureAndDescriptionAndNames) {
    GlobalVar::serverDefaultCareer = 3;
    logInWithoutRole();
    const auto shows = [&](const char* sprite) { return image("CreateRoleWindow", sprite)->isActive(); };
    EXPECT_TRUE(shows("createRole_selected_1") && shows("createRole_normal_2") && shows("createRoleDesc_1"));
    EXPECT_THAT(texts("CreateRoleWindow"), Contains("123615"));

    std::vector<std::string> genders;
    MsgUtil::addEventListener(EventsDefine::GET_RANDOM_NAME,
                              [&](const engine::Value& gender) { genders.push_back(gender.text()); });
    tap("CreateRoleWindow", "createRoleBtn_selected");
    EXPECT_TRUE(genders.empty()) << "he is that already";
    tap("CreateRoleWindow", "createRoleBtn_normal");
    tap("CreateRoleWindow", "btnRandom");
    EXPECT_THAT(genders, testing::ElementsAre("2", "2"));
    EXPECT_TRUE(shows("createRole_normal_1") && shows("createRole_selected_2") && shows("createRoleName_2"));
    EXPECT_THAT(texts("CreateRoleWindow"), Contains("123616"));

    ConfigManager::getInstance().getConfig<LangConfigData>("lang")->lanDic[123615] = "";
    tap("CreateRoleWindow", "createRoleBtn_normal");
    EXPECT_FALSE(shows("createRoleDescBg"));
}

TEST_F(RolesTest, aLateRandomNameDoesNotAppearInTheNextWindow) {
    logInWithoutRole();
    tap("CreateRoleWindow", "btnRandom");
    input().text("Otto");
    runFramesUntil([&] { return name() != "Otto"; });

    tap("CreateRoleWindow", "btnRandom");
    tap("CreateRoleWindow", "btnBack");
    MsgUtil::callFunc(EventsDefine::BACK_RANDOM_NAME, "Late");
    play(0.1);
    logInWithoutRole();
    EXPECT_NE(name(), "Late");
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
            EXPECT_FALSE(shows("CreateRoleWindow"));
            EXPECT_TRUE(shows("StartWindow"));
            EXPECT_FALSE(connections.getConnection(Connection::MAIN_SOCKET)->isConnect());
        }
}

TEST_F(RolesTest, thePlayerReturnsToTheLoginIfHisNewRoleCannotEnterTheGame) {
    logInWithoutRole();
    servers.faults({.enterGameError = -7});
    MsgUtil::callFunc(EventsDefine::START_LOGIN_GAME, roleIdOfAlma);  // as scripts do with a new role
    runFramesUntil([&] { return shows("TipsWindow"); });
    EXPECT_TRUE(press(PromptWindow::Button::confirm));
    EXPECT_TRUE(shows("StartWindow"));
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
    servers.faults({.enterGameError = -1});
    call("openAsDecoded");
    play(step);
    logIn();
    runFramesUntil([&] { return entered.size() == 1; });
    ASSERT_EQ(GlobalVar::serverRoleData->size(), 2u);
    EXPECT_THAT(texts("SelectRoleWindow"), Contains("Ada"));
    tap("SelectRoleWindow", "btnStart");
    EXPECT_EQ(entered.back(), roleIdOfAlma + 2);
    play(3);
    entered.clear();
    call("openRoles");
    const auto read = texts("SelectRoleWindow");
    for (const char* text : {"Alma", "Lv.7", "Otto", "Lv.31", "123615"}) EXPECT_THAT(read, Contains(text));

    tap("SelectRoleWindow", "createRole_selectbg");  // this role is selected already
    tap("SelectRoleWindow", "createRole_selectbg", 1);
    EXPECT_THAT(texts("SelectRoleWindow"), Contains("123616"));
    tap("SelectRoleWindow", "btnStart");
    tap("SelectRoleWindow", "btnStart");
    EXPECT_THAT(entered, testing::ElementsAre(roleIdOfAlma + 1));

    tap("SelectRoleWindow", "createRoleBtn_normal", 1);  // the third slot has no role yet
    EXPECT_FALSE(shows("SelectRoleWindow"));
    play(step);
    tap("CreateRoleWindow", "btnBack");
    EXPECT_FALSE(shows("CreateRoleWindow"));
    play(step);
    EXPECT_THAT(texts("SelectRoleWindow"), Contains("Otto"));

    servers.faults({});
    tap("SelectRoleWindow", "btnStart");
    runFramesUntil([] { return currentRoleName() == "Alma"; });
    play(2);  // the windows stay until the loading screen hides them
    EXPECT_FALSE(shows("SelectRoleWindow")) << "or it would lie over the game";
}

}  // namespace
}  // namespace client
