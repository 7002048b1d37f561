#include "client/resource/UnpackFileManager.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "tests/client/start/BootTest.h"

namespace client {
namespace {

/// The application's package has a resource that must be unpacked from an archive.
class FirstStartTest : public BootTest {
protected:
    FirstStartTest() {
        packagedFiles["gameInfo.os"] = R"({"unP": {"/maps/town.ab": "a.zip"}})";
        packagedFiles["a.zip"] = engine::makeZip({{"town.ab", "houses"}});
        packagedFiles["update.data"] = "/maps/town.ab," + engine::toHex(engine::md5("houses")) + ",6,1,0\n";
        publish("/version_android.txt", R"({"res": 1, "dll": 1, "app": 1})");
        publish("/all_android.data", packagedFiles["update.data"]);
    }
};

TEST_F(FirstStartTest, theFirstStartUnpacksTheArchivesOfThePackage) {
    start();
    waitForLog("checkEnd");
    EXPECT_EQ(engine::files::read(localPath("/maps/town.ab")), "houses");
    EXPECT_EQ(engine::files::readText(localPath("/unpackFile.txt")), "1");
    EXPECT_THAT(engine::files::readText(localPath("/update.data")), testing::HasSubstr("/maps/town.ab"));
}

TEST_F(FirstStartTest, theFirstLoadingPictureIsFoundInThePackage) {
    packagedFiles["gameInfo.os"] = R"({"noChange": {"/images/loading/ui_notice_bj.png": "7f.bin"}})";
    start();
    waitForLog("checkNeedHotfix");  // this step opens the loading screen
    EXPECT_TRUE(UnpackFileManager::getInstance().getInlayFilePath("/images/loading/ui_notice_bj.png"));
}

TEST_F(FirstStartTest, laterStartsDontUnpackThePackageAgain) {
    engine::files::write(localPath("/unpackFile.txt"), "1");
    start();
    waitForLog("checkEnd");
    EXPECT_FALSE(engine::files::exists(localPath("/maps/town.ab")));
}

}  // namespace
}  // namespace client
