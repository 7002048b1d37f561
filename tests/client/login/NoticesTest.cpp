#include "client/login/screens/BulletinManager.h"
#include "client/resource/UploadManager.h"
#include "client/ui/windows/ShowWindow.h"
#include "engine/ui/Label.h"
#include "tests/client/sdk/PhoneTest.h"

namespace client {
namespace {

using standin::Fault;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

/// The scripts become ready when a test calls getReady(). Then they show each notice that they receive.
class NoticesTest : public PhoneTest {
protected:
    NoticesTest() {
        startScripts(R"(
            local shown = ""
            function bulletinData() shown = shown .. DataCenter.bulletinStr .. ";" end
            function getReady()
                DataCenter = {}
                MsgUtil.callFunc("INIT_LUA_COMPELETE")
            end
            function takeShown()
                local text = shown
                shown = ""
                return text
            end
        )");
        asked();
    }
    std::string takeShownNotices() { return call<std::string>("takeShown"); }
    std::size_t tries() { return centre.web().count(door); }
    void request() { BulletinManager::Instance().bulietinRequest(); }
    /// Waits until all earlier requests are answered, by sending one more request after them.
    void waitForAnswers() {
        bool isAnswered = false;
        const PhpPostCompleteCallBack answered = [&](const std::string&, const engine::Value&) {
            isAnswered = true;
        };
        UploadManager::getInstance().uploadPhpPost(
            UrlManager::prefixRequestReportUrl(), engine::Json::Members{{"func", "notice"}, {"package", "7"}},
            answered, answered);
        wait([&] { return isAnswered; });
    }

    const std::string door = "/connector/client";  ///< requests for notices go to this path
};

TEST_F(NoticesTest, aNoticeArrivesAfterTwoFailedRequests) {
    call("getReady");
    centre.notice("Lanterns tonight");
    centre.web().fail(door, Fault::unavailable, 2);
    request();
    std::string shown;
    wait([&] { return !(shown = takeShownNotices()).empty(); });
    EXPECT_EQ(shown, "Lanterns tonight;");
    EXPECT_EQ(tries(), 3);
    EXPECT_THAT(asked(), testing::AllOf(HasSubstr("notice_loading"), HasSubstr("notice_show")));
}

TEST_F(NoticesTest, noticesAreRequestedThreeTimesAtMost) {
    call("getReady");
    centre.notice("Lanterns tonight");
    centre.web().fail(door, Fault::unavailable, 3);
    request();
    wait([&] { return logged.find("the player reads: 请求公告数据失败") != logged.npos; });
    play(2);
    EXPECT_EQ(tries(), 3);
    EXPECT_EQ(takeShownNotices(), "");
    request();  // a press on the notice button starts new attempts
    wait([&] { return !takeShownNotices().empty(); });
}

TEST_F(NoticesTest, aNoticeIsShownWhenTheScriptsAreReady) {
    centre.notice("Lanterns tonight");
    request();
    wait([&] { return tries() == 1; });
    waitForAnswers();
    EXPECT_EQ(takeShownNotices(), "");
    for (int i = 0; i < 2; ++i) call("getReady");
    EXPECT_EQ(takeShownNotices(), "Lanterns tonight;");

    centre.notice("");
    request();
    wait([&] { return tries() == 3; });
    waitForAnswers();
    EXPECT_EQ(takeShownNotices(), "") << "there is none";
}

TEST_F(NoticesTest, noticesThatArriveAfterTheServerSelectionAreDropped) {
    call("getReady");
    centre.notice("Lanterns tonight");
    request();
    BulletinManager::Instance().stop();
    waitForAnswers();
    EXPECT_EQ(takeShownNotices(), "");
}

TEST_F(NoticesTest, loginNoticesHaveTheirOwnWindow) {
    const auto lines = [&] {
        std::vector<std::string> found;
        const auto window = dynamic_cast<Window*>(windows.getShowWindow("AnnouncementWindow").operator->());
        for (const engine::Label& label : window->object().collect<engine::Label>())
            found.push_back(label.text());
        return found;
    };
    openWindow("AnnouncementWindow");
    play(step);
    EXPECT_THAT(lines(), Contains("123605")) << "no news";
    const std::pair<const char*, const char*> notices[]{
        {R"({"content": "Lanterns"})", "[192e41]Lanterns[-]"},
        {R"({"code": 0})", "123605"},
        {"Plain [b]words[/b]", "[192e41]Plain [b]words[/b][-]"},
        {"\"\"", "123605"}};
    for (const auto& [notice, text] : notices) {
        openWindow("AnnouncementWindow", notice);
        EXPECT_THAT(lines(), Contains(text)) << notice;
    }
    closeWindow("AnnouncementWindow");

    centre.notice(R"({"content": "Lanterns"})");
    MsgUtil::callFunc(EventNames::GetAnnouncementServerInfo);
    wait([&] { return shows("AnnouncementWindow"); });
    play(step);
    EXPECT_THAT(lines(), Contains("[192e41]Lanterns[-]"));
}

}  // namespace
}  // namespace client
