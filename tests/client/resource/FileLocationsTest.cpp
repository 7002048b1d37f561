#include "client/core/Deployment.h"
#include "client/core/ServerConfig.h"
#include "client/core/crypto/AESClass.h"
#include "client/core/crypto/CryptoBase.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/resource/FileLists.h"
#include "client/resource/UrlManager.h"
#include "engine/app/Application.h"
#include "engine/app/Files.h"
#include "engine/app/Platform.h"
#include "engine/core/Encoding.h"
#include "engine/core/Error.h"
#include "tests/engine/app/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace client {
namespace {

std::shared_ptr<FileListLoadParam> makeFileList(const std::string& text, bool isLocal = false) {
    auto list = engine::make<FileListLoadParam>();
    list->initFromText(text, isLocal);
    return list;
}

/// Tests where UrlManager finds a file: in the installed package, in the local folder or on the server.
class FileLocationsTest : public testing::Test {
protected:
    FileLocationsTest() {
        engine::platform(engine::Platform::android);
        auto& application = engine::Application::getInstance();
        application.dataPath(root + "/game.apk");
        application.persistentDataPath(root + "/data");
        ServerConfig::cdn_server = "content.test";
        UrlManager::CDNResPath = "/res";
        lists.fileVersionLoaded = true;
    }
    void storeResource(const std::string& path, const std::string& bytes = "x") {
        engine::files::write(UrlManager::ResourcesRootPath() + path, bytes);
    }

