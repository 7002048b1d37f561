#include "client/core/MsgUtil.h"
#include "client/core/ServerConfig.h"
#include "client/resource/FileLists.h"
#include "client/resource/PackFileManager.h"
#include "client/resource/holders/AtlasLoadParam.h"
#include "client/resource/holders/BinrayLoadParam.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/resource/holders/LazyBundleLoadParam.h"
#include "client/resource/holders/TextureLoadParam.h"
#include "client/resource/holders/VideoLoadParam.h"
#include "engine/core/Digest.h"
#include "engine/core/Encoding.h"
#include "engine/core/Zip.h"
#include "tests/client/resource/LoaderTest.h"

#include <httplib.h>

#include <map>
#include <memory>

namespace client {
namespace {

using engine::Value;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::UnorderedElementsAre;

std::string md5(const std::string& bytes) {
    return engine::toHex(engine::md5(bytes));
}

const std::string encodedPicture = engine::Image(2, 3).encodePng();
const std::string atlasBundle =
    engine::makeZip({{"bundle.json", R"({"assets": [{"name": "bag", "kind": "template", "file": "bag"}]})"},
                     {"bag", R"({"name": "bag", "components": [
         {"class": "Atlas", "sprites": [{"name": "sword", "width": 40, "height": 60}]}]})"}});
const std::string videoBundle =
    engine::makeZip({{"bundle.json", R"({"assets": [{"name": "intro", "kind": "videoClip", "file": "v"}]})"},
                     {"v", "....ftypisom"}});

/// A phone with an installed package, and a content server that a test can stop.
class LoadRequestTest : public LoaderTest {
protected:
    LoadRequestTest() {
        startServer();
        ServerConfig::cdn_server = "127.0.0.1:" + std::to_string(port);
        UrlManager::CDNResPath = "/res";
        lists.fileVersionLoaded = true;
        lists.localFileParam = engine::make<FileListLoadParam>();
    }
    ~LoadRequestTest() override { stopServer(); }

    void startServer() {
        server = std::make_unique<httplib::Server>();
        server->set_keep_alive_max_count(1);
        server->Get(R"(/res(/.*))", [this](const httplib::Request& request, httplib::Response& response) {
            const auto file = publishedFiles.find(request.matches[1]);
            if (file == publishedFiles.end())
                response.status = 404;
            else
                response.set_content(file->second, "application/octet-stream");
        });
        if (port == 0)
            port = server->bind_to_any_port("127.0.0.1");
        else
            ASSERT_TRUE(server->bind_to_port("127.0.0.1", port));
        serverThread = std::thread([this] { server->listen_after_bind(); });
        while (!server->is_running()) std::this_thread::yield();
    }
    void stopServer() {
        if (!serverThread.joinable()) return;
        server->stop();
        serverThread.join();
    }

    /// Adds a file to the list of the package or of the server.
    static void addToFileList(std::shared_ptr<FileListLoadParam>& fileList, const std::string& path,
                              const std::string& digest) {
        if (!fileList) fileList = engine::make<FileListLoadParam>();
        const auto entry = engine::make<CWebUpdateVo>();
        entry->path(path);
        entry->md5(digest);
        fileList->setAutpUpdateVo(entry);
    }
    /// Adds a file to the list of the local folder, under its lock, since a thread may be storing the list.
    void addToLocalFileList(const std::string& path, const std::string& digest) {
        lists.addFileToDic(1, path, digest, 0, 0, 0, 0);
    }

    /// Waits until a loaded file is stored in the local folder, which happens in the background.
    void expectStored(const std::string& path, const std::string& digest, const std::string& bytes) {
        waitUntil([&] { return lists.getLocalFileVo(path)->md5() == digest; });
        EXPECT_EQ(engine::files::read(UrlManager::ResourcesRootPath() + path), bytes);
    }
    static bool isStored(const std::string& path) {
        return engine::files::exists(UrlManager::ResourcesRootPath() + path);
    }

    template <class Holder>
    std::shared_ptr<Holder> load(std::int32_t type, const std::string& path) {
        return std::dynamic_pointer_cast<Holder>(LoaderTest::load(type, path));
    }

