#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/resource/FileLists.h"
#include "client/resource/UnpackFileManager.h"
#include "client/ui/windows/LoadingScreenData.h"
#include "client/ui/windows/TipsData.h"
#include "client/ui/windows/WinParam.h"
#include "engine/core/Error.h"
#include "engine/core/Json.h"
#include "engine/core/Zip.h"
#include "tests/client/resource/LoaderTest.h"

#include <filesystem>

namespace client {
namespace {

using engine::Json;
using testing::ElementsAre;
using testing::HasSubstr;

/// A phone at the first start of the game. The game's package has two good archives and a damaged one.
class UnpackFileManagerTest : public LoaderTest {
protected:
    UnpackFileManagerTest() {
        engine::files::write(
            folder / "game.apk",
            engine::makeZip(
                {{"assets/1.zip", engine::makeZip({{"maps/", ""}, {"maps/town", "houses"}, {"x", "?"}})},
                 {"assets/2.zip", engine::makeZip({{"hero", "sword"}, {"evil", "evil"}})},
                 {"assets/broken.zip", "no archive"}}));
        writeUnpackState("0");
        MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [this](const engine::Value& value) {
            const auto progress = value.asShared<WinParam>()->data.asShared<LoadingScreenData>();
            if (progress)
                notifications.push_back(fmt::format("{}/{}", progress->curValue, progress->maxValue));
        });
        MsgUtil::addEventListener("FILE_PACK_INIT",
                                  [this](const engine::Value&) { notifications.push_back("ready"); });
    }

    static void writeUnpackState(const std::string& state) {
        engine::files::write(CWebUpdateDefine::localeUnpackState(), state);
    }
    static std::string readUnpackState() {
        return engine::files::readText(CWebUpdateDefine::localeUnpackState());
    }
    static std::string localPath(const std::string& path) { return UrlManager::ResourcesRootPath() + path; }
    void unpack(const char* table) {
        unpacker.initUnPInfo(Json::read(table));
        unpacker.unpackToLocal();
        waitUntil([this] { return !notifications.empty() && notifications.back() == "ready"; });
    }

