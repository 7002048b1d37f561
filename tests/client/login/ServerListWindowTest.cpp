#include "client/config/ConfigManager.h"
#include "client/config/LanUtil.h"
#include "client/core/ContainerUtil.h"
#include "client/login/servers/ServerListData.h"
#include "client/resource/FileLists.h"
#include "engine/input/Input.h"
#include "engine/ui/Label.h"
#include "tests/client/ui/windows/WindowsTest.h"

#include <fmt/format.h>

namespace client {
namespace {

using engine::Json;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

/// The window with the list of servers, on a screen of 1280 x 720. The language table is empty, so the window
/// shows the ids of its texts.
class ServerListWindowTest : public WindowsTest {
protected:
    ServerListWindowTest() {
        // After the content update, a window has a mask behind it. A press on the mask closes the window.
        FileLists::getInstance().isUpdateEnd = 1;
        LanUtil::lanConfig = engine::make<LangConfigData>();
        MsgUtil::addEventListener(EventsDefine::SELECTE_SERVER, [this](const engine::Value& server) {
            const auto selectedServer = server.asShared<OneServerData>();
            selectedServerNames.push_back(selectedServer ? selectedServer->name : "none");
        });
    }

    static Json makeServer(const std::string& name, int zone, int status = 1, int roleLevel = 0) {
        Json::Members server{{"name", name}, {"zone", zone}, {"status", status}};
        if (roleLevel > 0)
            server.set("role_list",
                       Json::List{Json::Members{{"role_name", "Mira of " + name}, {"level", roleLevel}}});
        return server;
    }
    static std::shared_ptr<ServerListData> makeServerList(Json::List servers) {
        const auto list = engine::make<ServerListData>();
        list->readFromJson(Json::Members{{"zone", Json::Members{{"1", "Near"}, {"2", "Far"}}},
                                         {"server", std::move(servers)},
                                         {"user", Json::Members{{"openId", "alma"}}}});
        return list;
    }
    void openServerList(const std::shared_ptr<ServerListData>& list) {
        openWindow("ServerListWindow", list);
        runFramesFor(0.2);
    }
    bool isServerListOpen() const { return windows.isWindowShowing("ServerListWindow"); }

    /// Taps this position, which is relative to the middle of the screen.
    void tap(float x, float y) {
        const engine::Vector2 screenPosition(640 + x, 360 + y);
        engine::Input::getInstance().reportTouch(engine::Input::mouseFinger, engine::TouchPhase::began,
                                                 screenPosition);
        runFramesFor(0.1);
        engine::Input::getInstance().reportTouch(engine::Input::mouseFinger, engine::TouchPhase::ended,
                                                 screenPosition);
        runFramesFor(0.1);
    }
    void tapTab(int row) { tap(-414, 184 - 86.0f * static_cast<float>(row)); }
    void tapServer(int column, int row) {
        tap(-138 + 347.0f * static_cast<float>(column), 215 - 66.0f * static_cast<float>(row));
    }

    /// The texts in the window, except its own captions, which are shown as ids that begin with 12.
    static std::vector<std::string> texts() {
        std::vector<std::string> shownTexts;
        for (const engine::Label& label :
             ContainerUtil::getConainer("uiContainer")->find("ServerListWindow")->collect<engine::Label>())
            if (!label.text().empty() && !label.text().starts_with("12")) shownTexts.push_back(label.text());
        return shownTexts;
    }

    std::vector<std::string> selectedServerNames;
};

TEST_F(ServerListWindowTest, theServerListOpensAtTheTabThatThePlayerNeeds) {
    ServerListData::selectServerData = nullptr;
    openServerList(makeServerList({makeServer("Oak", 1), makeServer("Elm", 2), makeServer("Fir", 1)}));
    EXPECT_THAT(texts(), ElementsAre("Near", "Far", "Elm")) << "the list must open at the latest zone";
    tapTab(0);
    EXPECT_THAT(texts(), ElementsAre("Near", "Far", "Oak", "Fir"));

    const auto listWithRoles =
        makeServerList({makeServer("Oak", 1), makeServer("Elm", 2, 1, 7), makeServer("Fir", 1, 1, 12)});
    openServerList(listWithRoles);
    EXPECT_THAT(texts(),
                AllOf(Contains("Mira of Elm"), Contains("Lv.07"), Contains("Lv.12"), Not(Contains("Oak"))));
    ServerListData::selectServerData = listWithRoles->myServerList[0];
    openServerList(makeServerList({makeServer("Oak", 1), makeServer("Elm", 2), makeServer("Yew", 2, 2)}));
    EXPECT_THAT(texts(), AllOf(Contains("Yew"), Contains("Elm"), Not(Contains("Oak"))))
        << "the list must open at the zone of the selected server";
}

TEST_F(ServerListWindowTest, tappingAServerSelectsItAndClosesTheList) {
    openServerList(makeServerList(
        {makeServer("Oak", 1), makeServer("Elm", 2), makeServer("Fir", 2), makeServer("Yew", 2)}));
    tapTab(1);
    tapServer(1, 1);
    EXPECT_TRUE(isServerListOpen()) << "a tap on an empty cell has closed the window";
    tap(0, -320);
    EXPECT_TRUE(isServerListOpen()) << "a tap inside the window has closed it";
    tapServer(1, 0);
    EXPECT_FALSE(isServerListOpen());
    EXPECT_THAT(selectedServerNames, ElementsAre("Fir"));
    EXPECT_EQ(ServerListData::selectServerData->name, "Fir");

    openServerList(makeServerList({}));
    tap(0, 350);
    EXPECT_FALSE(isServerListOpen()) << "a tap beside the window must close it";
}

TEST_F(ServerListWindowTest, aNewServerListReplacesTheOneThatIsShown) {
    openServerList(makeServerList({makeServer("Oak", 1), makeServer("Elm", 2)}));
    openServerList(makeServerList({makeServer("Oak", 1), makeServer("Yew", 2)}));
    EXPECT_THAT(texts(), ElementsAre("Near", "Far", "Yew"));
    openServerList(engine::make<ServerListData>());
    EXPECT_THAT(texts(), ElementsAre());
    openServerList(nullptr);
    MsgUtil::callFunc(EventNames::SELECTE_SERVER_INDEX, 2);
    EXPECT_THAT(texts(), ElementsAre());
    MsgUtil::callFunc(EventNames::ON_HIDE_WINDOWN);
    EXPECT_FALSE(isServerListOpen());
}

TEST_F(ServerListWindowTest, aLongServerListCreatesOnlyItsVisibleCells) {
    Json::List servers;
    for (int i = 0; i < 3000; ++i) servers.push_back(makeServer(fmt::format("S{}", i), 1));
    openServerList(makeServerList(std::move(servers)));
    tapTab(0);
    EXPECT_LE(texts().size(), 20u);
    EXPECT_THAT(texts(), Contains("S0"));
}

}  // namespace
}  // namespace client
