#include "client/core/Deployment.h"
#include "client/resource/CWebUpdateDefine.h"
#include "tests/client/update/UpdateTest.h"
#include "tools/publish/SigningKey.h"

namespace client {
namespace {

using testing::HasSubstr;

class ApplicationUpdateTest : public UpdateTest {
protected:
    ApplicationUpdateTest() { Deployment::getInstance().codePatchKey = publishersKey.publicKey(); }

    /// Publishes `package` as version 2 of the application, with a signature of `signedBytes`. The signature
    /// is correct only if both are equal. If `signedBytes` is empty, there is no signature.
    void publishApp(const std::string& signedBytes) {
        publish(
            {{"/_app/qz_nosdk.apk", package}, {"/lua/a", "a"}},
            {.app = 2,
             .extraVersionMembers =
                 signedBytes.empty() ? ""
                                     : "\"appSign\":\"" + publishersKey.sign("app", 2, signedBytes) + '"'});
    }
    void waitForQuit() {
        waitUntil([] { return engine::Application::getInstance().isQuitting(); });
        tick();
    }
    std::string requestedByteRange() const { return server->webServer().requests().back().range; }

    const tools::SigningKey publishersKey;
    const std::string package = std::string(1'000'000, 'p');
    const std::string storedPackagePath = "/ms_nosdk.apk";
};

TEST_F(ApplicationUpdateTest, theNewApplicationIsDownloadedAndInstalled) {
    publishApp(package);
    resMgr.checkWebUpdate();
    const auto question = nextPrompt();
    EXPECT_THAT(question->des, HasSubstr("发现新版本"));
    EXPECT_FALSE(question->hideClose);
    press(question);
    waitForQuit();
    EXPECT_EQ(storedContent(storedPackagePath), package);
    EXPECT_EQ(storedContent("/appVersion.txt"), "2");
    EXPECT_THAT(loggedText, HasSubstr(localPath(storedPackagePath)));
    EXPECT_EQ(eventCounts[EventsDefine::UPDATE_END], 0);
}

TEST_F(ApplicationUpdateTest, theUrlOfTheNewApplicationContainsTheContentVersion) {
    publish({{"/lua/a", "a"}}, {.res = 2, .signingKey = &publishersKey});
    update();
    simulateNewProcess();
    publish({{"/_app/qz_nosdk.apk", package}}, {.res = 3, .app = 2, .signingKey = &publishersKey});
    resMgr.checkWebUpdate();
    const auto question = nextPrompt();
    // The message box loads pictures, and the client checks them with this function. It reads the file list
    // of the last update, which has version 2. The URL of the new application must still contain version 3.
    EXPECT_TRUE(fileLists.isFileAllowed("/images/box", "", 0, false));
    press(question);
    waitForQuit();
    EXPECT_EQ(server->webServer().requests().back().query, "a=3");
}

TEST_F(ApplicationUpdateTest, eachChannelInstallsItsOwnPackage) {
    publish({{"/_app/qz_channel05.apk", "another"}, {"/_app/qz_nosdk.apk", package}, {"/lua/a", "a"}},
            {.app = 2, .signingKey = &publishersKey});
    resMgr.checkWebUpdate();
    press(nextPrompt());
    waitForQuit();
    EXPECT_EQ(storedContent(storedPackagePath), package);
}

TEST_F(ApplicationUpdateTest, anInstalledApplicationPackageIsDeleted) {
    publish({{"/lua/a", "a"}}, {.app = 2, .signingKey = &publishersKey});
    engine::files::write(localPath(storedPackagePath), package);
    engine::files::write(localPath(storedPackagePath + "_"), "what was left of another one");
    makePackage({{"unPackageVersion.txt", R"({"res": 1, "app": 2})"}, {"update.data", ""}});
    update();
    EXPECT_EQ(storedContent(storedPackagePath), "none");
    EXPECT_EQ(storedContent(storedPackagePath + "_"), "none");
}

TEST_F(ApplicationUpdateTest, aPackageThatThePublisherDidntSignIsDeleted) {
    publishApp("another package");
    resMgr.checkWebUpdate();
    press(nextPrompt());
    const auto failurePrompt = nextPrompt();
    EXPECT_THAT(failurePrompt->des, HasSubstr("程序文件更新失败"));
    EXPECT_EQ(storedContent(storedPackagePath), "none");
    EXPECT_FALSE(engine::Application::getInstance().isQuitting());
    press(failurePrompt);
    EXPECT_TRUE(engine::Application::getInstance().isQuitting());
}

TEST_F(ApplicationUpdateTest, aFullDiskIsReportedDuringAnApplicationUpdate) {
    publishApp(package);
    simulateFullDisk("");
    resMgr.checkWebUpdate();
    press(nextPrompt());
    EXPECT_THAT(nextPrompt()->des, HasSubstr("存储空间不足"));
}

TEST_F(ApplicationUpdateTest, unsignedPackagesAreInstalledOnlyOnAndroidAndOnlyIfNoSigningKeyIsSet) {
    const struct {
        engine::Platform platform;
        std::string key;
        bool isInstalled;
    } cases[]{{engine::Platform::iphone, "", false},
              {engine::Platform::android, Deployment::getInstance().codePatchKey, false},
              {engine::Platform::android, "", true}};
    for (const auto& c : cases) {
        engine::platform(c.platform);
        Deployment::getInstance().codePatchKey = c.key;
        publishApp("");
        CWebUpdateDefine::serverIosAppUrl = "http://" + server->webServer().host() + server->path("");
        engine::files::write(folder / "published/_app/qz_nosdk.plist", package);
        publish({}, {.app = 2,
                     .extraVersionMembers = "\"iosAppUrl\":\"" + CWebUpdateDefine::serverIosAppUrl + '"'});
        resMgr.checkWebUpdate();
        press(nextPrompt());
        if (c.isInstalled)
            waitForQuit();
        else
            EXPECT_THAT(nextPrompt()->des, HasSubstr("程序文件更新失败"));
    }
}

TEST_F(ApplicationUpdateTest, theApplicationDownloadContinuesAfterARestart) {
    publishApp(package);
    const struct {
        std::string storedPart, storedVersion, expectedRange;
    } cases[]{{package.substr(0, 1000), "2", "bytes=1000-"},
              {package.substr(0, 1000), "1", ""},
              // The file is already complete. The server refuses to send more, and the download restarts.
              {package, "2", ""}};
    for (const auto& c : cases) {
        engine::files::remove(localPath(storedPackagePath));
        engine::files::write(localPath(storedPackagePath + "_"), c.storedPart);
        engine::files::write(localPath(storedPackagePath + "_QZ"), c.storedVersion);
        const std::size_t previousLogLength = loggedText.size();
        resMgr.checkWebUpdate();
        press(nextPrompt());
        waitUntil([&] {
            return loggedText.find("the system would now open", previousLogLength) != loggedText.npos;
        });
        EXPECT_EQ(storedContent(storedPackagePath), package);
        EXPECT_EQ(requestedByteRange(), c.expectedRange);
    }
}

TEST_F(ApplicationUpdateTest, aStoredApplicationPackageIsntDownloadedAgain) {
    publishApp(package);
    engine::files::write(localPath(storedPackagePath), package);
    engine::files::write(localPath("/appVersion.txt"), "2");
    resMgr.checkWebUpdate();
    press(nextPrompt());
    waitForQuit();
    EXPECT_EQ(requestCountFor("/_app/qz_nosdk.apk"), 0u);
}

}  // namespace
}  // namespace client
