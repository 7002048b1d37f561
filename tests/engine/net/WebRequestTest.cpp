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
const WebRequest& wait(const std::shared_ptr<WebRequest>& request) {
    while (!request->isDone()) {
        mainThread::runPostedTasks();
        std::this_thread::yield();
    }
    return *request;
}

/// A web server in this process. Unlike RawServer, it only sends valid answers.
class WebServer {
public:
    explicit WebServer(std::unique_ptr<httplib::Server> made = std::make_unique<httplib::Server>())
        : server(std::move(made)), port(server->bind_to_any_port("127.0.0.1")) {}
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

std::string answer(const std::string& headers, const std::string& body) {
    return "HTTP/1.1 200 OK\r\nConnection: close\r\n" + headers +
           "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

TEST(WebRequest, responsesAreReturnedAsRawBytesOrUtf8Text) {
    const std::string bytes("\xEF\xBB\xBF\xE5\x9B\xBE\xFF\0end", 11);
    RawServer server({answer("Content-Encoding: gzip\r\n", bytes)});
    const auto request = WebRequest::get(server.address() + "/a b/\xE5\x9B\xBE.txt?a=1%20|");
    EXPECT_FALSE(request->isDone());
    wait(request);
    EXPECT_EQ(request->error(), "");
    EXPECT_EQ(request->status(), 200);
    EXPECT_EQ(request->progress(), 1);
    EXPECT_EQ(request->bytes(), bytes);
    EXPECT_EQ(request->text(), std::string("\xEF\xBB\xBF\xE5\x9B\xBE\xEF\xBF\xBD\0end", 13));
    EXPECT_EQ(request->takeBytes(), bytes);
    EXPECT_THAT(server.request(0), StartsWith("GET /file/a%20b/%E5%9B%BE.txt?a=1%20| HTTP/1.1\r\n"));
    EXPECT_THAT(server.request(0), testing::Not(HasSubstr("Accept-Encoding")));
}

TEST(WebRequest, formFieldsKeepTheirOrderAndRawBytesHaveNoContentType) {
    WebServer server;
    server->Post("/form", [](const httplib::Request& request, httplib::Response& response) {
        response.set_content(request.get_header_value("Content-Type") + "\n" + request.body, "text/plain");
    });
    server->Post("/files", [](const httplib::Request&, httplib::Response& response,
                              const httplib::ContentReader& reader) {
        std::string seen;
        reader(
            [&seen](const httplib::MultipartFormData& part) {
                seen += part.name + "," + part.filename + "," + part.content_type + ",";
                return true;
            },
            [&seen](const char* bytes, size_t length) {
                seen.append(bytes, length) += "\n";
                return true;
            });
        response.set_content(seen, "text/plain");
    });
    server->Put("/raw", [](const httplib::Request& request, httplib::Response& response) {
        response.set_content(request.body + (request.has_header("Content-Type") ? " typed" : " untyped"),
                             "text/plain");
    });
    server.start();

    const auto form = WebRequest::post(
        server.address("/form"), {{"token", "a+b/c="}, {"content", "\xE5\x9B\xBE & co"}, {"empty", ""}});
    const auto files =
        WebRequest::postMultipart(server.address("/files"), {{.name = "file",
                                                              .content = std::string("\0png", 4),
                                                              .fileName = "head.png",
                                                              .contentType = "image/png"},
                                                             {.name = "role_id", .content = "7"},
                                                             {.name = "channel", .content = "x"}});
    const auto raw = WebRequest::put(server.address("/raw"), "bytes");

    EXPECT_EQ(wait(form).text(),
              "application/x-www-form-urlencoded\ntoken=a%2Bb%2Fc%3D&content=%E5%9B%BE%20%26%20co&empty=");
    EXPECT_EQ(wait(files).bytes(),
              std::string("file,head.png,image/png,\0png\nrole_id,,,7\nchannel,,,x\n", 53));
    EXPECT_EQ(wait(raw).text(), "bytes untyped");
}

TEST(WebRequest, invalidServerResponsesAreReportedAsErrors) {
    const std::string redirectResponse =
        "HTTP/1.1 302 Found\r\nConnection: close\r\nLocation: /again\r\nContent-Length: 0\r\n\r\n";
    const struct {
        const char* name;
        std::string answer;
        const char* error;
    } cases[] = {
        {"missing file", "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\npage",
         "the server answered with 404"},
        {"broken off", "HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nbegin", "95 bytes remaining"},
        {"broken off between chunks", "HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n5\r\nbegin\r\n",
         ""},
        {"too much", answer("", std::string(2000, 'x')), "the answer is longer than 1000 bytes"},
        {"too much without a length", "HTTP/1.1 200 OK\r\n\r\n" + std::string(2000, 'x'),
         "the answer is longer than 1000 bytes"},
        {"no answer", "", ""},
        {"no HTTP", "hello, who is there?\r\n\r\n", ""},
        {"endless redirects", redirectResponse, "redirects"},
        {"a redirect into our files", "HTTP/1.1 302 Found\r\nLocation: file:///etc/hostname\r\n\r\n", ""},
    };
    for (const auto& [name, answer, error] : cases) {
        RawServer server({answer});
        const auto request = WebRequest::get(server.address(), {.maxBytes = 1000});
        EXPECT_NE(wait(request).error(), "") << name;
        EXPECT_THAT(request->error(), HasSubstr(error)) << name;
    }
    Listener nobody;
    nobody.close();
    EXPECT_NE(wait(WebRequest::get(nobody.address())).error(), "");
    EXPECT_EQ(wait(WebRequest::get("http:///images/bag.png")).error(), "there is no host in the address");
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
        EXPECT_THAT(wait(request).error(), HasSubstr("certificate"));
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
    const std::string package = "jar:file://" + folder / "game.apk!/assets/";
    const struct {
        std::string address, bytes;
        bool exists;
    } cases[] = {
        {"file://" + folder / "a%20b?c#\xE5\x9B\xBE.txt", "literal", true},
        {folder / "a%20b?c#\xE5\x9B\xBE.txt", "literal", true},
        {folder / "empty", "", true},
        {package + "configs/a?b.txt", "packed", true},
        {package + "configs/b.txt", "", false},
        {package + "configs", "", false},
        {"jar:file://" + folder / "game.apk", "", false},
        {"jar:file://" + folder / "empty!/assets/a", "", false},
        {"file://" + folder / "missing", "", false},
        {folder.path, "", false},
        {"ftp://127.0.0.1/file", "", false},
        {"", "", false},
    };
    for (const auto& [address, bytes, exists] : cases) {
        const auto request = WebRequest::get(address);
        EXPECT_EQ(wait(request).error().empty(), exists) << address << ": " << request->error();
        EXPECT_EQ(request->bytes(), bytes) << address;
    }
    EXPECT_NE(wait(WebRequest::put(folder / "empty", "text")).error(), "");

    files::write(folder / "game.apk",
                 makeZip({{"assets/new.txt", "of the next version, longer than before"}}));
    EXPECT_EQ(wait(WebRequest::get(package + "new.txt")).text(), "of the next version, longer than before");
}

TEST(WebRequest, aDownloadedFileIsStoredOnlyWhenComplete) {
    const TemporaryFolder folder;
    const std::string target = folder / "video/new.mp4";
    const auto load = [&](const std::string& answer) {
        RawServer server({answer});
        return wait(WebRequest::get(server.address(), {.outputPath = target, .maxBytes = 7})).error();
    };
    EXPECT_EQ(load(answer("", "picture")), "");
    EXPECT_EQ(load(answer("", "pictures")), "the answer is longer than 7 bytes");
    EXPECT_EQ(files::read(target), "picture");
    EXPECT_NE(load("HTTP/1.1 404 Not Found\r\nContent-Length: 2\r\n\r\nno"), "");
    EXPECT_NE(load("HTTP/1.1 200 OK\r\nContent-Length: 100\r\n\r\nbegin"), "");
    EXPECT_EQ(files::read(target), "picture");
    EXPECT_EQ(load(answer("", "")), "");
    EXPECT_EQ(files::read(target), "");
    EXPECT_EQ(files::filesIn(folder / "video").size(), 1u);

    files::write(folder / "source", "copied");
    const auto copy = WebRequest::get(folder / "source", {.outputPath = target, .needsMd5 = true});
    EXPECT_EQ(wait(copy).error(), "");
    EXPECT_EQ(copy->md5(), toHex(md5("copied")));
    EXPECT_EQ(files::read(target), "copied");
    EXPECT_NE(wait(WebRequest::get(folder / "source", {.outputPath = target + "/below a file"})).error(), "");
}

TEST(WebRequest, cookiesAreSentUntilTheyAreDeleted) {
    RawServer server({answer("Set-Cookie: session=7; Path=/\r\n", ""), answer("", "")});
    for (int i = 0; i < 2; ++i) wait(WebRequest::get(server.address()));
    WebRequest::clearCookies();
    wait(WebRequest::get(server.address()));
    EXPECT_THAT(server.request(0), testing::Not(HasSubstr("Cookie:")));
    EXPECT_THAT(server.request(1), HasSubstr("Cookie: session=7"));
    EXPECT_THAT(server.request(2), testing::Not(HasSubstr("Cookie:")));
}

TEST(WebRequest, aRequestFailsAfterItsTimeLimit) {
    Clock& clock = Clock::getInstance();
    clock.hold();
    RawServer silent({""}, RawServer::Then::hold);
    const auto unlimited = WebRequest::get(silent.address());
    const auto limited = WebRequest::get(silent.address(), {.timeLimit = 6});
    silent.request(1);
    clock.advance(5.9);
    EXPECT_FALSE(limited->isDone());
    clock.advance(0.2);
    EXPECT_TRUE(limited->isDone());
    EXPECT_EQ(limited->error(), "no answer within 6 s");
    EXPECT_FALSE(unlimited->isDone());

    // The time limit has no effect on a request that is done.
    RawServer server({answer("", "late")});
    const auto answered = WebRequest::get(server.address(), {.timeLimit = 6});
    wait(answered);
    clock.advance(60);
    EXPECT_EQ(answered->error(), "");
}

TEST(WebRequest, aRequestStopsWhenDisposedButNotWhenReleased) {
    RawServer server({""}, RawServer::Then::hold);
    const auto disposed = WebRequest::get(server.address());
    server.request(0);
    disposed->dispose();
    EXPECT_TRUE(disposed->isDone());
    EXPECT_NE(disposed->error(), "");
    server.waitForDisconnect(0);
    mainThread::runPostedTasks();
    disposed->dispose();

    WebRequest::post(server.address(), {{"event", "login"}});
    EXPECT_THAT(server.request(1), StartsWith("POST /file"));
}

TEST(WebRequest, webRequestsStartNoNewThreads) {
    const auto threads = [] {
        const std::filesystem::directory_iterator all("/proc/self/task");
        return std::distance(begin(all), end(all));
    };
    RawServer silent({""}, RawServer::Then::hold);
    std::vector<std::shared_ptr<WebRequest>> requests{WebRequest::get(silent.address())};
    silent.request(0);
    const auto before = threads();
    for (int i = 0; i < 50; ++i) requests.push_back(WebRequest::get(silent.address()));
    silent.request(50);
    EXPECT_EQ(threads(), before);
}

}  // namespace
}  // namespace engine
