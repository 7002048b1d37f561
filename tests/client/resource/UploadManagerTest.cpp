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
        ServerConfig::center_server = centreServer.webServer().host();
        engine::log::startListening([this](const engine::LogLine& line) { loggedText += line.text + '\n'; });
    }
    ~UploadManagerTest() override { engine::network::stopTransfers(); }

    static void tick() {
        engine::log::deliverPendingLines();
        engine::mainThread::runPostedTasks();
        FrameTimerManager::getInstance().frameHandle(true);
        std::this_thread::yield();
    }
    /// Stops the clock, and advances it by this many seconds.
    static void advanceClock(double seconds) {
        engine::Clock::getInstance().freeze();
        engine::Clock::getInstance().advance(seconds);
        tick();
    }
    void waitForAnswers(std::size_t count) const {
        while (answers.size() < count) tick();
    }
    std::string postForm(const std::string& url, const Json::Members& form) {
        uploads.uploadPhpPost(url, form, onSuccess, onFailure);
        waitForAnswers(1);
        return std::exchange(answers, {}).front();
    }

    standin::CentreServer centreServer;
    UploadManager& uploads = UploadManager::getInstance();
    std::vector<std::string> answers;
    std::string loggedText;
    const PhpPostCompleteCallBack onSuccess = [this](const std::string& text, const engine::Value& param) {
        answers.push_back(text + param.text());
    };
    const PhpPostErrorCallBack onFailure = [this](const std::string& text, const engine::Value& param) {
        answers.push_back("failed: " + text + param.text());
    };
};

TEST_F(UploadManagerTest, theCentreServerAnswersAllRequestsOfTheLogin) {
    const Json::Members commonFields{
        {"uid", "dev1"}, {"sdkUserId", ""}, {"userId", ""}, {"v", "1.0.1.1"}, {"package", 5000001}};
    const auto formWith = [&](const Json::Members& extraFields) {
        Json::Members form = commonFields;
        for (const auto& [name, value] : extraFields) form.set(name, value);
        return form;
    };
    const Json loginAnswer = Json::read(AESClass::getDecryptPhpContent(
        postForm(UrlManager::prefixRequestLoginStr(), formWith({{"ChannelSortId", ""},
                                                                {"CurrSDKChannelSortId", ""},
                                                                {"device", ""},
                                                                {"mac", ""},
                                                                {"pefix_ext", ""}}))));
    EXPECT_EQ(loginAnswer["server"][0]["flag"].toText(), "test1");
    const Json recommendedServers = Json::read(AESClass::getDecryptPhpContent(
        postForm(UrlManager::prefixRequestRecomStr(), formWith({{"account", "dev1"}, {"pefix_ext", ""}}))));
    EXPECT_EQ(recommendedServers["server"][0]["server_port"].toInt32(), 6010);
    for (const std::string& url :
         {UrlManager::prefixRequestServerStateStr(), UrlManager::prefixRequestServerListStr()})
        EXPECT_EQ(Json::read(postForm(
                      url, formWith({{"server_flag", "test1"}, {"account", "dev1"}, {"pefix_ext", ""}}))),
                  loginAnswer);
    EXPECT_EQ(AESClass::getDecryptPhpContent(
                  postForm(UrlManager::prefixRequestReportUrl(),
                           {{"func", "baseClientConfig"}, {"package", "1"}, {"v", "1.0"}})),
              R"({"code":1,"msg":"","data":{}})");

    const std::string token = AESClass::randomKeyAndEncryContent(
        AESClass::decodeSdkStrToJson("func=notice&package=5000001&gzencode=1"));
    uploads.uploadPhpPost(UrlManager::prefixRequestReportUrl(), token, onSuccess, onFailure, " for me");
    waitForAnswers(1);
    EXPECT_THAT(answers, ElementsAre("\"\" for me"));
    EXPECT_THAT(centreServer.clientErrors(), IsEmpty());
    EXPECT_THAT(loggedText, Not(HasSubstr(token)));
    EXPECT_THAT(loggedText, Not(HasSubstr("dev1")));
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
    while (!scripts.findTable("_G").getExact<std::string>("answer")) tick();
    EXPECT_EQ(scripts.findTable("_G").get<std::string>("answer"), "\"\" for me");
    EXPECT_THAT(centreServer.clientErrors(), IsEmpty());

    scripts.runCode("UploadManager.getInstance():uploadPhpPost(url, {half = 0.5, whole = 2, yes = true})",
                    "test");
    while (centreServer.receivedForms().size() < 2) tick();
    const Json form = Json::read(centreServer.receivedForms().back());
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
    globals.set("url", "http://" + centreServer.webServer().host());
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
    while (centreServer.webServer().requests().size() < 2) tick();
    uploads.dispose();
}

