#include "client/start/FixManager.h"
#include "client/start/GameEnter.h"
#include "tests/client/start/BootTest.h"
#include "tools/publish/SigningKey.h"

#include <signal.h>
#include <sys/resource.h>

namespace client {
namespace {

using engine::files::exists;
using tools::SigningKey;

class CodePatchTest : public BootTest {
protected:
    CodePatchTest() { Deployment::getInstance().codePatchKey = key.publicKey(); }

    void publishPatch(int version, const std::string& signature) {
        publish(FixManager::PATCH_FILE_NAME, "patch");
        contentServer.publish({.dll = version, .extraVersionMembers = "\"dllSign\":\"" + signature + "\""});
    }
    void publishPatch(int version) { publishPatch(version, key.sign("dll", version, "patch")); }
    bool wasPatchDownloaded() {
        return contentServer.webServer().requestCount(contentServer.path(FixManager::PATCH_FILE_NAME)) > 0;
    }

    /// Stores a patch in the local folder, as if an earlier start had downloaded it.
    void storeOldPatch(int version, const std::string& patch = "old patch") {
        engine::files::write(localPath(FixManager::PATCH_FILE_NAME), patch);
        engine::files::write(localPath("/codeVersion.txt"), std::to_string(version));
        engine::files::write(localPath("/codeSign.txt"),
                             std::to_string(version) + " " + key.sign("dll", version, "old patch") + "\n");
    }

    void startAndWaitForCodeUpdate() {
        start();
        while (!GameEnter::Instance()) runFrame();
    }
    std::string storedPatch() {
        const std::string patchPath = localPath(FixManager::PATCH_FILE_NAME);
        return exists(patchPath) ? engine::files::read(patchPath) : "none";
    }
    std::string storedPatchVersion() {
        return exists(localPath("/codeVersion.txt")) ? engine::files::read(localPath("/codeVersion.txt"))
                                                     : "none";
    }

    const SigningKey key;
};

TEST_F(CodePatchTest, aCodePatchNewerThanThePackageIsDownloaded) {
    publishPatch(5);
    startAndWaitForCodeUpdate();
    EXPECT_EQ(storedPatch(), "patch");
    EXPECT_EQ(storedPatchVersion(), "5");
    EXPECT_THAT(loggedText, testing::HasSubstr("a code patch of 5 bytes isn't taken"))
        << "the downloaded patch must be loaded at once";
}

TEST_F(CodePatchTest, aCodePatchOfThePackagesOwnVersionIsntDownloaded) {
    publishPatch(4);
    startAndWaitForCodeUpdate();
    EXPECT_FALSE(wasPatchDownloaded());
    EXPECT_EQ(storedPatchVersion(), "none");
}

TEST_F(CodePatchTest, aNewerCodePatchReplacesTheStoredOne) {
    storeOldPatch(5);
    publishPatch(6);
    startAndWaitForCodeUpdate();
    EXPECT_EQ(storedPatch(), "patch");
    EXPECT_EQ(storedPatchVersion(), "6");
}

TEST_F(CodePatchTest, aStoredCodePatchIsntDownloadedAgain) {
    storeOldPatch(6);
    publishPatch(6);
    startAndWaitForCodeUpdate();
    EXPECT_FALSE(wasPatchDownloaded());
    EXPECT_EQ(storedPatch(), "old patch");
}

TEST_F(CodePatchTest, aCodePatchWithAWrongSignatureIsRefused) {
    storeOldPatch(5);
    publishPatch(6, SigningKey().sign("dll", 6, "patch"));
    startAndWaitForCodeUpdate();
    EXPECT_TRUE(wasPatchDownloaded());
    EXPECT_EQ(storedPatch(), "old patch");
    EXPECT_EQ(storedPatchVersion(), "5") << "the old version must stay, so that the next start tries again";
}

// The disk has room for the signature, but not for the patch.
TEST_F(CodePatchTest, theOldCodePatchStaysIfTheNewOneDoesntFitOnTheDisk) {
    storeOldPatch(5);
    const std::string largePatch(100'000, 'x');
    publish(FixManager::PATCH_FILE_NAME, largePatch);
    contentServer.publish({.dll = 6, .signingKey = &key});
    start();
    signal(SIGXFSZ, SIG_IGN);
    const rlimit fullDiskLimit{50'000, RLIM_INFINITY};
    setrlimit(RLIMIT_FSIZE, &fullDiskLimit);
    while (!GameEnter::Instance()) runFrame();
    const rlimit unlimitedSize{RLIM_INFINITY, RLIM_INFINITY};
    setrlimit(RLIMIT_FSIZE, &unlimitedSize);
    EXPECT_TRUE(wasPatchDownloaded());
    EXPECT_EQ(storedPatch(), "old patch");
    EXPECT_EQ(storedPatchVersion(), "5") << "the old version must stay, so that the next start tries again";
    EXPECT_THAT(loggedText, testing::HasSubstr("a code patch of 9 bytes isn't taken"))
        << "the old patch must be loaded";
}

TEST_F(CodePatchTest, withoutAPackagedVersionAnyCodePatchIsNewer) {
    packagedFiles["unPackageVersion.txt"] = "{}";
    publishPatch(1);
    startAndWaitForCodeUpdate();
    EXPECT_EQ(storedPatchVersion(), "1");
}

TEST_F(CodePatchTest, theGameStartsWithoutAPublishedCodePatch) {
    publish("/version_android.txt", R"({"res": 1})");
    startAndWaitForCodeUpdate();
    EXPECT_EQ(contentServer.webServer().requestCount(contentServer.path("/version_android.txt")), 1)
        << "the client requested a valid version file again";
}

TEST_F(CodePatchTest, anUnsignedCodePatchIsntDownloaded) {
    publishPatch(6, "");
    startAndWaitForCodeUpdate();
    EXPECT_FALSE(wasPatchDownloaded());
    EXPECT_EQ(storedPatch(), "none");
}

TEST_F(CodePatchTest, aStoredCodePatchThatWasChangedIsDeleted) {
    storeOldPatch(6, "changed patch");
    contentServer.webServer().failRequests(contentServer.path("/version_android.txt"),
                                           standin::Fault::captivePortalPage);
    startAndWaitForCodeUpdate();
    EXPECT_EQ(storedPatch(), "none");
    EXPECT_EQ(storedPatchVersion(), "none");
}

TEST_F(CodePatchTest, aMissingCodePatchIsDownloadedAgain) {
    storeOldPatch(6);
    engine::files::remove(localPath(FixManager::PATCH_FILE_NAME));
    publishPatch(6);
    startAndWaitForCodeUpdate();
    EXPECT_EQ(storedPatch(), "patch");
}

}  // namespace
}  // namespace client
