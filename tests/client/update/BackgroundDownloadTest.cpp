#include "tests/client/update/UpdateTest.h"

#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <future>

namespace client {
namespace {

using standin::Fault;
using testing::HasSubstr;
using testing::IsEmpty;

TEST_F(UpdateTest, aClientThatWasKilledContinuesItsDownloadsAtTheNextStart) {
    std::array<int, 2> pipe{};
    ASSERT_EQ(::pipe(pipe.data()), 0);
    // Forks before the server's threads start, because the child process wouldn't have them.
    const pid_t firstClientProcess = fork();
    if (firstClientProcess == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        std::array<char, 64> host{};
        if (::read(pipe[0], host.data(), host.size()) <= 0) _exit(1);
        ServerConfig::cdn_server = host.data();
        UrlManager::CDNResPath = "/qzResources";
        update();
        background.checkWebBackState();
        while (true) tick(0.05);
    }
    const std::string large(300'000, 'l');
    publish({{"/lua/a", "a"}, {"/maps/1", "first"}, {"/maps/2", "second"}, {"/maps/3", large}}, {.res = 2});
    server->web().fail(server->path("/maps/3"), Fault::stall, 1);
    const std::string host = server->web().host();
    ASSERT_GT(write(pipe[1], host.c_str(), host.size() + 1), 0);
    while (!engine::files::exists(local("/maps/3_")) ||
           engine::files::length(local("/maps/3_")) < large.size() / 2)
        std::this_thread::yield();
    kill(firstClientProcess, SIGKILL);
    waitpid(firstClientProcess, nullptr, 0);

    EXPECT_EQ(stored("/maps/1"), "first");
    engine::files::remove(local("/maps/1"));
    update();
    downloadInBackground();
    EXPECT_EQ(server->web().requests().back().range, "bytes=150000-");
    EXPECT_EQ(stored("/maps/3"), large);
    EXPECT_EQ(stored("/maps/1"), "first");
    EXPECT_EQ(stored("/resVersion.txt"), "2");
    EXPECT_FALSE(engine::files::exists(local("/maps/3_")) || engine::files::exists(local("/maps/3_QZ")));
}

TEST_F(UpdateTest, aPartialDownloadContinuesOnlyIfItsFileIsUnchanged) {
    publish({{"/maps/a", "the new file"}, {"/maps/b", "whole"}, {"/maps/c", "continued"}});
    engine::files::write(local("/maps/a_"), "the old");
    engine::files::write(local("/maps/a_QZ"), engine::toHex(engine::md5("the old file")));
    // All of /maps/b had arrived when the process ended.
    engine::files::write(local("/maps/b_"), "whole");
    engine::files::write(local("/maps/b_QZ"), engine::toHex(engine::md5("whole")));
    // The server sends all of /maps/c again.
    engine::files::write(local("/maps/c_"), "cont");
    engine::files::write(local("/maps/c_QZ"), engine::toHex(engine::md5("continued")));
    server->web().fail(server->path("/maps/c"), Fault::ignoresRange);
    update();
    downloadInBackground();
    EXPECT_EQ(stored("/maps/a"), "the new file");
    EXPECT_EQ(stored("/maps/b"), "whole");
    EXPECT_EQ(requestCountFor("/maps/b"), 0u);
    EXPECT_EQ(stored("/maps/c"), "continued");
    EXPECT_EQ(requestCountFor("/maps/c"), 1u);
}

TEST_F(UpdateTest, aDownloadThatIsLongerThanPublishedIsStoppedImmediately) {
    publish({{"/maps/a", "a"}}, {.res = 2});
    engine::files::write(folder / "published/maps/a", std::string(50'000'000, 'x'));
    update();
    background.checkWebBackState();
    waitUntil([&] { return logged.find("50000000 bytes are too many") != logged.npos; });
    EXPECT_THAT(stored("/maps/a_"), testing::AnyOf("none", ""));  // empty if the next try has already begun
}

TEST_F(UpdateTest, aFailedFileIsTriedAgainAfterAllOthers) {
    publish({{"/maps/a", "a"}, {"/maps/b", "b"}}, {.res = 2});
    server->web().fail(server->path("/maps/a"), Fault::wrongBytes, 3);
    update();
    downloadInBackground();
    EXPECT_EQ(stored("/maps/a"), "a");
    EXPECT_EQ(server->web().requests().back().path, server->path("/maps/a"));
    EXPECT_EQ(events[EventsDefine::BACKGROUND_DOWNLOAD_END], 1);
    EXPECT_EQ(stored("/resVersion.txt"), "2");
}

TEST_F(UpdateTest, restartingTheDownloadNearItsEndSkipsNoFile) {
    publish({{"/maps/a", "a"}, {"/maps/b", "b"}}, {.res = 2});
    for (const char* path : {"/maps/a", "/maps/b"})
        server->web().fail(server->path(path), Fault::wrongBytes, 3);
    update();
    background.startLoad();
    waitUntil(
        [&] {
            background.stopLoad();
            background.startLoad();
            return background.isUpdatingBgOver;
        },
        0.05);
    EXPECT_EQ(stored("/maps/a") + stored("/maps/b"), "ab");
    EXPECT_EQ(events[EventsDefine::BACKGROUND_DOWNLOAD_END], 1);
}

TEST_F(UpdateTest, contentWithAMissingFileIsNeverReportedComplete) {
    publish({{"/maps/a", "a"}, {"/maps/b", "b"}}, {.res = 2});
    server->web().fail(server->path("/maps/a"), Fault::unavailable);
    update();
    downloadInBackground();
    EXPECT_EQ(requestCountFor("/maps/a"), 6u);
    EXPECT_EQ(stored("/maps/b"), "b");
    background.startLoad();  // as when scripts request the download again
    waitUntil([&] { return !background.isLoading(); });
    EXPECT_EQ(events[EventsDefine::BACKGROUND_DOWNLOAD_END], 0);

    server->web().stopFailing();
    simulateNewProcess();
    update();
    downloadInBackground();
    EXPECT_EQ(stored("/maps/a"), "a");
    EXPECT_EQ(requestCountFor("/maps/b"), 1u);
}

TEST_F(UpdateTest, theFileListIsStoredWithoutBlockingAFrame) {
    publish({{"/lua/a", "a"}});
    update();
    engine::files::remove(local("/update.data"));
    std::promise<void> disk;
    const std::shared_future<void> diskReady = disk.get_future();
    for (int i = 0; i < 100; ++i) engine::background::run([diskReady] { diskReady.wait(); });
    background.checkWebBackState();
    EXPECT_EQ(stored("/update.data"), "none");
    disk.set_value();
    waitUntil([&] { return stored("/update.data") != "none"; });
}

TEST_F(UpdateTest, backgroundDownloadsWaitWhileTheFrameRateIsLow) {
    publish({{"/maps/a", "a"}, {"/maps/b", "b"}});
    update();
    GameEnter::fps = 14;
    background.checkWebBackState();
    for (int i = 0; i < 100; ++i) tick(0.1);
    EXPECT_EQ(requestCountFor("/maps/a"), 0u);
    GameEnter::fps = 15;
    waitUntil([&] { return stored("/maps/a") == "a"; });

    const float first = engine::Clock::getInstance().realTime();
    waitUntil([&] { return requestCountFor("/maps/b") == 1; }, 0.05);
    EXPECT_GE(engine::Clock::getInstance().realTime(), first + 4.9f);
}

TEST_F(UpdateTest, backgroundDownloadsAskBeforeUsingAMobileNetwork) {
    publish({{"/maps/a", std::string(5'242'880, 'x')}});
    update();
    engine::network::simulateReachability(engine::network::Reachability::carrier);
    background.checkWebBackState();
    const auto question = nextPrompt();
    EXPECT_THAT(question->des, HasSubstr("5.00MB"));
    EXPECT_EQ(question->subName(), "后台下载");
    EXPECT_FALSE(background.isLoading());
    press(question);
    EXPECT_TRUE(background.isLoading());

    // The player is asked again after each change of the network.
    MsgUtil::callFunc(EventsDefine::NETWORK_CHANGE);
    EXPECT_FALSE(background.isLoading());
    const auto again = nextPrompt();
    again->onCancelClick(again);
    EXPECT_FALSE(background.isLoading());

    engine::network::simulateReachability(engine::network::Reachability::local);
    MsgUtil::callFunc(EventsDefine::NETWORK_CHANGE);
    EXPECT_TRUE(background.isLoading());
}

TEST_F(UpdateTest, aFileLoadedByTheGameIsStoredOnlyIfItMatchesThePublishedFile) {
    publish({{"/maps/a", "a"}, {"/maps/b", "b"}}, {.res = 2});
    engine::files::write(local("/maps/a_"), "of a run that was killed");
    update();
    lists.SetVoLoadOver(lists.getWebFileVo("/maps/a"), "a");
    lists.SetVoLoadOver(lists.getWebFileVo("/maps/b"), "a portal's page");
    waitUntil([&] { return logged.find("isn't the published file") != logged.npos; });
    waitUntil([&] { return lists.getLocalFileVo("/maps/a")->state == CWebUpdateVo::done; });
    EXPECT_EQ(stored("/maps/b"), "none");

    downloadInBackground();
    EXPECT_EQ(requestCountFor("/maps/a"), 0u);
    EXPECT_EQ(stored("/maps/a_"), "none");
    EXPECT_EQ(stored("/maps/b"), "b");
    EXPECT_EQ(background.m_hasSize, 2);
    EXPECT_EQ(stored("/resVersion.txt"), "2");
}

TEST_F(UpdateTest, aFileLoadedByTheGameCanCompleteTheBackgroundDownload) {
    publish({{"/maps/a", "a"}, {"/maps/b", "b"}}, {.res = 2});
    background.finishCheckMaxNum = 1;
    server->web().fail(server->path("/maps/a"), Fault::unavailable);
    update();
    background.checkWebBackState();
    waitUntil([&] { return requestCountFor("/maps/a") == 1; });
    lists.SetVoLoadOver(lists.getWebFileVo("/maps/a"), "a");
    waitUntil([&] { return background.isUpdatingBgOver; }, 0.05);
    EXPECT_EQ(background.m_hasSize, 2);
    EXPECT_EQ(events[EventsDefine::BACKGROUND_DOWNLOAD_END], 1);
    EXPECT_EQ(stored("/resVersion.txt"), "2");
}

TEST_F(UpdateTest, scriptsCanReadTheProgressOfTheBackgroundDownload) {
    publish({{"/maps/a", std::string(1000, 'a')}, {"/maps/b", std::string(3000, 'b')}});
    update();
    EXPECT_EQ(background.m_totalSize, 4000);
    EXPECT_EQ(background.currentProgress(), 0);
    background.ShowCalcDownSchedule(true);
    background.startLoad();
    waitUntil([&] { return background.m_hasSize == 1000; });
    EXPECT_EQ(background.currentProgress(), 0.25f);
    waitUntil([&] { return background.m_hasSize == 4000; }, 0.05);
    EXPECT_EQ(background.currentProgress(), 0.996f);
    waitUntil([&] { return background.isUpdatingBgOver; }, 0.05);
    EXPECT_EQ(background.currentProgress(), 1);
    EXPECT_EQ(background.getSpeed(), 0);
}

}  // namespace
}  // namespace client
