#include "client/lua/LuaManager.h"
#include "engine/core/Json.h"
#include "tests/client/start/BootTest.h"

#include <filesystem>

namespace client {
namespace {

using testing::HasSubstr;
using testing::Not;

/// A first start with the content and settings that the build makes for `./run`.
class PublishedSampleTest : public BootTest {
protected:
    PublishedSampleTest() {
        std::filesystem::copy(SAMPLE_CONTENT, folder / "content", std::filesystem::copy_options::recursive);
        const auto settings = engine::Json::read(engine::files::read(SAMPLE_CONTENT "/../settings.json"));
        Deployment::getInstance().codePatchKey = settings["codePatchKey"].toText();
    }
    ~PublishedSampleTest() override { LuaManager::getInstance().dispose(); }

    const std::string scriptPath = folder / "content/lua/casual.gl";
    const std::string fileListPath = folder / "content/all_android.data";
};

TEST_F(PublishedSampleTest, thePublishedSampleGameStarts) {
    start();
    waitForLog("getLuaBuffer:main");
    EXPECT_THAT(loggedText, Not(HasSubstr("TipsWindow asks")));
}

TEST_F(PublishedSampleTest, theSampleGameDoesntStartWithAChangedScript) {
    engine::files::append(scriptPath, "x");
    start();
    waitForLog("TipsWindow asks: 更新出了问题");
    EXPECT_THAT(loggedText, Not(HasSubstr("getLuaBuffer")));
}

TEST_F(PublishedSampleTest, theSampleGameDoesntStartWithAnUnsignedFileList) {
    engine::files::remove(fileListPath);
    engine::files::remove(folder / "content/version_android.txt");
    engine::files::append(scriptPath, "x");
    contentServer.publish({});
    start();
    waitForLog("TipsWindow asks: 更新出了问题");
    EXPECT_THAT(loggedText, Not(HasSubstr("getLuaBuffer")));
}

}  // namespace
}  // namespace client
