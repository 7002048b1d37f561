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

const std::string picture = engine::Image(2, 3).encodePng();
const std::string atlas =
    engine::makeZip({{"bundle.json", R"({"assets": [{"name": "bag", "kind": "template", "file": "bag"}]})"},
                     {"bag", R"({"name": "bag", "components": [
         {"class": "Atlas", "sprites": [{"name": "sword", "width": 40, "height": 60}]}]})"}});
const std::string video =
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
            const auto file = published.find(request.matches[1]);
            if (file == published.end())
                response.status = 404;
            else
                response.set_content(file->second, "application/octet-stream");
        });
        if (port == 0)
            port = server->bind_to_any_port("127.0.0.1");
        else
            ASSERT_TRUE(server->bind_to_port("127.0.0.1", port));
        thread = std::thread([this] { server->listen_after_bind(); });
        while (!server->is_running()) std::this_thread::yield();
    }
    void stopServer() {
        if (!thread.joinable()) return;
        server->stop();
        thread.join();
    }

    /// Adds a file to the list of the package or of the server.
    static void list(std::shared_ptr<FileListLoadParam>& holder, const std::string& path,
                     const std::string& digest) {
        if (!holder) holder = engine::make<FileListLoadParam>();
        const auto entry = engine::make<CWebUpdateVo>();
        entry->path(path);
        entry->md5(digest);
        holder->setAutpUpdateVo(entry);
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
    std::map<std::string, std::string> published;
    FileLists& lists = FileLists::getInstance();

private:
    std::unique_ptr<httplib::Server> server;
    std::thread thread;
    int port = 0;
};

TEST_F(LoadRequestTest, eachFileIsLoadedFromThePlaceWithItsNewestCopy) {
    engine::files::write(folder / "game.apk", engine::makeZip({{"Resources/resKey.txt", "1:secret"}}));
    UrlManager::ReadResKey();
    engine::files::write(
        folder / "game.apk",
        engine::makeZip({{"assets/qzResources/images/bag.png", UrlManager::ResEncryptEx(picture)}}));
    store("/words.txt", "Welcome");
    published["/uiatlas/bag.ab"] = atlas;
    list(lists.inlayFileParam, "/images/bag.png", md5(picture));
    addToLocalFileList("/words.txt", md5("Welcome"));
    list(lists.webFileParam, "/uiatlas/bag.ab", md5(atlas));
    stopServer();

    std::map<std::string, std::shared_ptr<LoadParam>> holders;
    const DownCompleteDelegate take = [&](LoadRequest& request, const Value&) {
        holders[request.url()] = loader.getResource(request, "window");
    };
    loader.LoadImg("/images/bag.png", take);
    loader.LoadTxt("/words.txt", take);
    loader.LoadModuleResource("/uiatlas/bag.ab", take, {.errorFun = failureCallback("atlas")});
    waitUntil([&] { return holders.size() == 2 && heard.size() == 1; });
    tick(10.1);
    waitUntil([&] { return heard.size() == 2; });

    startServer();
    tick(10.1);
    waitUntil([&] { return holders.size() == 3; });
    const auto image = std::dynamic_pointer_cast<TextureLoadParam>(holders["/images/bag.png"]);
    EXPECT_EQ(image->texture2d()->height(), 3);
    EXPECT_EQ(std::dynamic_pointer_cast<JsonLoadParam>(holders["/words.txt"])->text(), "Welcome");
    const auto bag = std::dynamic_pointer_cast<AtlasLoadParam>(holders["/uiatlas/bag.ab"])->uiatlas();
    EXPECT_EQ(bag->name(), "bag");
    EXPECT_EQ(bag->find("sword")->height, 60);
    // The picture in the package is encrypted, but the stored copy isn't.
    EXPECT_EQ(engine::files::read(UrlManager::ResourcesRootPath() + "/images/bag.png"), picture);
    expectStored("/uiatlas/bag.ab", md5(atlas), atlas);

    for (const auto& [path, holder] : holders) loader.returnResource(holder, "window");
    tick(200);
    for (const auto& [path, holder] : holders) EXPECT_TRUE(holder->isDestroyed()) << path;
    EXPECT_FALSE(bag);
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
        published[path] = "code";
        list(lists.webFileParam, path, digest == std::string("CODE") ? md5("code") : digest);
        EXPECT_EQ(load<LoadParam>(type, path) != nullptr, isAccepted) << path;
    }
    EXPECT_THAT(logged, HasSubstr("load error: it isn't the published file"));
    expectStored("/lua/casualDes.gl", "T0", "code");
    expectStored("/lua/good.gl", md5("code"), "code");
    waitUntil([&] { return logged.find("/configs/role.byte isn't kept") != logged.npos; });
    for (const char* changed : {"/lua/casual.gl", "/configs/item.byte", "/configs/role.byte"})
        EXPECT_FALSE(isStored(changed)) << changed;
}

