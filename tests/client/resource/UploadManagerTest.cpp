#include "client/core/Deployment.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/ServerConfig.h"
#include "client/core/crypto/AESClass.h"
#include "client/data/PlayerData.h"
#include "client/data/RoleData.h"
#include "client/resource/UploadManager.h"
#include "client/resource/UrlManager.h"
#include "engine/app/Clock.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/net/Network.h"
#include "engine/script/BoundClass.h"
#include "engine/script/State.h"
#include "standin/content/CentreServer.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <httplib.h>

#include <thread>

namespace client {

void bindUploadManager(const engine::script::Module& module);

namespace {

using engine::Json;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

class UploadManagerTest : public testing::Test {
protected:
    UploadManagerTest() {
        ServerConfig::center_server = centre.web().host();
        engine::log::listen([this](const engine::LogLine& line) { logged += line.text + '\n'; });
    }
    ~UploadManagerTest() override { engine::network::stop(); }

    static void tick() {
        engine::log::deliver();
        engine::mainThread::runPostedTasks();
        FrameTimerManager::getInstance().frameHandle(true);
        std::this_thread::yield();
    }
    /// Stops the clock, and advances it by this many seconds.
    static void pass(double seconds) {
        engine::Clock::getInstance().hold();
        engine::Clock::getInstance().advance(seconds);
        tick();
    }
    void waitForAnswers(std::size_t count) const {
        while (answers.size() < count) tick();
    }
    std::string ask(const std::string& url, const Json::Members& form) {
        uploads.uploadPhpPost(url, form, done, error);
        waitForAnswers(1);
        return std::exchange(answers, {}).front();
    }

    standin::CentreServer centre;
    UploadManager& uploads = UploadManager::getInstance();
    std::vector<std::string> answers;
    std::string logged;
    const PhpPostCompleteCallBack done = [this](const std::string& text, const engine::Value& param) {
        answers.push_back(text + param.text());
    };
    const PhpPostErrorCallBack error = [this](const std::string& text, const engine::Value& param) {
        answers.push_back("failed: " + text + param.text());
    };
};

TEST_F(UploadManagerTest, theCentreServerAnswersAllRequestsOfTheLogin) {
    const Json::Members who{
        {"uid", "dev1"}, {"sdkUserId", ""}, {"userId", ""}, {"v", "1.0.1.1"}, {"package", 5000001}};
    const auto with = [&](const Json::Members& more) {
        Json::Members form = who;
        for (const auto& [name, value] : more) form.set(name, value);
        return form;
    };
    const Json login = Json::read(AESClass::getDecryptPhpContent(
        ask(UrlManager::prefixRequestLoginStr(), with({{"ChannelSortId", ""},
                                                       {"CurrSDKChannelSortId", ""},
                                                       {"device", ""},
                                                       {"mac", ""},
                                                       {"pefix_ext", ""}}))));
    EXPECT_EQ(login["server"][0]["flag"].toText(), "test1");
    const Json recommended = Json::read(AESClass::getDecryptPhpContent(
        ask(UrlManager::prefixRequestRecomStr(), with({{"account", "dev1"}, {"pefix_ext", ""}}))));
    EXPECT_EQ(recommended["server"][0]["server_port"].toInt32(), 6010);
    for (const std::string& url :
         {UrlManager::prefixRequestServerStateStr(), UrlManager::prefixRequestServerListStr()})
        EXPECT_EQ(
            Json::read(ask(url, with({{"server_flag", "test1"}, {"account", "dev1"}, {"pefix_ext", ""}}))),
            login);
    EXPECT_EQ(
        AESClass::getDecryptPhpContent(ask(UrlManager::prefixRequestReportUrl(),
                                           {{"func", "baseClientConfig"}, {"package", "1"}, {"v", "1.0"}})),
        R"({"code":1,"msg":"","data":{}})");

    const std::string token = AESClass::randomKeyAndEncryContent(
        AESClass::decodeSdkStrToJson("func=notice&package=5000001&gzencode=1"));
    uploads.uploadPhpPost(UrlManager::prefixRequestReportUrl(), token, done, error, " for me");
    waitForAnswers(1);
    EXPECT_THAT(answers, ElementsAre("\"\" for me"));
    EXPECT_THAT(centre.clientErrors(), IsEmpty());
    EXPECT_THAT(logged, Not(HasSubstr(token)));
    EXPECT_THAT(logged, Not(HasSubstr("dev1")));
}

TEST_F(UploadManagerTest, scriptsCanSendRequestsToTheCentreServer) {
    engine::script::State scripts([](const std::string&) { return std::nullopt; });
    bindUploadManager(engine::script::Module(scripts.lua()));
    scripts.findTable("_G").set("url", UrlManager::prefixRequestReportUrl());
    scripts.runCode(R"(
        UploadManager.getInstance():uploadPhpPost(url, {func = "notice", package = "5000001"},
            function(text, param) answer = text .. param end, function(text) answer = text end, " for me")
    )",
                    "test");
    while (!scripts.findTable("_G").exact<std::string>("answer")) tick();
    EXPECT_EQ(scripts.findTable("_G").get<std::string>("answer"), "\"\" for me");
    EXPECT_THAT(centre.clientErrors(), IsEmpty());

