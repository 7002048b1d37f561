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
    std::array<int, 2> hostPipe{};
    ASSERT_EQ(::pipe(hostPipe.data()), 0);
    // Forks before the server's threads start, because the child process wouldn't have them.
    const pid_t firstClientProcess = fork();
    if (firstClientProcess == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        std::array<char, 64> host{};
        if (::read(hostPipe[0], host.data(), host.size()) <= 0) _exit(1);
        ServerConfig::cdn_server = host.data();
        UrlManager::CDNResPath = "/qzResources";
        update();
        backgroundDownload.checkWebBackState();
        while (true) tick(0.05);
    }
    const std::string largeFile(300'000, 'l');
    publish({{"/lua/a", "a"}, {"/maps/1", "first"}, {"/maps/2", "second"}, {"/maps/3", largeFile}},
            {.res = 2});
    server->webServer().failRequests(server->path("/maps/3"), Fault::stall, 1);
    const std::string host = server->webServer().host();
    ASSERT_GT(write(hostPipe[1], host.c_str(), host.size() + 1), 0);
    while (!engine::files::exists(localPath("/maps/3_")) ||
           engine::files::fileSize(localPath("/maps/3_")) < largeFile.size() / 2)
        std::this_thread::yield();
    kill(firstClientProcess, SIGKILL);
    waitpid(firstClientProcess, nullptr, 0);

    EXPECT_EQ(storedContent("/maps/1"), "first");
    engine::files::remove(localPath("/maps/1"));
    update();
    downloadInBackground();
    EXPECT_EQ(server->webServer().requests().back().range, "bytes=150000-");
    EXPECT_EQ(storedContent("/maps/3"), largeFile);
    EXPECT_EQ(storedContent("/maps/1"), "first");
    EXPECT_EQ(storedContent("/resVersion.txt"), "2");
    EXPECT_FALSE(engine::files::exists(localPath("/maps/3_")) ||
                 engine::files::exists(localPath("/maps/3_QZ")));
}

TEST_F(UpdateTest, aPartialDownloadContinuesOnlyIfItsFileIsUnchanged) {
    publish({{"/maps/a", "the new file"}, {"/maps/b", "whole"}, {"/maps/c", "continued"}});
    engine::files::write(localPath("/maps/a_"), "the old");
    engine::files::write(localPath("/maps/a_QZ"), engine::toHex(engine::md5("the old file")));
    // All of /maps/b had arrived when the process ended.
    engine::files::write(localPath("/maps/b_"), "whole");
    engine::files::write(localPath("/maps/b_QZ"), engine::toHex(engine::md5("whole")));
    // The server sends all of /maps/c again.
    engine::files::write(localPath("/maps/c_"), "cont");
    engine::files::write(localPath("/maps/c_QZ"), engine::toHex(engine::md5("continued")));
    server->webServer().failRequests(server->path("/maps/c"), Fault::ignoresRange);
    update();
    downloadInBackground();
    EXPECT_EQ(storedContent("/maps/a"), "the new file");
    EXPECT_EQ(storedContent("/maps/b"), "whole");
    EXPECT_EQ(requestCountFor("/maps/b"), 0u);
    EXPECT_EQ(storedContent("/maps/c"), "continued");
    EXPECT_EQ(requestCountFor("/maps/c"), 1u);
}

TEST_F(UpdateTest, aDownloadThatIsLongerThanPublishedIsStoppedImmediately) {
    publish({{"/maps/a", "a"}}, {.res = 2});
    engine::files::write(folder / "published/maps/a", std::string(50'000'000, 'x'));
    update();
    backgroundDownload.checkWebBackState();
    waitUntil([&] { return loggedText.find("50000000 bytes are too many") != loggedText.npos; });
    EXPECT_THAT(storedContent("/maps/a_"),
                testing::AnyOf("none", ""));  // empty if the next try has already begun
}

