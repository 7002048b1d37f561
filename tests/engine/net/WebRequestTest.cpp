#include "engine/app/Clock.h"
#include "engine/app/Files.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/MainThread.h"
#include "engine/core/Zip.h"
#include "engine/net/WebRequest.h"
#include "tests/engine/app/TemporaryFolder.h"
#include "tests/engine/net/RawServer.h"

#include <gmock/gmock.h>
#include <httplib.h>
#include <openssl/x509.h>

#include <filesystem>
#include <optional>

namespace engine {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

/// Runs the functions that other threads post to the main thread, until the request is done.
const WebRequest& waitUntilDone(const std::shared_ptr<WebRequest>& request) {
    while (!request->isDone()) {
        mainThread::runPostedTasks();
        std::this_thread::yield();
    }
    return *request;
}

/// A web server in this process. Unlike RawServer, it only sends valid responses.
class WebServer {
public:
    explicit WebServer(std::unique_ptr<httplib::Server> httpServer = std::make_unique<httplib::Server>())
        : server(std::move(httpServer)), port(server->bind_to_any_port("127.0.0.1")) {}
    ~WebServer() {
        if (thread.joinable()) {
            server->stop();
            thread.join();
        }
    }

    httplib::Server* operator->() { return server.get(); }
    void start() {
        server->set_keep_alive_max_count(1);  // otherwise stop() waits for idle connections
        thread = std::thread([this] { server->listen_after_bind(); });
    }
    std::string address(const std::string& path, const std::string& scheme = "http") const {
        return scheme + "://127.0.0.1:" + std::to_string(port) + path;
    }

private:
    std::unique_ptr<httplib::Server> server;
    const int port;
    std::thread thread;
};

std::string okResponse(const std::string& headers, const std::string& body) {
    return "HTTP/1.1 200 OK\r\nConnection: close\r\n" + headers +
           "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

TEST(WebRequest, responsesAreReturnedAsRawBytesOrUtf8Text) {
    const std::string bytes("\xEF\xBB\xBF\xE5\x9B\xBE\xFF\0end", 11);
    RawServer server({okResponse("Content-Encoding: gzip\r\n", bytes)});
    const auto request = WebRequest::get(server.address() + "/a b/\xE5\x9B\xBE.txt?a=1%20|");
    EXPECT_FALSE(request->isDone());
    waitUntilDone(request);
    EXPECT_EQ(request->error(), "");
    EXPECT_EQ(request->status(), 200);
    EXPECT_EQ(request->progress(), 1);
    EXPECT_EQ(request->bytes(), bytes);
    EXPECT_EQ(request->text(), std::string("\xEF\xBB\xBF\xE5\x9B\xBE\xEF\xBF\xBD\0end", 13));
    EXPECT_EQ(request->takeBytes(), bytes);
    EXPECT_THAT(server.waitForRequest(0), StartsWith("GET /file/a%20b/%E5%9B%BE.txt?a=1%20| HTTP/1.1\r\n"));
    EXPECT_THAT(server.waitForRequest(0), testing::Not(HasSubstr("Accept-Encoding")));
}

TEST(WebRequest, formFieldsKeepTheirOrderAndRawBytesHaveNoContentType) {
    WebServer server;
    server->Post("/form", [](const httplib::Request& request, httplib::Response& response) {
        response.set_content(request.get_header_value("Content-Type") + "\n" + request.body, "text/plain");
    });
    server->Post("/files", [](const httplib::Request&, httplib::Response& response,
                              const httplib::ContentReader& reader) {
        std::string receivedParts;
        reader(
            [&receivedParts](const httplib::MultipartFormData& part) {
                receivedParts += part.name + "," + part.filename + "," + part.content_type + ",";
                return true;
            },
            [&receivedParts](const char* bytes, size_t length) {
                receivedParts.append(bytes, length) += "\n";
                return true;
            });
        response.set_content(receivedParts, "text/plain");
    });
    server->Put("/raw", [](const httplib::Request& request, httplib::Response& response) {
        response.set_content(request.body + (request.has_header("Content-Type") ? " typed" : " untyped"),
                             "text/plain");
    });
    server.start();

    const auto formRequest = WebRequest::post(
        server.address("/form"), {{"token", "a+b/c="}, {"content", "\xE5\x9B\xBE & co"}, {"empty", ""}});
    const auto multipartRequest =
        WebRequest::postMultipart(server.address("/files"), {{.name = "file",
                                                              .content = std::string("\0png", 4),
                                                              .fileName = "head.png",
                                                              .contentType = "image/png"},
                                                             {.name = "role_id", .content = "7"},
                                                             {.name = "channel", .content = "x"}});
    const auto rawRequest = WebRequest::put(server.address("/raw"), "bytes");

    EXPECT_EQ(waitUntilDone(formRequest).text(),
              "application/x-www-form-urlencoded\ntoken=a%2Bb%2Fc%3D&content=%E5%9B%BE%20%26%20co&empty=");
    EXPECT_EQ(waitUntilDone(multipartRequest).bytes(),
              std::string("file,head.png,image/png,\0png\nrole_id,,,7\nchannel,,,x\n", 53));
    EXPECT_EQ(waitUntilDone(rawRequest).text(), "bytes untyped");
}

TEST(WebRequest, invalidServerResponsesAreReportedAsErrors) {
    const std::string redirectResponse =
        "HTTP/1.1 302 Found\r\nConnection: close\r\nLocation: /again\r\nContent-Length: 0\r\n\r\n";
    const struct {
        const char* name;
        std::string response;
        const char* error;
    } cases[] = {
        {"missing file", "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\npage",
         "the server answered with 404"},
        {"broken off", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nbegin", "95 bytes remaining"},
        {"broken off between chunks", "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n5\r\nbegin\r\n",
         ""},
        {"too long", okResponse("", std::string(2000, 'x')), "the answer is longer than 1000 bytes"},
        {"too long without a declared length", "HTTP/1.1 200 OK\r\n\r\n" + std::string(2000, 'x'),
         "the answer is longer than 1000 bytes"},
        {"no answer", "", ""},
        {"no HTTP", "hello, who is there?\r\n\r\n", ""},
        {"endless redirects", redirectResponse, "redirects"},
        {"a redirect to a local file", "HTTP/1.1 302 Found\r\nLocation: file:///etc/hostname\r\n\r\n", ""},
    };
    for (const auto& [name, response, error] : cases) {
        RawServer server({response});
        const auto request = WebRequest::get(server.address(), {.maxBytes = 1000});
        EXPECT_NE(waitUntilDone(request).error(), "") << name;
        EXPECT_THAT(request->error(), HasSubstr(error)) << name;
    }
    ListeningSocket closedSocket;
    closedSocket.close();
    EXPECT_NE(waitUntilDone(WebRequest::get(closedSocket.address())).error(), "");
    EXPECT_EQ(waitUntilDone(WebRequest::get("http:///images/bag.png")).error(),
              "there is no host in the address");
}

TEST(WebRequest, aSelfSignedCertificateIsRefused) {
    EVP_PKEY* key = EVP_RSA_gen(2048);
    X509* certificate = X509_new();
    X509_gmtime_adj(X509_getm_notBefore(certificate), -60);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("127.0.0.1"),
                               -1, -1, 0);
    X509_set_issuer_name(certificate, name);
    X509_sign(certificate, key, EVP_sha256());
    {
        WebServer server(std::make_unique<httplib::SSLServer>(certificate, key));
        server->Get("/", [](const httplib::Request&, httplib::Response& response) {
            response.set_content("secret", "text/plain");
        });
        server.start();
        const auto request = WebRequest::get(server.address("/", "https"));
        EXPECT_THAT(waitUntilDone(request).error(), HasSubstr("certificate"));
        EXPECT_EQ(request->bytes(), "");
    }
    X509_free(certificate);
    EVP_PKEY_free(key);
}

TEST(WebRequest, localFileAddressesAreReadWithoutUrlDecoding) {
    const TemporaryFolder folder;
    files::write(folder / "a%20b?c#\xE5\x9B\xBE.txt", "literal");
    files::write(folder / "empty", "");
    files::write(folder / "game.apk", makeZip({{"assets/", ""}, {"assets/configs/a?b.txt", "packed"}}));
    const std::string packageAddress = "jar:file://" + folder / "game.apk!/assets/";
    const struct {
        std::string address, bytes;
        bool exists;
    } cases[] = {
        {"file://" + folder / "a%20b?c#\xE5\x9B\xBE.txt", "literal", true},
        {folder / "a%20b?c#\xE5\x9B\xBE.txt", "literal", true},
        {folder / "empty", "", true},
        {packageAddress + "configs/a?b.txt", "packed", true},
        {packageAddress + "configs/b.txt", "", false},
        {packageAddress + "configs", "", false},
        {"jar:file://" + folder / "game.apk", "", false},
        {"jar:file://" + folder / "empty!/assets/a", "", false},
        {"file://" + folder / "missing", "", false},
        {folder.path, "", false},
        {"ftp://127.0.0.1/file", "", false},
        {"", "", false},
    };
    for (const auto& [address, bytes, exists] : cases) {
        const auto request = WebRequest::get(address);
        EXPECT_EQ(waitUntilDone(request).error().empty(), exists) << address << ": " << request->error();
        EXPECT_EQ(request->bytes(), bytes) << address;
    }
    EXPECT_NE(waitUntilDone(WebRequest::put(folder / "empty", "text")).error(), "");

    files::write(folder / "game.apk",
                 makeZip({{"assets/new.txt", "of the next version, longer than before"}}));
    EXPECT_EQ(waitUntilDone(WebRequest::get(packageAddress + "new.txt")).text(),
              "of the next version, longer than before");
}

TEST(WebRequest, aDownloadedFileIsStoredOnlyWhenComplete) {
    const TemporaryFolder folder;
    const std::string targetPath = folder / "video/new.mp4";
    const auto downloadToTarget = [&](const std::string& response) {
        RawServer server({response});
        return waitUntilDone(WebRequest::get(server.address(), {.outputPath = targetPath, .maxBytes = 7}))
            .error();
    };
    EXPECT_EQ(downloadToTarget(okResponse("", "picture")), "");
    EXPECT_EQ(downloadToTarget(okResponse("", "pictures")), "the answer is longer than 7 bytes");
    EXPECT_EQ(files::read(targetPath), "picture");
    EXPECT_NE(downloadToTarget("HTTP/1.1 404 Not Found\r\nContent-Length: 2\r\n\r\nno"), "");
    EXPECT_NE(downloadToTarget("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nbegin"), "");
    EXPECT_EQ(files::read(targetPath), "picture");
    EXPECT_EQ(downloadToTarget(okResponse("", "")), "");
    EXPECT_EQ(files::read(targetPath), "");
    EXPECT_EQ(files::filesIn(folder / "video").size(), 1u);

    files::write(folder / "source", "copied");
    const auto copyRequest = WebRequest::get(folder / "source", {.outputPath = targetPath, .needsMd5 = true});
    EXPECT_EQ(waitUntilDone(copyRequest).error(), "");
    EXPECT_EQ(copyRequest->md5(), toHex(md5("copied")));
    EXPECT_EQ(files::read(targetPath), "copied");
    EXPECT_NE(waitUntilDone(WebRequest::get(folder / "source", {.outputPath = targetPath + "/below a file"}))
                  .error(),
              "");
}

TEST(WebRequest, cookiesAreSentUntilTheyAreDeleted) {
    RawServer server({okResponse("Set-Cookie: session=7; Path=/\r\n", ""), okResponse("", "")});
    for (int i = 0; i < 2; ++i) waitUntilDone(WebRequest::get(server.address()));
    WebRequest::clearCookies();
    waitUntilDone(WebRequest::get(server.address()));
    EXPECT_THAT(server.waitForRequest(0), testing::Not(HasSubstr("Cookie:")));
    EXPECT_THAT(server.waitForRequest(1), HasSubstr("Cookie: session=7"));
    EXPECT_THAT(server.waitForRequest(2), testing::Not(HasSubstr("Cookie:")));
}

TEST(WebRequest, aRequestFailsAfterItsTimeLimit) {
    Clock& clock = Clock::getInstance();
    clock.freeze();
    RawServer silentServer({""}, RawServer::AfterResponse::keepOpen);
    const auto unlimitedRequest = WebRequest::get(silentServer.address());
    const auto limitedRequest = WebRequest::get(silentServer.address(), {.timeLimit = 6});
    silentServer.waitForRequest(1);
    clock.advance(5.9);
    EXPECT_FALSE(limitedRequest->isDone());
    clock.advance(0.2);
    EXPECT_TRUE(limitedRequest->isDone());
    EXPECT_EQ(limitedRequest->error(), "no answer within 6 s");
    EXPECT_FALSE(unlimitedRequest->isDone());

    // The time limit has no effect on a request that is done.
    RawServer server({okResponse("", "late")});
    const auto answeredRequest = WebRequest::get(server.address(), {.timeLimit = 6});
    waitUntilDone(answeredRequest);
    clock.advance(60);
    EXPECT_EQ(answeredRequest->error(), "");
}

TEST(WebRequest, progressGrowsEvenIfTheServerDoesntSendTheLength) {
    RawServer server({"HTTP/1.1 200 OK\r\n\r\nbegin"}, RawServer::AfterResponse::keepOpen);
    const auto request = WebRequest::get(server.address());
    while (request->progress() == 0) std::this_thread::yield();
    EXPECT_LT(request->progress(), 1);
}

TEST(WebRequest, aRequestStopsWhenDisposedButNotWhenReleased) {
    RawServer server({""}, RawServer::AfterResponse::keepOpen);
    const auto disposedRequest = WebRequest::get(server.address());
    server.waitForRequest(0);
    disposedRequest->dispose();
    EXPECT_TRUE(disposedRequest->isDone());
    EXPECT_NE(disposedRequest->error(), "");
    server.waitForDisconnect(0);
    mainThread::runPostedTasks();
    disposedRequest->dispose();

    WebRequest::post(server.address(), {{"event", "login"}});
    EXPECT_THAT(server.waitForRequest(1), StartsWith("POST /file"));
}

TEST(WebRequest, webRequestsStartNoNewThreads) {
    const auto countThreads = [] {
        const std::filesystem::directory_iterator threadFolders("/proc/self/task");
        return std::distance(begin(threadFolders), end(threadFolders));
    };
    RawServer silentServer({""}, RawServer::AfterResponse::keepOpen);
    std::vector<std::shared_ptr<WebRequest>> requests{WebRequest::get(silentServer.address())};
    silentServer.waitForRequest(0);
    const auto initialThreadCount = countThreads();
    for (int i = 0; i < 50; ++i) requests.push_back(WebRequest::get(silentServer.address()));
    silentServer.waitForRequest(50);
    EXPECT_EQ(countThreads(), initialThreadCount);
}

}  // namespace
}  // namespace engine
