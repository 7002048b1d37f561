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
        takeSdkCalls();
    }
    std::string takeShownNotices() { return call<std::string>("takeShown"); }
    std::size_t noticeRequestCount() { return centreServer.webServer().requestCount(noticePath); }
    void requestNotices() { BulletinManager::Instance().bulietinRequest(); }
    /// Waits until all earlier requests are answered, by sending one more request after them.
    void waitForAnswers() {
        bool isAnswered = false;
        const PhpPostCompleteCallBack markAnswered = [&](const std::string&, const engine::Value&) {
            isAnswered = true;
        };
        UploadManager::getInstance().uploadPhpPost(
            UrlManager::prefixRequestReportUrl(), engine::Json::Members{{"func", "notice"}, {"package", "7"}},
            markAnswered, markAnswered);
        waitInRealTime([&] { return isAnswered; });
    }

    const std::string noticePath = "/connector/client";  ///< requests for notices go to this path
};

TEST_F(NoticesTest, aNoticeArrivesAfterTwoFailedRequests) {
    call("getReady");
    centreServer.notice("Lanterns tonight");
    centreServer.webServer().failRequests(noticePath, Fault::unavailable, 2);
    requestNotices();
    std::string shownNotices;
    waitInRealTime([&] { return !(shownNotices = takeShownNotices()).empty(); });
    EXPECT_EQ(shownNotices, "Lanterns tonight;");
    EXPECT_EQ(noticeRequestCount(), 3);
    EXPECT_THAT(takeSdkCalls(), testing::AllOf(HasSubstr("notice_loading"), HasSubstr("notice_show")));
}

TEST_F(NoticesTest, noticesAreRequestedThreeTimesAtMost) {
    call("getReady");
    centreServer.notice("Lanterns tonight");
    centreServer.webServer().failRequests(noticePath, Fault::unavailable, 3);
    requestNotices();
    waitInRealTime([&] { return loggedText.find("the player reads: 请求公告数据失败") != loggedText.npos; });
    runFramesFor(2);
    EXPECT_EQ(noticeRequestCount(), 3);
    EXPECT_EQ(takeShownNotices(), "");
    requestNotices();  // a press on the notice button starts new attempts
    waitInRealTime([&] { return !takeShownNotices().empty(); });
}

TEST_F(NoticesTest, aNoticeIsShownWhenTheScriptsAreReady) {
    centreServer.notice("Lanterns tonight");
    requestNotices();
    waitInRealTime([&] { return noticeRequestCount() == 1; });
    waitForAnswers();
    EXPECT_EQ(takeShownNotices(), "");
    for (int i = 0; i < 2; ++i) call("getReady");
    EXPECT_EQ(takeShownNotices(), "Lanterns tonight;");

    centreServer.notice("");
    requestNotices();
    waitInRealTime([&] { return noticeRequestCount() == 3; });
    waitForAnswers();
    EXPECT_EQ(takeShownNotices(), "") << "an empty notice was shown";
}

TEST_F(NoticesTest, noticesThatArriveAfterTheServerSelectionAreDropped) {
    call("getReady");
    centreServer.notice("Lanterns tonight");
    requestNotices();
    BulletinManager::Instance().cancelRequest();
    waitForAnswers();
    EXPECT_EQ(takeShownNotices(), "");
}

TEST_F(NoticesTest, loginNoticesHaveTheirOwnWindow) {
    const auto shownTexts = [&] {
        std::vector<std::string> labelTexts;
        const auto window = dynamic_cast<Window*>(windows.getShowWindow("AnnouncementWindow").operator->());
        for (const engine::Label& label : window->object().collect<engine::Label>())
            labelTexts.push_back(label.text());
        return labelTexts;
    };
    openWindow("AnnouncementWindow");
    runFramesFor(secondsPerFrame);
    EXPECT_THAT(shownTexts(), Contains("123605")) << "the window must say that there is no notice";
    const std::pair<const char*, const char*> notices[]{
        {R"({"content": "Lanterns"})", "[192e41]Lanterns[-]"},
        {R"({"code": 0})", "123605"},
        {"Plain [b]words[/b]", "[192e41]Plain [b]words[/b][-]"},
        {"\"\"", "123605"}};
    for (const auto& [notice, text] : notices) {
        openWindow("AnnouncementWindow", notice);
        EXPECT_THAT(shownTexts(), Contains(text)) << notice;
    }
    closeWindow("AnnouncementWindow");

    centreServer.notice(R"({"content": "Lanterns"})");
    MsgUtil::callFunc(EventNames::GetAnnouncementServerInfo);
    waitInRealTime([&] { return isWindowShown("AnnouncementWindow"); });
    runFramesFor(secondsPerFrame);
    EXPECT_THAT(shownTexts(), Contains("[192e41]Lanterns[-]"));
}

}  // namespace
}  // namespace client