TEST_F(UpdateTest, aFailedFileIsTriedAgainAfterAllOthers) {
    publish({{"/maps/a", "a"}, {"/maps/b", "b"}}, {.res = 2});
    server->webServer().failRequests(server->path("/maps/a"), Fault::wrongBytes, 3);
    update();
    downloadInBackground();
    EXPECT_EQ(storedContent("/maps/a"), "a");
    EXPECT_EQ(server->webServer().requests().back().path, server->path("/maps/a"));
    EXPECT_EQ(eventCounts[EventsDefine::BACKGROUND_DOWNLOAD_END], 1);
    EXPECT_EQ(storedContent("/resVersion.txt"), "2");
}

TEST_F(UpdateTest, restartingTheDownloadNearItsEndSkipsNoFile) {
    publish({{"/maps/a", "a"}, {"/maps/b", "b"}}, {.res = 2});
    for (const char* path : {"/maps/a", "/maps/b"})
        server->webServer().failRequests(server->path(path), Fault::wrongBytes, 3);
    update();
    backgroundDownload.startLoad();
    waitUntil(
        [&] {
            backgroundDownload.stopLoad();
            backgroundDownload.startLoad();
            return backgroundDownload.isUpdatingBgOver;
        },
        0.05);
    EXPECT_EQ(storedContent("/maps/a") + storedContent("/maps/b"), "ab");
    EXPECT_EQ(eventCounts[EventsDefine::BACKGROUND_DOWNLOAD_END], 1);
}

TEST_F(UpdateTest, contentWithAMissingFileIsNeverReportedComplete) {
    publish({{"/maps/a", "a"}, {"/maps/b", "b"}}, {.res = 2});
    server->webServer().failRequests(server->path("/maps/a"), Fault::unavailable);
    update();
    downloadInBackground();
    EXPECT_EQ(requestCountFor("/maps/a"), 6u);
    EXPECT_EQ(storedContent("/maps/b"), "b");
    backgroundDownload.startLoad();  // as when scripts request the download again
    waitUntil([&] { return !backgroundDownload.isLoading(); });
    EXPECT_EQ(eventCounts[EventsDefine::BACKGROUND_DOWNLOAD_END], 0);

    server->webServer().stopFailing();
    simulateNewProcess();
    update();
    downloadInBackground();
    EXPECT_EQ(storedContent("/maps/a"), "a");
    EXPECT_EQ(requestCountFor("/maps/b"), 1u);
}

TEST_F(UpdateTest, theFileListIsStoredWithoutBlockingAFrame) {
    publish({{"/lua/a", "a"}});
    update();
    engine::files::remove(localPath("/update.data"));
    std::promise<void> diskReadyPromise;
    const std::shared_future<void> diskReadyFuture = diskReadyPromise.get_future();
    for (int i = 0; i < 100; ++i) engine::background::run([diskReadyFuture] { diskReadyFuture.wait(); });
    backgroundDownload.checkWebBackState();
    EXPECT_EQ(storedContent("/update.data"), "none");
    diskReadyPromise.set_value();
    waitUntil([&] { return storedContent("/update.data") != "none"; });
}

TEST_F(UpdateTest, backgroundDownloadsWaitWhileTheFrameRateIsLow) {
    publish({{"/maps/a", "a"}, {"/maps/b", "b"}});
    update();
    GameEnter::fps = 14;
    backgroundDownload.checkWebBackState();
    for (int i = 0; i < 100; ++i) tick(0.1);
    EXPECT_EQ(requestCountFor("/maps/a"), 0u);
    GameEnter::fps = 15;
    waitUntil([&] { return storedContent("/maps/a") == "a"; });

    const float firstDownloadTime = engine::Clock::getInstance().realTime();
    waitUntil([&] { return requestCountFor("/maps/b") == 1; }, 0.05);
    EXPECT_GE(engine::Clock::getInstance().realTime(), firstDownloadTime + 4.9f);
}