TEST_F(UploadManagerTest, aFailedRequestDoesntAffectOtherRequests) {
    const std::string& url = UrlManager::prefixRequestReportUrl();
    const Json::Members form{{"func", "baseClientConfig"}, {"package", "1"}, {"v", "1.0"}};
    EXPECT_THROW(uploads.uploadPhpPost(url, Json::Members{{"gzencode", 1}}), engine::ArgumentError);

    centreServer.webServer().failRequests("", standin::Fault::captivePortalPage, 1);
    EXPECT_EQ(postForm(url, form), "failed: Error decompressing byte array");
    centreServer.webServer().failRequests("", standin::Fault::unavailable, 1);
    EXPECT_THAT(postForm(url, form), HasSubstr("failed: "));

    // The server never completes its answer to the first request, which fails after 10 s. The second request
    // is answered before that.
    centreServer.webServer().failRequests("", standin::Fault::stall, 1);
    uploads.uploadPhpPost(url, form, onSuccess, onFailure, " first");
    while (centreServer.webServer().requests().size() < 3) tick();
    uploads.uploadPhpPost(url, form, onSuccess, onFailure, " second");
    waitForAnswers(1);
    EXPECT_THAT(answers[0], HasSubstr(" second"));
    advanceClock(10.1);
    EXPECT_EQ(answers[1], "failed: upload time out first");
}

TEST_F(UploadManagerTest, anUploadCallbackMayThrowOrSendAnotherRequest) {
    const std::string& url = UrlManager::prefixRequestReportUrl();
    const Json::Members form{{"func", "baseClientConfig"}, {"package", "1"}, {"v", "1.0"}};
    int callbackCalls = 0;
    const PhpPostCompleteCallBack sendAgainAndThrow = [&](const std::string&, const engine::Value&) {
        if (++callbackCalls == 1) uploads.uploadPhpPost(url, form, onSuccess);
        throw engine::Error("a window has gone");
    };
    uploads.uploadPhpPost(url, form, sendAgainAndThrow);
    waitForAnswers(1);
    advanceClock(1);
    EXPECT_EQ(callbackCalls, 1);

    uploads.uploadPhpPost(url, form, onSuccess, onFailure);
    uploads.dispose();
    advanceClock(1);
    advanceClock(10);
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
    uploads.uploadFile(url, folder / "head.png", "head.png", onSuccess, onFailure);
    EXPECT_THAT(answers, ElementsAre("failed: no file"));
    engine::files::write(folder / "settings.json", "a secret");
    uploads.uploadFile(url, folder / "settings.json", "head.png", onSuccess, onFailure);
    const std::string picture = "\x89PNG\r\n\x1a\n and so on";
    engine::files::write(folder / "head.png", picture);
    uploads.uploadFile(url, folder / "head.png", "head.png", onFailure, onFailure);
    uploads.uploadFile(url, folder / "head.png", "head.png", onSuccess, onFailure);
    waitForAnswers(3);
    advanceClock(1);
    EXPECT_THAT(answers, ElementsAre("failed: no file", "failed: no picture",
                                     "got " + engine::toHex(engine::md5(picture))));
    server.stop();
    thread.join();
}

}  // namespace
}  // namespace client
