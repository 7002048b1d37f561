#include "client/lua/LuaUtil.h"
#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/Log.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace client {
namespace {

namespace files = engine::files;
using namespace std::string_literals;

class LuaFileFunctionsTest : public testing::Test {
protected:
    engine::TemporaryFolder folder;
    const std::string path = folder / "a/b/file.txt";
};

TEST_F(LuaFileFunctionsTest, savingAFileCreatesItsFolders) {
    EXPECT_TRUE(LuaUtil::saveFileToLocale(path, "\x00\x01"s));
    EXPECT_EQ(files::read(path), "\x00\x01"s);
    EXPECT_TRUE(LuaUtil::saveFileToLocale(path, "kept", true));
    EXPECT_EQ(files::read(path), "\x00\x01"s);
    EXPECT_TRUE(LuaUtil::saveFileToLocale(path, "text", false));
    EXPECT_EQ(files::read(path), "\xEF\xBB\xBFtext");
    EXPECT_TRUE(LuaUtil::saveFileToLocale(path, std::vector<std::string>{"one", "two"}));
    EXPECT_EQ(LuaUtil::ReadLocalFile(path), "one\ntwo\n");
    EXPECT_EQ(files::filesIn(folder / "a/b").size(), 1u);  // no temporary file is left

    LuaUtil::deleteFile(path);
    EXPECT_EQ(LuaUtil::ReadLocalFile(path), std::nullopt);
    LuaUtil::deleteFile(path);
}

TEST_F(LuaFileFunctionsTest, aFailedWriteIsLoggedAndKeepsTheOldFile) {
    std::vector<std::string> warnings;
    engine::log::startListening([&](const engine::LogLine& line) { warnings.push_back(line.text); });

    // The first path is a folder already, and the second one needs a folder where there is a file.
    files::write(folder / "target/inside", "old");
    EXPECT_FALSE(LuaUtil::saveFileToLocale(folder / "target", "new"));
    EXPECT_FALSE(LuaUtil::saveFileToLocale(folder / "target/inside/file", "new", false));
    EXPECT_EQ(files::read(folder / "target/inside"), "old");
    EXPECT_EQ(files::filesIn(folder.path).size(), 0u);
    EXPECT_THAT(warnings, testing::ElementsAre(
                              testing::StartsWith("saveFileToLocale error:" + folder / "target" + " , "),
                              testing::StartsWith("saveToFile error:" + folder / "target/inside/file")));
}

TEST_F(LuaFileFunctionsTest, localFilesAreFoundInThePlatformsResourceFolder) {
    engine::Application& application = engine::Application::getInstance();
    application.persistentDataPath(folder / "persistent");
    application.dataPath(folder / "game/program/data");
    const std::pair<engine::Platform, std::string> roots[] = {
        {engine::Platform::android, folder / "persistent/qzResources"},
        {engine::Platform::windowsPlayer, folder / "game/qzResources"},
    };
    for (const auto& [platform, root] : roots) {
        engine::platform(platform);
        EXPECT_FALSE(LuaUtil::checkLocalFileExists("/a.txt", false));
        files::write(root + "/a.txt", "");
        EXPECT_TRUE(LuaUtil::checkLocalFileExists("/a.txt", false));
        EXPECT_TRUE(LuaUtil::checkLocalFileExists(root + "/a.txt", true));
    }
}

TEST_F(LuaFileFunctionsTest, fileSizesAreShownInMegabytes) {
    EXPECT_EQ(LuaUtil::toSizeM(3 * 512 * 1024, false), "1.50");
    EXPECT_EQ(LuaUtil::toSizeM(8 * 1024 * 1024, true), "1.00");
    EXPECT_EQ(LuaUtil::toSizeM(128 * 1024, false), "0.13");
    EXPECT_EQ(LuaUtil::toSizeM(0, false), "0.00");
}

}  // namespace
}  // namespace client