TEST_F(UpdateTest, backgroundDownloadsAskBeforeUsingAMobileNetwork) {
    publish({{"/maps/a", std::string(5'242'880, 'x')}});
    update();
    engine::network::simulateReachability(engine::network::Reachability::carrier);
    backgroundDownload.checkWebBackState();
    const auto question = nextPrompt();
    EXPECT_THAT(question->des, HasSubstr("5.00MB"));
    EXPECT_EQ(question->subName(), "后台下载");
    EXPECT_FALSE(backgroundDownload.isLoading());
    press(question);
    EXPECT_TRUE(backgroundDownload.isLoading());

    // The player is asked again after each change of the network.
    MsgUtil::callFunc(EventsDefine::NETWORK_CHANGE);
    EXPECT_FALSE(backgroundDownload.isLoading());
    const auto secondQuestion = nextPrompt();
    secondQuestion->onCancelClick(secondQuestion);
    EXPECT_FALSE(backgroundDownload.isLoading());

    engine::network::simulateReachability(engine::network::Reachability::local);
    MsgUtil::callFunc(EventsDefine::NETWORK_CHANGE);
    EXPECT_TRUE(backgroundDownload.isLoading());
}

TEST_F(UpdateTest, aFileLoadedByTheGameIsStoredOnlyIfItMatchesThePublishedFile) {
    publish({{"/maps/a", "a"}, {"/maps/b", "b"}}, {.res = 2});
    engine::files::write(localPath("/maps/a_"), "of a run that was killed");
    update();
    fileLists.SetVoLoadOver(fileLists.getWebFileVo("/maps/a"), "a");
    fileLists.SetVoLoadOver(fileLists.getWebFileVo("/maps/b"), "a portal's page");
    waitUntil([&] { return loggedText.find("isn't the published file") != loggedText.npos; });
    waitUntil([&] { return fileLists.getLocalFileVo("/maps/a")->state == CWebUpdateVo::done; });
    EXPECT_EQ(storedContent("/maps/b"), "none");

    downloadInBackground();
    EXPECT_EQ(requestCountFor("/maps/a"), 0u);
    EXPECT_EQ(storedContent("/maps/a_"), "none");
    EXPECT_EQ(storedContent("/maps/b"), "b");
    EXPECT_EQ(backgroundDownload.m_hasSize, 2);
    EXPECT_EQ(storedContent("/resVersion.txt"), "2");
}

TEST_F(UpdateTest, aFileLoadedByTheGameCanCompleteTheBackgroundDownload) {
    publish({{"/maps/a", "a"}, {"/maps/b", "b"}}, {.res = 2});
    backgroundDownload.finishCheckMaxNum = 1;
    server->webServer().failRequests(server->path("/maps/a"), Fault::unavailable);
    update();
    backgroundDownload.checkWebBackState();
    waitUntil([&] { return requestCountFor("/maps/a") == 1; });
    fileLists.SetVoLoadOver(fileLists.getWebFileVo("/maps/a"), "a");
    waitUntil([&] { return backgroundDownload.isUpdatingBgOver; }, 0.05);
    EXPECT_EQ(backgroundDownload.m_hasSize, 2);
    EXPECT_EQ(eventCounts[EventsDefine::BACKGROUND_DOWNLOAD_END], 1);
    EXPECT_EQ(storedContent("/resVersion.txt"), "2");
}

TEST_F(UpdateTest, scriptsCanReadTheProgressOfTheBackgroundDownload) {
    publish({{"/maps/a", std::string(1000, 'a')}, {"/maps/b", std::string(3000, 'b')}});
    update();
    EXPECT_EQ(backgroundDownload.m_totalSize, 4000);
    EXPECT_EQ(backgroundDownload.currentProgress(), 0);
    backgroundDownload.ShowCalcDownSchedule(true);
    backgroundDownload.startLoad();
    waitUntil([&] { return backgroundDownload.m_hasSize == 1000; });
    EXPECT_EQ(backgroundDownload.currentProgress(), 0.25f);
    waitUntil([&] { return backgroundDownload.m_hasSize == 4000; }, 0.05);
    EXPECT_EQ(backgroundDownload.currentProgress(), 0.996f);
    waitUntil([&] { return backgroundDownload.isUpdatingBgOver; }, 0.05);
    EXPECT_EQ(backgroundDownload.currentProgress(), 1);
    EXPECT_EQ(backgroundDownload.getSpeed(), 0);
}

}  // namespace
}  // namespace client
