#include "engine/core/Error.h"
#include "engine/net/Download.h"
#include "engine/net/Network.h"
#include "tests/engine/net/RawServer.h"

#include <gmock/gmock.h>

#include <atomic>
#include <cstdlib>
#include <functional>
#include <future>
#include <latch>
#include <optional>

namespace engine {
namespace {

using testing::HasSubstr;
using testing::Not;
using namespace std::chrono_literals;

std::string responseWithBody(const std::string& status, const std::string& headers, const std::string& body) {
    return "HTTP/1.1 " + status + "\r\nConnection: close\r\n" + headers +
           "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

struct DownloadResult {
    int status = 0;
    std::optional<std::int64_t> contentLength;
    std::string body;
    std::string error;
};

DownloadResult readAll(Download& download) {
    DownloadResult result;
    try {
        result.status = download.status();
        result.contentLength = download.contentLength();
        char chunk[3];
        while (const size_t length = download.read(chunk)) result.body.append(chunk, length);
    } catch (const Error& error) {
        result.error = error.what();
    }
    return result;
}

DownloadResult downloadFile(const std::string& address, DownloadOptions options = {}) {
    std::promise<DownloadResult> resultPromise;
    Download::start(address, options,
                    [&](Download& download) { resultPromise.set_value(readAll(download)); });
    return resultPromise.get_future().get();
}

TEST(Download, downloadsHandleEveryResponseToARangeRequest) {
    const std::string loginRedirect =
        "HTTP/1.1 302 Found\r\nConnection: close\r\nContent-Length: 5\r\nLocation: /login\r\n\r\nmoved";
    const struct {
        const char* name;
        std::vector<std::string> responses;
        DownloadResult expected;
    } cases[] = {
        {"the rest",
         {responseWithBody("206 Partial Content", "Content-Range: bytes 5000000000-5000000003/5000000004\r\n",
                           "rest")},
         {206, 4, "rest", ""}},
        {"the whole file", {responseWithBody("200 OK", "", "whole file")}, {200, 10, "whole file", ""}},
        {"another part",
         {responseWithBody("206 Partial Content", "Content-Range: bytes 0-3/5000000004\r\n", "head")},
         {0, {}, "", "the server sends another part of the file"}},
        {"an offset at the end of the file",
         {responseWithBody("416 Range Not Satisfiable", "Content-Range: bytes */5\r\n", "")},
         {416, 0, "", ""}},
        {"a redirect to a login page",
         {loginRedirect, responseWithBody("200 OK", "", "<html>")},
         {200, 6, "<html>", ""}},
        {"no length",
         {"HTTP/1.1 206 Partial Content\r\nconnection: close\r\n\r\nrest"},
         {206, {}, "rest", ""}},
        {"an interim response before the real one",
         {"HTTP/1.1 100 Continue\r\n\r\n" + responseWithBody("200 OK", "", "file")},
         {200, 4, "file", ""}},
        {"a negative length",
         {"HTTP/1.1 200 OK\r\nContent-Length: -5\r\n\r\nfile"},
         {0, {}, "", "Content-Length"}},
    };
    for (const auto& [name, responses, expected] : cases) {
        RawServer server(responses);
        const DownloadResult result = downloadFile(server.address(), {.offset = 5'000'000'000});
        EXPECT_EQ(result.status, expected.status) << name;
        EXPECT_EQ(result.contentLength, expected.contentLength) << name;
        EXPECT_EQ(result.body, expected.body) << name;
        EXPECT_THAT(result.error, HasSubstr(expected.error)) << name;
        EXPECT_EQ(result.error.empty(), expected.error.empty()) << name << ": " << result.error;
        EXPECT_THAT(server.waitForRequest(0), HasSubstr("\r\nRange: bytes=5000000000-\r\n")) << name;
    }
    RawServer server({responseWithBody("200 OK", "", "")});
    EXPECT_EQ(downloadFile(server.address()).status, 200);
    EXPECT_THAT(server.waitForRequest(0), Not(HasSubstr("Range")));
}

TEST(Download, downloadsReportServersThatStopAnswering) {
    RawServer brokenServer({"HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nbegin"});
    const DownloadResult interruptedDownload = downloadFile(brokenServer.address());
    EXPECT_EQ(interruptedDownload.body, "begin");
    EXPECT_NE(interruptedDownload.error, "");

    RawServer silentServer({""}, RawServer::AfterResponse::keepOpen);
    EXPECT_EQ(downloadFile(silentServer.address(), {.responseTimeout = 1ms}).error, "no answer within 1 ms");

    RawServer stalledServer({"HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\n"},
                            RawServer::AfterResponse::keepOpen);
    const DownloadResult stalledDownload = downloadFile(stalledServer.address(), {.readTimeout = 1ms});
    EXPECT_EQ(stalledDownload.status, 200);
    EXPECT_EQ(stalledDownload.error, "no bytes within 1 ms");
    stalledServer.waitForDisconnect(0);

    ListeningSocket closedSocket;
    closedSocket.close();
    EXPECT_NE(downloadFile(closedSocket.address()).error, "");
}

TEST(Download, sevenDownloadsFromOneHostRunAtOnce) {
    RawServer server({"HTTP/1.1 200 OK\r\n\r\n"}, RawServer::AfterResponse::keepOpen);
    const auto allAnsweredLatch = std::make_shared<std::latch>(8);
    for (int i = 0; i < 7; ++i)
        Download::start(server.address(), {}, [=](Download&) { allAnsweredLatch->arrive_and_wait(); });
    allAnsweredLatch->arrive_and_wait();  // no download ends before all seven have their answer
}

TEST(Download, aSlowReaderReceivesEveryByteOfADownload) {
    std::string body(8 << 20, 0);
    for (size_t i = 0; i < body.size(); ++i) body[i] = static_cast<char>(i * 31 >> 7);
    RawServer server({responseWithBody("200 OK", "", body)});
    const DownloadResult result = downloadFile(server.address());
    EXPECT_EQ(result.error, "");
    EXPECT_TRUE(result.body == body);
}

TEST(Download, anotherThreadCanCloseADownloadInEveryState) {
    const std::string endlessResponse = "HTTP/1.1 200 OK\r\n\r\n" + std::string(16 << 20, 'x');
    const struct {
        const char* name;
        std::string response;
        bool readsOneByteBeforeClosing;
    } cases[] = {
        {"closed before the response", "", false},
        {"closed before the first read", "HTTP/1.1 200 OK\r\n\r\n", false},
        {"closed while the receive buffer is full", endlessResponse, true},
        {"closed while a read waits", "HTTP/1.1 200 OK\r\n\r\nx", true},
    };
    for (const auto& [name, response, readsOneByteBeforeClosing] : cases) {
        RawServer server({response}, RawServer::AfterResponse::keepOpen);
        std::promise<void> firstByteRead;
        std::promise<DownloadResult> resultPromise;
        const auto download = Download::start(server.address(), {}, [&](Download& reader) {
            char byte[1];
            if (readsOneByteBeforeClosing) {
                EXPECT_EQ(reader.read(byte), 1u);
                firstByteRead.set_value();
            }
            while (!reader.isClosed() && response.size() > 1000) std::this_thread::yield();
            resultPromise.set_value(readAll(reader));
        });
        if (readsOneByteBeforeClosing)
            firstByteRead.get_future().wait();
        else
            server.waitForRequest(0);
        download->close();
        download->close();
        const DownloadResult result = resultPromise.get_future().get();
        EXPECT_EQ(result.body, "") << name;
        EXPECT_EQ(result.error, "the download was closed") << name;
        server.waitForDisconnect(0);
    }

    RawServer server({responseWithBody("200 OK", "", "file")});
    std::promise<DownloadResult> resultPromise;
    const auto completeDownload = Download::start(
        server.address(), {}, [&](Download& reader) { resultPromise.set_value(readAll(reader)); });
    EXPECT_EQ(resultPromise.get_future().get().body, "file");
    completeDownload->close();

    RawServer unreadServer({"HTTP/1.1 200 OK\r\n\r\nbegin"}, RawServer::AfterResponse::keepOpen);
    Download::start(unreadServer.address(), {}, [](Download&) {});
    unreadServer.waitForDisconnect(0);
}

TEST(Download, downloadsCanStartAndCloseOtherDownloadsInTheirCallbacks) {
    RawServer server({responseWithBody("200 OK", "", std::string(100'000, 'x'))});
    std::mutex mutex;
    std::vector<std::shared_ptr<Download>> downloads;
    std::atomic<int> remainingCount = 200;
    const auto allDoneLatch = std::make_shared<std::latch>(200);
    std::function<void()> startNextDownload = [&] {
        if (remainingCount-- <= 0) return;
        const auto newDownload = Download::start(server.address(), {}, [&, allDoneLatch](Download& download) {
            readAll(download);
            startNextDownload();
            std::shared_ptr<Download> otherDownload;
            {
                const std::lock_guard lock(mutex);
                if (!downloads.empty()) otherDownload = downloads[downloads.size() / 2];
            }
            if (otherDownload) otherDownload->close();
            allDoneLatch->count_down();
        });
        const std::lock_guard lock(mutex);
        downloads.push_back(newDownload);
    };
    for (int i = 0; i < 7; ++i) startNextDownload();
    allDoneLatch->wait();
}

/// network::stopTransfers() can't be undone, so this test calls it in a process of its own.
TEST(Download, stoppingTheNetworkEndsAllDownloadsPermanently) {
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto stopNetwork = [] {
        RawServer silentServer({""}, RawServer::AfterResponse::keepOpen);
        std::atomic<int> failures = 0;
        std::function<void(Download&)> readAndRetryOnError = [&](Download& download) {
            if (readAll(download).error.empty()) return;
            ++failures;
            Download::start(silentServer.address(), {}, readAndRetryOnError);
        };
        for (int i = 0; i < 3; ++i) Download::start(silentServer.address(), {}, readAndRetryOnError);
        silentServer.waitForRequest(2);
        network::stopTransfers();
        const int failuresAtStop = failures;
        EXPECT_GE(failuresAtStop, 3);
        EXPECT_TRUE(Download::start(silentServer.address(), {}, readAndRetryOnError)->isClosed());
        EXPECT_EQ(failures, failuresAtStop);
    };
    EXPECT_EXIT((stopNetwork(), std::exit(HasFailure())), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace engine