    // The server's files, by path. The server's thread reads this map during requests.
    std::map<std::string, std::string> publishedFiles;
    FileLists& lists = FileLists::getInstance();

private:
    std::unique_ptr<httplib::Server> server;
    std::thread serverThread;
    int port = 0;
};

TEST_F(LoadRequestTest, eachFileIsLoadedFromThePlaceWithItsNewestCopy) {
    engine::files::write(folder / "game.apk", engine::makeZip({{"Resources/resKey.txt", "1:secret"}}));
    UrlManager::ReadResKey();
    engine::files::write(
        folder / "game.apk",
        engine::makeZip({{"assets/qzResources/images/bag.png", UrlManager::ResEncryptEx(encodedPicture)}}));
    storeResource("/words.txt", "Welcome");
    publishedFiles["/uiatlas/bag.ab"] = atlasBundle;
    addToFileList(lists.inlayFileParam, "/images/bag.png", md5(encodedPicture));
    addToLocalFileList("/words.txt", md5("Welcome"));
    addToFileList(lists.webFileParam, "/uiatlas/bag.ab", md5(atlasBundle));
    stopServer();

    std::map<std::string, std::shared_ptr<LoadParam>> loadedFiles;
    const DownCompleteDelegate keepLoadedFile = [&](LoadRequest& request, const Value&) {
        loadedFiles[request.url()] = loader.getResource(request, "window");
    };
    loader.LoadImg("/images/bag.png", keepLoadedFile);
    loader.LoadTxt("/words.txt", keepLoadedFile);
    loader.LoadModuleResource("/uiatlas/bag.ab", keepLoadedFile, {.errorFun = failureCallback("atlas")});
    waitUntil([&] { return loadedFiles.size() == 2 && notifications.size() == 1; });
    tick(10.1);
    waitUntil([&] { return notifications.size() == 2; });

    startServer();
    tick(10.1);
    waitUntil([&] { return loadedFiles.size() == 3; });
    const auto imageFile = std::dynamic_pointer_cast<TextureLoadParam>(loadedFiles["/images/bag.png"]);
    EXPECT_EQ(imageFile->texture2d()->height(), 3);
    EXPECT_EQ(std::dynamic_pointer_cast<JsonLoadParam>(loadedFiles["/words.txt"])->text(), "Welcome");
    const auto bagAtlas =
        std::dynamic_pointer_cast<AtlasLoadParam>(loadedFiles["/uiatlas/bag.ab"])->uiatlas();
    EXPECT_EQ(bagAtlas->name(), "bag");
    EXPECT_EQ(bagAtlas->find("sword")->height, 60);
    // The picture in the package is encrypted, but the stored copy isn't.
    EXPECT_EQ(engine::files::read(UrlManager::ResourcesRootPath() + "/images/bag.png"), encodedPicture);
    expectStored("/uiatlas/bag.ab", md5(atlasBundle), atlasBundle);

    for (const auto& [path, loadedFile] : loadedFiles) loader.returnResource(loadedFile, "window");
    tick(200);
    for (const auto& [path, loadedFile] : loadedFiles) EXPECT_TRUE(loadedFile->isDestroyed()) << path;
    EXPECT_FALSE(bagAtlas);
}

TEST_F(LoadRequestTest, scriptsThatDifferFromThePublishedOnesAreRefused) {
    const struct {
        const char* path;
        std::int32_t type;
        const char* digest;
        bool isAccepted;
    } cases[]{
        {"/lua/casual.gl", LoadFileType::BINARY, "changed", false},
        {"/configs/item.byte", LoadFileType::LUA, "changed", false},
        {"/configs/role.byte", LoadFileType::BINARY, "changed", true},  // this file isn't a script
        {"/lua/casualDes.gl", LoadFileType::BINARY, "", true},
        {"/lua/good.gl", LoadFileType::BINARY, "CODE", true},
    };
    for (const auto& [path, type, digest, isAccepted] : cases) {
        publishedFiles[path] = "code";
        addToFileList(lists.webFileParam, path, digest == std::string("CODE") ? md5("code") : digest);
        EXPECT_EQ(load<LoadParam>(type, path) != nullptr, isAccepted) << path;
    }
    EXPECT_THAT(loggedText, HasSubstr("load error: it isn't the published file"));
    expectStored("/lua/casualDes.gl", "T0", "code");
    expectStored("/lua/good.gl", md5("code"), "code");
    waitUntil([&] { return loggedText.find("/configs/role.byte isn't kept") != loggedText.npos; });
    for (const char* changedPath : {"/lua/casual.gl", "/configs/item.byte", "/configs/role.byte"})
        EXPECT_FALSE(isStored(changedPath)) << changedPath;
}

TEST_F(LoadRequestTest, aRetriedLoadUsesAFileThatWasStoredMeanwhile) {
    publishedFiles["/lua/main.gl"] = "<html>Please log in</html>";
    // The server doesn't have the second of these files.
    for (const std::string path : {"/lua/main.gl", "/words.txt"}) {
        addToFileList(lists.webFileParam, path, md5("run()"));
        loader.Load(LoadFileType::BINARY, path, successCallback(path), {.errorFun = failureCallback(path)});
    }
    waitUntil([&] { return notifications.size() == 2; });

    stopServer();
    for (const char* path : {"/lua/main.gl", "/words.txt"}) {
        storeResource(path, "run()");
        addToLocalFileList(path, md5("run()"));
    }
    tick(10.1);
    waitUntil([&] { return notifications.size() == 4; });
    notifications.erase(notifications.begin(), notifications.begin() + 2);
    EXPECT_THAT(notifications, UnorderedElementsAre("/lua/main.gl", "/words.txt"));
}

TEST_F(LoadRequestTest, damagedLocalFilesAreDownloadedAgain) {
    const struct {
        const char* path;
        std::int32_t type;
        std::string bytes;
    } cases[]{{"/uiatlas/bag.ab", LoadFileType::ATLAS, atlasBundle},
              {"/model/bag.ab", LoadFileType::MOTOR3D, atlasBundle},
              {"/anim/bag.ab", LoadFileType::ANIMATION_CALCULUS, atlasBundle},
              {"/images/bag.png", LoadFileType::IMG, encodedPicture},
              {"/lua/casual.gl", LoadFileType::BINARY, "code"}};
    for (const auto& [path, type, bytes] : cases) {
        publishedFiles[path] = bytes;
        addToFileList(lists.webFileParam, path, md5(bytes));
        addToLocalFileList(path, md5(bytes));
        storeResource(path, std::string(bytes.size(), '\0'));
        const auto loadedFile = load<LoadParam>(type, path);
        ASSERT_TRUE(loadedFile) << path;
        if (const auto lazyBundle = std::dynamic_pointer_cast<LazyBundleLoadParam>(loadedFile)) {
            EXPECT_TRUE(lazyBundle->objects().empty()) << "the damaged bundle has assets";
            EXPECT_EQ(load<LazyBundleLoadParam>(type, path)->objects().size(), 1u);
        }
        expectStored(path, md5(bytes), bytes);
    }
    // If a good file is loaded as the wrong type, it doesn't count as damaged, and isn't deleted.
    stopServer();
    loader.clearAllRes();
    EXPECT_FALSE(load<TextureLoadParam>(LoadFileType::IMG, "/uiatlas/bag.ab")->texture2d());
    EXPECT_TRUE(isStored("/uiatlas/bag.ab"));
}

TEST_F(LoadRequestTest, aWifiLoginPageNeverReplacesPackagedFiles) {
    lists.fileVersionLoaded = false;
    engine::files::write(folder / "game.apk",
                         engine::makeZip({{"assets/qzResources/uiatlas/bag.ab", atlasBundle},
                                          {"assets/qzResources/images/bag.png", encodedPicture}}));
    publishedFiles["/uiatlas/bag.ab"] = publishedFiles["/images/bag.png"] = publishedFiles["/words.txt"] =
        "<html>";
    EXPECT_TRUE(load<AtlasLoadParam>(LoadFileType::ATLAS, "/uiatlas/bag.ab")->uiatlas());
    EXPECT_EQ(load<JsonLoadParam>(LoadFileType::TXT, "/words.txt")->text(), "<html>");
    stopServer();
    EXPECT_TRUE(load<TextureLoadParam>(LoadFileType::IMG, "/images/bag.png")->texture2d());
    EXPECT_FALSE(load<TextureLoadParam>(LoadFileType::IMG, "/images/none.png"));
    engine::background::stop();
    EXPECT_FALSE(isStored("/words.txt"));
}

TEST_F(LoadRequestTest, aFileWithTwoDotsInItsPathIsLoadedButNotStored) {
    publishedFiles["/evil.txt"] = "x";
    publishedFiles["/evil.ab"] = videoBundle;
    EXPECT_EQ(load<JsonLoadParam>(LoadFileType::TXT, "/a/../evil.txt")->text(), "x");
    EXPECT_THAT(loggedText, HasSubstr("/a/../evil.txt isn't kept"));
    EXPECT_TRUE(load<VideoLoadParam>(LoadFileType::VIDEO, "/a/../evil.ab")->videoClip());
    EXPECT_FALSE(engine::files::exists(UrlManager::ResourcesRootPath() + "/evil.ab"));
}

TEST_F(LoadRequestTest, aVideoIsStoredLocallyWhenItIsComplete) {
    publishedFiles["/video/intro.ab"] = videoBundle;
    addToFileList(lists.webFileParam, "/video/intro.ab", "changed");
    EXPECT_FALSE(load<VideoLoadParam>(LoadFileType::VIDEO, "/video/intro.ab"));
    EXPECT_TRUE(engine::files::filesIn(UrlManager::ResourcesRootPath() + "/video").empty());

    addToFileList(lists.webFileParam, "/video/intro.ab", md5(videoBundle));
    EXPECT_TRUE(load<VideoLoadParam>(LoadFileType::VIDEO, "/video/intro.ab")->videoClip());
    EXPECT_EQ(engine::files::read(UrlManager::ResourcesRootPath() + "/video/intro.ab"), videoBundle);
    EXPECT_EQ(UrlManager::isNewestFileInInlay("/video/intro.ab"), 1);

    // From now on, the video is read from the local folder.
    stopServer();
    loader.clearAllRes();
    EXPECT_TRUE(load<VideoLoadParam>(LoadFileType::VIDEO, "/video/intro.ab")->videoClip());
}

TEST_F(LoadRequestTest, filesCanBeLoadedFromAPackagedArchive) {
    publishedFiles["/configs/gameInfo.os"] =
        R"({"/packed/a.png": "pack.zip", "/packed/b": "pack.zip", "/packed/none": "pack.zip", "/lost/c": "lost.zip"})";
    bool isArchiveTableLoaded = false;
    MsgUtil::addEventListener("FILE_PACK_INIT", [&](const Value&) { isArchiveTableLoaded = true; });
    engine::platform(engine::Platform::windowsPlayer);
    PackFileManager::getInstance().initPackConfig();
    waitUntil([&] { return isArchiveTableLoaded; });
    engine::platform(engine::Platform::android);
    engine::files::write(
        folder / "game.apk",
        engine::makeZip({{"assets/pack.zip", engine::makeZip({{"a.png", encodedPicture}, {"b", "bytes"}})}}));
    for (const char* path : {"/packed/a.png", "/packed/b", "/packed/none", "/packed/text.txt", "/lost/c"})
        addToFileList(lists.inlayFileParam, path, "md5");

    EXPECT_EQ(load<TextureLoadParam>(LoadFileType::IMG, "/packed/a.png")->texture2d()->width(), 2);
    EXPECT_EQ(load<BinrayLoadParam>(LoadFileType::BINARY, "/packed/b")->bytes(), "bytes");
    const auto archive = loader.getResource(UrlManager::GetInlayFilePath("pack.zip"), "test");
    ASSERT_TRUE(archive);
    EXPECT_EQ(archive->getRefNum(), 1);  // used only by this test

    // If an archive is missing, loading a file from it fails at once. If the archive lacks the file, the load
    // fails after the time limit.
    EXPECT_FALSE(load<BinrayLoadParam>(LoadFileType::BINARY, "/lost/c"));
    EXPECT_THAT(loggedText, HasSubstr("  Load zip error:"));
    loader.clearAllLoading();

    notifications.clear();
    loader.LoadMpt("/packed/none", successCallback("none"), {.errorFun = [&](LoadRequest& request) {
                       EXPECT_TRUE(request.isTimeOut);
                       notifications.push_back("no such file");
                   }});
    clock.timeScale(0);  // the time limit doesn't run while the game is paused
    for (int i = 0; i < 10; ++i) {
        clock.advance(10);
        clock.beginFrame();
        tick();
    }
    EXPECT_TRUE(notifications.empty());
    clock.timeScale(1);
    clock.advance(3600);  // as if the phone slept for an hour, which doesn't count towards the time limit
    clock.beginFrame();
    tick();
    EXPECT_TRUE(notifications.empty());
    for (int i = 0; i < 7; ++i) {
        clock.advance(5);
        clock.beginFrame();
        tick();
    }
    EXPECT_THAT(notifications, ElementsAre("no such file"));
    EXPECT_THAT(loggedText, HasSubstr(" out time! zip load. "));
}

}  // namespace
}  // namespace client