    UnpackFileManager& unpacker = UnpackFileManager::getInstance();
};

TEST_F(UnpackFileManagerTest, archivesAreUnpackedOnlyAtTheFirstStart) {
    const char* const table =
        R"({"unP": {"/maps/town": "1.zip", "/model/hero": "2.zip,4,1", "/a/empty": ""}})";
    unpack(table);
    EXPECT_THAT(notifications, ElementsAre("0/2", "1/2", "2/2", "ready"));
    EXPECT_EQ(engine::files::read(localPath("/maps/town")), "houses");
    EXPECT_EQ(engine::files::read(localPath("/model/hero")), "sword");
    EXPECT_FALSE(engine::files::exists(localPath("/x")));
    EXPECT_THAT(unpacker.replaceFileList, testing::UnorderedElementsAre("/maps/town", "/model/hero"));
    EXPECT_EQ(unpacker.getInlayFileDecryptStruct(UrlManager::GetInlayFilePath("2.zip"))->insertLen, 4);
    EXPECT_EQ(readUnpackState(), "0");  // the list of local files doesn't have the unpacked files yet
    unpacker.unpackEnd();
    EXPECT_EQ(readUnpackState(), "1");

    notifications.clear();
    unpack(table);
    EXPECT_THAT(notifications, ElementsAre("ready"));
}

TEST_F(UnpackFileManagerTest, unpackingIsRepeatedAtTheNextStartAfterAWriteError) {
    engine::files::makeFolder(localPath("/maps/town"));  // so that no file can be stored under this name
    unpack(R"({"unP": {"/maps/town": "1.zip", "/model/hero": "2.zip"}})");
    EXPECT_THAT(unpacker.replaceFileList, ElementsAre("/model/hero"));
    unpacker.unpackEnd();
    EXPECT_EQ(readUnpackState(), "0");
}

TEST_F(UnpackFileManagerTest, unpackingContinuesAfterThePlayerHasFreedDiskSpace) {
    std::vector<std::shared_ptr<TipsData>> prompts;
    MsgUtil::addEventListener(EventsDefine::WIN_SHOW_HIDE, [&](const engine::Value& value) {
        if (const auto tips = value.asShared<WinParam>()->data.asShared<TipsData>()) prompts.push_back(tips);
    });
    // These links lead to a file system without free space.
    for (const char* path : {"/maps", "/model"})
        std::filesystem::create_symlink("/proc/self/ns", localPath(path));
    unpacker.initUnPInfo(
        Json::read(R"({"unP": {"/x": "1.zip", "/maps/town": "1.zip", "/model/hero": "2.zip"}})"));
    unpacker.unpackToLocal();
    waitUntil([&] { return !prompts.empty(); });
    EXPECT_THAT(prompts.back()->des, HasSubstr("存储空间不足"));
    EXPECT_THAT(notifications, ElementsAre("0/2"));

    for (const char* path : {"/x", "/maps", "/model"}) engine::files::remove(localPath(path));
    prompts.back()->onSubClick(prompts.back());
    waitUntil([this] { return notifications.back() == "ready"; });
    EXPECT_EQ(engine::files::read(localPath("/maps/town")), "houses");
    EXPECT_EQ(engine::files::read(localPath("/model/hero")), "sword");
    EXPECT_FALSE(engine::files::exists(localPath("/x"))) << "/x was unpacked a second time";
    EXPECT_EQ(prompts.size(), 1u) << "the player was asked for disk space more than once";
    unpacker.unpackEnd();
    EXPECT_EQ(readUnpackState(), "1");
}

TEST_F(UnpackFileManagerTest, damagedArchivesAndUnsafePathsAreSkipped) {
    unpack(
        R"({"unP": {"/a": "broken.zip", "/b": "missing.zip", "/../../evil": "2.zip", "/model/hero": "2.zip"}})");
    EXPECT_THAT(unpacker.replaceFileList, ElementsAre("/model/hero"));
    EXPECT_FALSE(engine::files::exists(folder / "evil"));
    EXPECT_THAT(loggedText, HasSubstr("going on without the packaged archive " +
                                      UrlManager::GetInlayFilePath("broken.zip")));
    EXPECT_THAT(loggedText, HasSubstr("going on without the packaged archive " +
                                      UrlManager::GetInlayFilePath("missing.zip")));
}

TEST_F(UnpackFileManagerTest, aTableDefinesTheNamesOfPackagedFiles) {
    EXPECT_EQ(unpacker.getInlayFilePath("/font"), std::nullopt);
    writeUnpackState("1");
    unpacker.initUnPInfo(Json::read(
        R"({"root": "r", "noChange": {"/font": "a/7f,16,200", "/plain": "b,1"}, "unP": {"/a": "1.zip", "/b": ""}})"));
    EXPECT_FALSE(unpacker.bNeedUnP());
    EXPECT_TRUE(unpacker.isInArchive("/a"));
    EXPECT_FALSE(unpacker.isInArchive("/b"));
    EXPECT_EQ(unpacker.getInlayFilePath("/font"), UrlManager::GetInlayFilePath("a/7f"));
    for (const std::string& name : {std::string("/font"), UrlManager::GetInlayFilePath("a/7f")})
        EXPECT_EQ(unpacker.getInlayFileDecryptStruct(name)->insertIdx, 200) << name;
    EXPECT_EQ(unpacker.getInlayFileDecryptStruct("/plain"), std::nullopt);
    EXPECT_EQ(UrlManager::FIX_RESNAME, "r");
    EXPECT_THROW(unpacker.initUnPInfo(Json::read(R"({"noChange": {"/font": "a,x,1"}})")),
                 engine::FormatError);
    engine::files::remove(CWebUpdateDefine::localeUnpackState());
    EXPECT_THROW(unpacker.initUnPInfo(Json::read(R"({"unP": {"/a": "1.zip"}})")), engine::FormatError);
    EXPECT_FALSE(unpacker.bNeedUnP());
}

TEST_F(UnpackFileManagerTest, aDecryptedFileIsStoredInTheLocalFolder) {
    FileLists& lists = FileLists::getInstance();
    lists.inlayFileParam = engine::make<FileListLoadParam>();
    lists.localFileParam = engine::make<FileListLoadParam>();
    const auto packagedEntry = engine::make<CWebUpdateVo>();
    packagedEntry->path("/a");
    packagedEntry->md5("packaged");
    lists.inlayFileParam->setAutpUpdateVo(packagedEntry);
    lists.fileVersionLoaded = true;
    EXPECT_EQ(UrlManager::isNewestFileInInlay("/a"), 0);

    const std::string address = writeFile("packaged", "plain");
    unpacker.saveEncryptResToSd(address, "/a");
    unpacker.saveEncryptResToSd(address, "/../../evil");
    waitUntil([] { return UrlManager::isNewestFileInInlay("/a") == 1; });
    EXPECT_EQ(engine::files::read(localPath("/a")), "plain");
    EXPECT_EQ(lists.getLocalFileVo("/a")->md5(), "packaged");
    EXPECT_FALSE(engine::files::exists(folder / "evil"));
}

}  // namespace
}  // namespace client
