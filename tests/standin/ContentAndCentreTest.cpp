#include "standin/content/CentreServer.h"
#include "standin/content/ContentServer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <httplib.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <memory>
#include <string>

namespace standin {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class ContentServerTest : public testing::Test {
protected:
    ContentServerTest() {
        std::filesystem::create_directories(folder + "/_app");
        write("/lua", "0123456789");
        write("/_app/new.apk", "package");
    }
    ~ContentServerTest() override { std::filesystem::remove_all(folder); }

    void write(const std::string& path, const std::string& bytes) const {
        std::ofstream(folder + path) << bytes;
    }
    httplib::Result get(const std::string& path, const std::string& range = {}) {
        return httplib::Client("http://" + server->webServer().host())
            .Get(server->path(path), range.empty() ? httplib::Headers() : httplib::Headers{{"Range", range}});
    }

    const std::string folder = testing::TempDir() + "content" + std::to_string(getpid());
    std::unique_ptr<ContentServer> server;
};

TEST_F(ContentServerTest, theContentServerPublishesTheFilesOfItsFolder) {
    server = std::make_unique<ContentServer>(
        folder, Publication{.res = 5, .mandatoryPrefixes = {"/lua"}, .extraVersionMembers = "\"timeout\":1"});
    EXPECT_EQ(get("/all_android.data")->body, "/lua,781e5e245d69b566979b86e28d23f2c7,10,2,1\n");
    EXPECT_EQ(get("/version_android.txt")->body, R"({"res":5,"app":0,"dll":0,"timeout":1})");
    EXPECT_EQ(get("/lua?a=5")->body, "0123456789");
    EXPECT_EQ(get("/_app/new.apk")->body, "package");
    EXPECT_EQ(get("/missing")->status, 404);
    EXPECT_EQ(get("/../content")->status, 404);
}

TEST_F(ContentServerTest, theContentServerAcceptsOnlyOpenEndedByteRanges) {
    server = std::make_unique<ContentServer>(folder);
    const struct {
        const char* range;
        int status;
        const char* body;
    } cases[]{{"bytes=4-", 206, "456789"},
              {"bytes=0-", 206, "0123456789"},
              {"bytes=10-", 416, ""},
              {"bytes=1-2", 400, ""}};
    for (const auto& testCase : cases) {
        const auto response = get("/lua", testCase.range);
        EXPECT_EQ(response->status, testCase.status) << testCase.range;
        EXPECT_EQ(response->body, testCase.body) << testCase.range;
    }
    EXPECT_EQ(get("/lua", "bytes=4-")->get_header_value("Content-Range"), "bytes 4-9/10");
}

TEST_F(ContentServerTest, theContentServerSimulatesTheRequestedFaults) {
    server = std::make_unique<ContentServer>(folder);
    server->webServer().failRequests(server->path("/lua"), Fault::ignoresRange, 1);
    EXPECT_EQ(get("/lua", "bytes=4-")->body, "0123456789");
    server->webServer().failRequests("", Fault::wrongBytes, 1);
    EXPECT_EQ(get("/lua")->body, "1032547698");
    server->webServer().failRequests("", Fault::cutOff, 1);
    EXPECT_FALSE(get("/lua"));
    server->webServer().failRequests("", Fault::captivePortalPage);
    EXPECT_THAT(get("/lua")->body, HasSubstr("<html>"));
    server->webServer().stopFailing();
    EXPECT_EQ(get("/lua")->body, "0123456789");
    EXPECT_EQ(server->webServer().requestCount(server->path("/lua")), 5u);
}

// Valid requests are covered by the tests of the client, which sends them.
TEST(CentreServerTest, theCentreServerRefusesMalformedLoginRequests) {
    CentreServer centre;
    httplib::Client client("http://" + centre.webServer().host());
    const std::string wronglyEncryptedToken = "aaaaaaaaS1ZPZmZxUGZpY3lkM0VLdw==bbbbbbbb";
    const struct {
        httplib::Params form;
        const char* reason;
    } cases[]{{{{"uid", "dev1"}}, "has no \"tokenstr\""},
              {{{"tokenstr", "{}"}}, "too short"},
              {{{"tokenstr", "12345678not Base64!12345678"}}, "no Base64"},
              {{{"tokenstr", wronglyEncryptedToken}}, "isn't enciphered"}};
    for (const auto& testCase : cases) {
        const auto response = client.Post("/single/login", testCase.form);
        EXPECT_EQ(response->status, 400);
        EXPECT_THAT(response->body, HasSubstr(testCase.reason));
        EXPECT_THAT(centre.clientErrors().back(), HasSubstr(testCase.reason));
    }
    EXPECT_EQ(client.Get("/single/login")->status, 400);
    EXPECT_THAT(centre.receivedForms(), IsEmpty());
}

}  // namespace
}  // namespace standin