    scripts.runCode("UploadManager.getInstance():uploadPhpPost(url, {half = 0.5, whole = 2, yes = true})",
                    "test");
    while (centre.forms().size() < 2) tick();
    const Json form = Json::read(centre.forms().back());
    EXPECT_TRUE(form["half"].isNumber() && form["whole"].isNumber() && form["yes"].isBoolean());
    EXPECT_EQ(form["half"].toDouble(), 0.5);
    uploads.dispose();
}

TEST_F(UploadManagerTest, scriptsCanUploadPicturesButNoOtherFiles) {
    const engine::TemporaryFolder folder;
    const std::string picture = "\x89PNG\r\n\x1a\n and so on";
    engine::files::write(folder / "head.png", picture);
    engine::files::write(folder / "settings.json", "a secret");
    engine::script::State scripts([](const std::string&) { return std::nullopt; });
    bindUploadManager(engine::script::Module(scripts.lua()));
    const engine::script::Table globals = scripts.findTable("_G");
    globals.set("url", "http://" + centre.web().host());
    globals.set("folder", folder.path);
    globals.set("picture", picture);
    scripts.runCode(R"(
        uploads = UploadManager.getInstance()
        heard = ""
        local function failed(window, text) heard = heard .. text .. "," end
        for _, content in ipairs{"no picture", folder .. "/none.png", folder .. "/settings.json"} do
            uploads:uploadFile(url, content, "head.png", {}, failed, failed)
        end
        uploads:uploadFile(url, picture, "head.png", {}, failed, failed)
        uploads:uploadFile(url, folder .. "/head.png", "head.png", {}, failed, failed)
        isUnderWay = uploads:getByUploadFile(folder .. "/head.png") ~= nil
        isOther = uploads:getByUploadFile(folder .. "/settings.json") ~= nil
    )",
                    "test");
    EXPECT_EQ(globals.get<std::string>("heard"), "no file,no file,no picture,");
    EXPECT_TRUE(globals.get<bool>("isUnderWay"));
    EXPECT_FALSE(globals.get<bool>("isOther"));
    while (centre.web().requests().size() < 2) tick();
    uploads.dispose();
}

TEST_F(UploadManagerTest, aFailedRequestDoesntAffectOtherRequests) {
    const std::string& url = UrlManager::prefixRequestReportUrl();
    const Json::Members form{{"func", "baseClientConfig"}, {"package", "1"}, {"v", "1.0"}};
    EXPECT_THROW(uploads.uploadPhpPost(url, Json::Members{{"gzencode", 1}}), engine::ArgumentError);

    centre.web().fail("", standin::Fault::captivePortalPage, 1);
    EXPECT_EQ(ask(url, form), "failed: Error decompressing byte array");
    centre.web().fail("", standin::Fault::unavailable, 1);
    EXPECT_THAT(ask(url, form), HasSubstr("failed: "));

    // The server never completes its answer to the first request, which fails after 10 s. The second request
    // is answered before that.
    centre.web().fail("", standin::Fault::stall, 1);
    uploads.uploadPhpPost(url, form, done, error, " first");
    while (centre.web().requests().size() < 3) tick();
    uploads.uploadPhpPost(url, form, done, error, " second");
    waitForAnswers(1);
    EXPECT_THAT(answers[0], HasSubstr(" second"));
    pass(10.1);
    EXPECT_EQ(answers[1], "failed: upload time out first");
}

TEST_F(UploadManagerTest, anUploadCallbackMayThrowOrSendAnotherRequest) {
    const std::string& url = UrlManager::prefixRequestReportUrl();
    const Json::Members form{{"func", "baseClientConfig"}, {"package", "1"}, {"v", "1.0"}};
    int calls = 0;
    const PhpPostCompleteCallBack again = [&](const std::string&, const engine::Value&) {
        if (++calls == 1) uploads.uploadPhpPost(url, form, done);
        throw engine::Error("a window has gone");
    };
    uploads.uploadPhpPost(url, form, again);
    waitForAnswers(1);
    pass(1);
    EXPECT_EQ(calls, 1);

    uploads.uploadPhpPost(url, form, done, error);
    uploads.dispose();
    pass(1);
    pass(10);
    EXPECT_EQ(answers.size(), 1u);
}

TEST_F(UploadManagerTest, aPictureIsUploadedOnceWithASignature) {
    Deployment::getInstance().uploadSalt = "0123456789012345678901";
    PlayerData::getInstance().data().roleId = 42;
    PlayerData::getInstance().data().nickname("阿甲");
    httplib::Server server;
    server.Post("/picture", [&](const httplib::Request& request, httplib::Response& response) {
        const auto field = [&](const char* name) { return request.get_file_value(name).content; };
        EXPECT_EQ(request.get_file_value("file").filename, "head.png");
        EXPECT_EQ(request.get_file_value("file").content_type, "image/png");
        EXPECT_EQ(field("role_name"), "阿甲");
        EXPECT_EQ(field("sign"), engine::toHex(engine::md5("42" + field("time") + "0123456789012345678901")));
        response.set_content("got " + engine::toHex(engine::md5(field("file"))), "text/plain");
    });
    server.set_keep_alive_max_count(1);
    const std::string url =
        "http://127.0.0.1:" + std::to_string(server.bind_to_any_port("127.0.0.1")) + "/picture";
    std::thread thread([&] { server.listen_after_bind(); });

    const engine::TemporaryFolder folder;
    uploads.uploadFile(url, folder / "head.png", "head.png", done, error);
    EXPECT_THAT(answers, ElementsAre("failed: no file"));
    engine::files::write(folder / "settings.json", "a secret");
    uploads.uploadFile(url, folder / "settings.json", "head.png", done, error);
    const std::string picture = "\x89PNG\r\n\x1a\n and so on";
    engine::files::write(folder / "head.png", picture);
    uploads.uploadFile(url, folder / "head.png", "head.png", error, error);
    uploads.uploadFile(url, folder / "head.png", "head.png", done, error);
    waitForAnswers(3);
    pass(1);
    EXPECT_THAT(answers, ElementsAre("failed: no file", "failed: no picture",
                                     "got " + engine::toHex(engine::md5(picture))));
    server.stop();
    thread.join();
}

}  // namespace
}  // namespace client