    const engine::TemporaryFolder folder;
    const std::string root = folder.path;
    FileLists& lists = FileLists::getInstance();
};

TEST_F(FileLocationsTest, fileListsAndVersionsShowWhereTheNewestCopyIs) {
    storeResource("/f");
    const struct {
        const char* description;
        std::int64_t packagedVersion, localVersion, webVersion;
        const char *packagedMd5, *localMd5, *webMd5;
        std::int32_t expectedLocation;
    } cases[]{
        {"no list has the file", 1, 1, 1, "", "", "", 2},
        {"the local copy is up to date", 5, 5, 5, "a", "b", "b", 1},
        {"the server has a newer copy", 5, 5, 5, "a", "b", "c", 2},
        {"the server has no copy", 5, 5, 5, "", "b", "", 1},
        {"a new package has the server's copy", 5, 5, 5, "c", "b", "c", 0},
        {"the package is newest, the local copy equal", 5, 3, 4, "a", "a", "b", 1},
        {"the package is newest, the local copy older", 5, 3, 4, "a", "b", "b", 0},
        {"the package is older, but its copy is up to date", 4, 3, 6, "a", "", "a", 0},
        {"only the local copy is up to date", 4, 3, 6, "a", "b", "b", 1},
        {"only the server's copy is up to date", 4, 3, 6, "a", "b", "c", 2},
    };
    for (const auto& c : cases) {
        lists.inlayResVersion = c.packagedVersion;
        lists.localResVersion = c.localVersion;
        lists.webResVersion = c.webVersion;
        const auto makeListLine = [](const std::string& md5) {
            return md5.empty() ? "" : "/f," + md5 + ",1,1,1\n";
        };
        lists.inlayFileParam = makeFileList(makeListLine(c.packagedMd5));
        lists.localFileParam = makeFileList(makeListLine(c.localMd5), true);
        lists.webFileParam = makeFileList(makeListLine(c.webMd5));
        EXPECT_EQ(UrlManager::isNewestFileInInlay("/f"), c.expectedLocation) << c.description;
    }
    EXPECT_EQ(UrlManager::isNewestFileInInlay("/x/gameInfo.os"), 0);

    // If a file is in the local list but was deleted, it is loaded from the server.
    lists.localResVersion = lists.webResVersion = lists.inlayResVersion = 5;
    lists.inlayFileParam = nullptr;
    lists.localFileParam = makeFileList("/gone,b,\n", true);
    lists.webFileParam = makeFileList("/gone,b,1,1,1\n");
    EXPECT_EQ(UrlManager::isNewestFileInInlay("/gone"), 2);
}

TEST_F(FileLocationsTest, localCopiesAreUsedUntilTheFileListsAreLoaded) {
    lists.fileVersionLoaded = false;
    EXPECT_EQ(UrlManager::isNewestFileInInlay("/images/login_bg.jpg"), 0);
    for (const char* loadingScreenAtlas : {"/uiatlas/commomAtlas.ab", "/uiatlas/loginAtlas.ab"})
        EXPECT_EQ(UrlManager::isNewestFileInInlay(loadingScreenAtlas), 0) << loadingScreenAtlas;
    EXPECT_EQ(UrlManager::isNewestFileInInlay("/other"), 2);
    storeResource("/images/login_bg.jpg");
    storeResource("/other");
    EXPECT_EQ(UrlManager::isNewestFileInInlay("/images/login_bg.jpg"), 1);
    EXPECT_EQ(UrlManager::isNewestFileInInlay("/other"), 1);
    // If the update was skipped, there is only the file list of the package.
    lists.fileVersionLoaded = true;
    lists.inlayFileParam = makeFileList("/f,a,1,1,1\n");
    EXPECT_EQ(UrlManager::isNewestFileInInlay("/f"), 0);
    // An update has begun to replace this file, so the packaged copy is outdated.
    storeResource("/f");
    lists.localResVersion = 1;
    lists.localFileParam = makeFileList("/f,,\n", true);
    EXPECT_EQ(UrlManager::isNewestFileInInlay("/f"), 2);
}

TEST_F(FileLocationsTest, resourceAddressesDependOnThePlatform) {
    const std::string packagePath = root + "/game.apk";
    EXPECT_EQ(UrlManager::getResByType("/f", 0).rsUrl,
              "jar:file://" + packagePath + "!/assets/qzResources/f");
    EXPECT_EQ(UrlManager::getResByType("/f", 1).rsUrl, "file://" + root + "/data/qzResources/f");
    EXPECT_EQ(UrlManager::getResByType("/f", 2).rsUrl, "http://content.test/res/f");
    EXPECT_EQ(UrlManager::GetInlayFilePath("sdkConfig.txt"),
              "jar:file://" + packagePath + "!/assets/sdkConfig.txt");
    EXPECT_EQ(UrlManager::GetAudioPath("bgm01"), "/audio/bgm01.ab");
    EXPECT_EQ(UrlManager::GetConfigPath("item"), "/configs/item.byte");

    engine::platform(engine::Platform::macosEditor);
    EXPECT_EQ(UrlManager::getResByType("/f", 0).rsUrl,
              "file://" + packagePath + "/StreamingAssets/qzResources/f");
    EXPECT_EQ(UrlManager::getResByType("/f", 1).rsUrl, "file://" + root + "/data/qzResources/f");

    engine::platform(engine::Platform::windowsPlayer);
    EXPECT_EQ(UrlManager::getResByType("/f", 0).type, 2);
    EXPECT_EQ(UrlManager::fixFileSuffix("/a"), "/a.web");
    engine::Application::getInstance().dataPath("/Games/App/App_Data");
    EXPECT_EQ(UrlManager::ResourcesRootPath(), "/Games/qzResources");

    UrlManager::serverRootPath("/branch");
    EXPECT_EQ(UrlManager::getUrl(), "http://content.test/branch/res");
    UrlManager::serverRootPath("");
}

TEST_F(FileLocationsTest, packagedFilesCanBeRenamedAndEncrypted) {
    const auto& application = engine::Application::getInstance();
    const std::string dataPath = root + "/App_Data";
    engine::Application::getInstance().dataPath(dataPath);
    const std::string resourcesFolder = application.dataPath() + "/Resources/";
    const std::string nameTableEncryptionKey = "0123456789abcdef";
    engine::files::write(resourcesFolder + "resKey.txt", "1:secret");
    engine::files::write(resourcesFolder + "PandoraBox.txt", nameTableEncryptionKey);
    engine::files::write(
        resourcesFolder + "Epimetheus.txt",
        *AESClass::AesEncrypt("qzResources/f|x/1\nsdkConfig.txt|x/2\n", nameTableEncryptionKey));
    UrlManager::ReadResKey();
    UrlManager::ReadPandoraBox();
    UrlManager::ReadEpimetheus();

    EXPECT_EQ(UrlManager::getResByType("/f", 0).rsUrl, "jar:file://" + dataPath + "!/assets/x/1");
    EXPECT_EQ(UrlManager::GetInlayFilePath("sdkConfig.txt"), "jar:file://" + dataPath + "!/assets/x/2");
    EXPECT_TRUE(UrlManager::isEncryptUrl("jar:file:///a!/assets/x/1"));
    EXPECT_FALSE(UrlManager::isEncryptUrl("jar:file:///a!/assets/login_ui_logo.png"));
    EXPECT_FALSE(UrlManager::isEncryptUrl("http://content.test/f"));
    EXPECT_EQ(UrlManager::ResDecryptEx(RC4Crypto::RC4.EncryptEx({"text"}, "secret")->data, "/f"), "text");

    engine::files::write(resourcesFolder + "resKey.txt", "2:" + nameTableEncryptionKey);
    UrlManager::ReadResKey();
    EXPECT_EQ(UrlManager::ResDecryptEx(
                  AESClass::AesEncrypt(engine::Bytes{"text"}, nameTableEncryptionKey)->data, "/f"),
              "text");
    EXPECT_THROW(UrlManager::ResDecryptEx("noise", "/f"), engine::Error);
    engine::files::write(resourcesFolder + "resKey.txt", "plain");
    UrlManager::ReadResKey();
    EXPECT_EQ(UrlManager::ResDecryptEx("text", "/f"), "text");
}

TEST_F(FileLocationsTest, cleaningTheCacheNeverDeletesTheWholeDisk) {
    EXPECT_THROW(UrlManager::CleanGameCache("", false), engine::ArgumentError);
    EXPECT_THROW(UrlManager::CleanGameCache("/x/..", false), engine::ArgumentError);
    storeResource("/a/b");
    storeResource("/c");
    UrlManager::CleanGameCache(UrlManager::ResourcesRootPath(), false);
    EXPECT_TRUE(engine::files::folderExists(UrlManager::ResourcesRootPath()));
    EXPECT_TRUE(engine::files::filesIn(UrlManager::ResourcesRootPath()).empty());
    EXPECT_TRUE(engine::files::foldersIn(UrlManager::ResourcesRootPath()).empty());
}

TEST_F(FileLocationsTest, aFileListCanBeReadAndSaved) {
    const auto list =
        makeFileList(std::string(engine::byteOrderMark) + "/a,1,10,2,7\r\n\r\n/b,2,\r\n/a,3,30,1,2\n");
    EXPECT_EQ(list->list().size(), 2u);
    const auto firstEntry = *list->list().find("/a");
    EXPECT_EQ(firstEntry->md5(), "3");
    EXPECT_EQ(firstEntry->size(), 30);
    EXPECT_EQ(firstEntry->loadLv(), 2);
    const auto addedEntry = engine::make<CWebUpdateVo>();
    addedEntry->path("/c");
    list->setAutpUpdateVo(addedEntry);
    firstEntry->md5("4");
    EXPECT_EQ(list->genSaveString(), "/a,4,\n/b,2,\n/a,4,\n/c,,\n");
    EXPECT_EQ(makeFileList(list->genSaveString(), true)->list().size(), 3u);
}

TEST_F(FileLocationsTest, damagedFileListsAndUnsafePathsAreRejected) {
    for (const char* line : {"<html>a captive portal's page</html>", "no/slash,1,2,3,4", "/a,1,many,2,3",
                             "/a,1,-5,2,3", "/only a path"}) {
        const auto list = makeFileList("/good,1,1,1,1\n" + std::string(line) + "\n");
        EXPECT_TRUE(list->isBroken()) << line;
        EXPECT_TRUE(list->list().empty()) << line;
        const auto localList = makeFileList("/good,1,\n" + std::string(line) + "\n", true);
        EXPECT_EQ(localList->list().size(), 1u) << line;
        EXPECT_FALSE(localList->isBroken()) << line;
    }
    const auto list = makeFileList("/../../etc/passwd,1,1,1,1\n/a/..\\..\\b,1,1,1,1\n/fine..name,1,1,1,1\n");
    EXPECT_FALSE(list->isBroken());
    EXPECT_EQ(list->list().size(), 1u);
    EXPECT_TRUE(list->list().contains("/fine..name"));
}

}  // namespace
}  // namespace client