TEST_F(LoadRequestTest, aRetriedLoadUsesAFileThatWasStoredMeanwhile) {
    published["/lua/main.gl"] = "<html>Please log in</html>";
    // The server doesn't have the second of these files.
    for (const std::string path : {"/lua/main.gl", "/words.txt"}) {
        list(lists.webFileParam, path, md5("run()"));
        loader.Load(LoadFileType::BINARY, path, successCallback(path), {.errorFun = failureCallback(path)});
    }
    waitUntil([&] { return heard.size() == 2; });

    stopServer();
    for (const char* path : {"/lua/main.gl", "/words.txt"}) {
        store(path, "run()");
        addToLocalFileList(path, md5("run()"));
    }
    tick(10.1);
    waitUntil([&] { return heard.size() == 4; });
    heard.erase(heard.begin(), heard.begin() + 2);
    EXPECT_THAT(heard, UnorderedElementsAre("/lua/main.gl", "/words.txt"));
}

TEST_F(LoadRequestTest, damagedLocalFilesAreDownloadedAgain) {
    const struct {
        const char* path;
        std::int32_t type;
        std::string bytes;
    } cases[]{{"/uiatlas/bag.ab", LoadFileType::ATLAS, atlas},
              {"/model/bag.ab", LoadFileType::MOTOR3D, atlas},
              {"/anim/bag.ab", LoadFileType::ANIMATION_CALCULUS, atlas},
              {"/images/bag.png", LoadFileType::IMG, picture},
              {"/lua/casual.gl", LoadFileType::BINARY, "code"}};
    for (const auto& [path, type, bytes] : cases) {
        published[path] = bytes;
        list(lists.webFileParam, path, md5(bytes));
        addToLocalFileList(path, md5(bytes));
        store(path, std::string(bytes.size(), '\0'));
        const auto holder = load<LoadParam>(type, path);
        ASSERT_TRUE(holder) << path;
        if (const auto lazy = std::dynamic_pointer_cast<LazyBundleLoadParam>(holder)) {
            EXPECT_TRUE(lazy->objects().empty()) << "only now somebody looks into it";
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
                         engine::makeZip({{"assets/qzResources/uiatlas/bag.ab", atlas},
                                          {"assets/qzResources/images/bag.png", picture}}));
    published["/uiatlas/bag.ab"] = published["/images/bag.png"] = published["/words.txt"] = "<html>";
    EXPECT_TRUE(load<AtlasLoadParam>(LoadFileType::ATLAS, "/uiatlas/bag.ab")->uiatlas());
    EXPECT_EQ(load<JsonLoadParam>(LoadFileType::TXT, "/words.txt")->text(), "<html>");
    stopServer();
    EXPECT_TRUE(load<TextureLoadParam>(LoadFileType::IMG, "/images/bag.png")->texture2d());
    EXPECT_FALSE(load<TextureLoadParam>(LoadFileType::IMG, "/images/none.png"));
    engine::background::stop();
    EXPECT_FALSE(isStored("/words.txt"));
}

TEST_F(LoadRequestTest, aFileWithTwoDotsInItsPathIsLoadedButNotStored) {
    published["/evil.txt"] = "x";
    published["/evil.ab"] = video;
    EXPECT_EQ(load<JsonLoadParam>(LoadFileType::TXT, "/a/../evil.txt")->text(), "x");
    EXPECT_THAT(logged, HasSubstr("/a/../evil.txt isn't kept"));
    EXPECT_TRUE(load<VideoLoadParam>(LoadFileType::VIDEO, "/a/../evil.ab")->videoClip());
    EXPECT_FALSE(engine::files::exists(UrlManager::ResourcesRootPath() + "/evil.ab"));
}

TEST_F(LoadRequestTest, aVideoIsStoredLocallyWhenItIsComplete) {
    published["/video/intro.ab"] = video;
    list(lists.webFileParam, "/video/intro.ab", "changed");
    EXPECT_FALSE(load<VideoLoadParam>(LoadFileType::VIDEO, "/video/intro.ab"));
    EXPECT_TRUE(engine::files::filesIn(UrlManager::ResourcesRootPath() + "/video").empty());

    list(lists.webFileParam, "/video/intro.ab", md5(video));
    EXPECT_TRUE(load<VideoLoadParam>(LoadFileType::VIDEO, "/video/intro.ab")->videoClip());
    EXPECT_EQ(engine::files::read(UrlManager::ResourcesRootPath() + "/video/intro.ab"), video);
    EXPECT_EQ(UrlManager::isNewestFileInInlay("/video/intro.ab"), 1);

    // From now on, the video is read from the local folder.
    stopServer();
    loader.clearAllRes();
    EXPECT_TRUE(load<VideoLoadParam>(LoadFileType::VIDEO, "/video/intro.ab")->videoClip());
}

TEST_F(LoadRequestTest, filesCanBeLoadedFromAPackagedArchive) {
    published["/configs/gameInfo.os"] =
        R"({"/packed/a.png": "pack.zip", "/packed/b": "pack.zip", "/packed/none": "pack.zip", "/lost/c": "lost.zip"})";
    bool isArchiveTableLoaded = false;
    MsgUtil::addEventListener("FILE_PACK_INIT", [&](const Value&) { isArchiveTableLoaded = true; });
    engine::platform(engine::Platform::windowsPlayer);
    PackFileManager::getInstance().initPackConfig();
    waitUntil([&] { return isArchiveTableLoaded; });
    engine::platform(engine::Platform::android);
    engine::files::write(
        folder / "game.apk",
        engine::makeZip({{"assets/pack.zip", engine::makeZip({{"a.png", picture}, {"b", "bytes"}})}}));
    for (const char* path : {"/packed/a.png", "/packed/b", "/packed/none", "/packed/text.txt", "/lost/c"})
        list(lists.inlayFileParam, path, "md5");

    EXPECT_EQ(load<TextureLoadParam>(LoadFileType::IMG, "/packed/a.png")->texture2d()->width(), 2);
    EXPECT_EQ(load<BinrayLoadParam>(LoadFileType::BINARY, "/packed/b")->bytes(), "bytes");
    const auto archive = loader.getResource(UrlManager::GetInlayFilePath("pack.zip"), "test");
    ASSERT_TRUE(archive);
    EXPECT_EQ(archive->getRefNum(), 1);  // used only by this test

    // If an archive is missing, loading a file from it fails at once. If the archive lacks the file, the load
    // fails after the time limit.
    EXPECT_FALSE(load<BinrayLoadParam>(LoadFileType::BINARY, "/lost/c"));
    EXPECT_THAT(logged, HasSubstr("  Load zip error:"));
    loader.clearAllLoading();

    heard.clear();
    loader.LoadMpt("/packed/none", successCallback("none"), {.errorFun = [&](LoadRequest& request) {
                       EXPECT_TRUE(request.isTimeOut);
                       heard.push_back("no such file");
                   }});
    clock.timeScale(0);  // the time limit doesn't run while the game is paused
    for (int i = 0; i < 10; ++i) {
        clock.advance(10);
        clock.beginFrame();
        tick();
    }
    EXPECT_TRUE(heard.empty());
    clock.timeScale(1);
    clock.advance(3600);  // as if the phone slept for an hour, which doesn't count towards the time limit
    clock.beginFrame();
    tick();
    EXPECT_TRUE(heard.empty());
    for (int i = 0; i < 7; ++i) {
        clock.advance(5);
        clock.beginFrame();
        tick();
    }
    EXPECT_THAT(heard, ElementsAre("no such file"));
    EXPECT_THAT(logged, HasSubstr(" out time! zip load. "));
}

}  // namespace
}  // namespace client
