#include "client/core/Deployment.h"
#include "client/resource/UrlManager.h"
#include "client/resource/holders/BinrayLoadParam.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/resource/holders/LuaPackLoadParam.h"
#include "client/resource/holders/TextureLoadParam.h"
#include "engine/image/Image.h"
#include "tests/client/update/UpdateTest.h"
#include "tools/publish/SigningKey.h"

namespace client {
namespace {

using testing::HasSubstr;

/// The deployment has a "codePatchKey", so content must be signed. An attacker between phone and server can
/// change all answers of the server.
class SignedContentTest : public UpdateTest {
protected:
    SignedContentTest() { Deployment::getInstance().codePatchKey = publishersKey.publicKey(); }

    void publishSignedFiles(const std::map<std::string, std::string>& files, std::int64_t res = 2) {
        publish(files, {.res = res, .signingKey = &publishersKey});
    }
    /// Stores a file in the local folder, and adds its entry to the local file list.
    void addLocalFile(const std::string& path, const std::string& bytes) const {
        engine::files::write(localPath(path), bytes);
        engine::files::append(localPath("/update.data"),
                              path + "," + engine::toHex(engine::md5(bytes)) + ",\n");
    }
    std::optional<std::string> loadScript(const std::string& path) {
        const auto resource = load<BinrayLoadParam>(LoadFileType::BINARY, path);
        return resource ? resource->bytes() : std::nullopt;
    }
    void skipUpdate() {
        simulateNewProcess();
        const int previousEndCount = eventCounts[EventsDefine::UPDATE_END];
        resMgr.skipCheckUpdate();
        waitUntil([&] { return eventCounts[EventsDefine::UPDATE_END] > previousEndCount; });
    }

    const tools::SigningKey publishersKey;
    const tools::SigningKey attackersKey;
};

TEST_F(SignedContentTest, onlyAFileListSignedByThePublisherIsAccepted) {
    publishSignedFiles({{"/lua/a", "good"}});
    update();
    const std::string signedFileList = engine::files::read(localPath("/signed.data"));
    const std::string signature = signedFileList.substr(2, signedFileList.find('\n') - 2);
    const standin::Publication forgedPublications[]{
        {.res = 1'000'000},
        {.res = 1'000'000, .signingKey = &attackersKey},
        {.res = 1'000'000, .extraVersionMembers = "\"resSign\":\"" + signature + '"'},
    };
    for (const standin::Publication& forgedPublication : forgedPublications) {
        publish({{"/lua/a", "evil"}}, forgedPublication);
        simulateNewProcess();
        resMgr.checkWebUpdate();
        EXPECT_THAT(nextPrompt()->des, HasSubstr("更新出了问题"));
        EXPECT_EQ(storedContent("/lua/a"), "good");
        EXPECT_EQ(storedContent("/resVersion.txt"), "2");
    }
    publishSignedFiles({{"/lua/a", "better"}}, 3);
    restart();
    EXPECT_EQ(storedContent("/lua/a"), "better");
}

TEST_F(SignedContentTest, anOldSignedVersionCantReplaceANewerOne) {
    publishSignedFiles({{"/lua/a", "with a hole"}}, 2);
    update();
    publishSignedFiles({{"/lua/a", "mended"}}, 3);
    restart();
    publishSignedFiles({{"/lua/a", "with a hole"}}, 2);  // an attacker sends the old version again
    restart();
    EXPECT_EQ(loadScript("/lua/a"), "mended");

    publishSignedFiles({{"/lua/a", "newest"}}, 4);
    engine::files::remove(folder / "published/lua/a");
    simulateNewProcess();
    resMgr.checkWebUpdate();
    nextPrompt();  // says that the update has failed
    publishSignedFiles({{"/lua/a", "mended"}}, 3);
    restart();
    EXPECT_EQ(loadScript("/lua/a"), "mended");
}

TEST_F(SignedContentTest, aClientStartedDuringAPublicationGetsTheNewVersion) {
    publishSignedFiles({{"/lua/a", "old"}}, 2);
    const auto oldPublication =
        tools::publish(folder / "published", {.res = 2, .signingKey = &publishersKey});
    publishSignedFiles({{"/lua/a", "new"}}, 3);
    // The new list has arrived on the server, but the version file hasn't.
    engine::files::write(folder / "published/version_android.txt", oldPublication.versionJson);
    resMgr.checkWebUpdate();
    waitUntil([&] { return requestCountFor("/all_android.data") == 1; });
    engine::files::remove(folder / "published/version_android.txt");
    waitUntil([&] { return eventCounts[EventsDefine::UPDATE_END] == 1 || !prompts.empty(); });
    EXPECT_THAT(prompts, testing::IsEmpty());
    EXPECT_EQ(storedContent("/lua/a"), "new");
}

TEST_F(SignedContentTest, filesPublishedDuringTheGameCanBeLoaded) {
    publishSignedFiles({{"/lua/a", "good"}, {"/texts/a.json", "old"}}, 2);
    update();
    const auto loadText = [this](const std::string& path) {
        const auto resource = load<JsonLoadParam>(LoadFileType::TXT, path);
        const std::string content = resource ? resource->text() : "none";
        LoadManager::getInstance().returnResource(resource, "test", true);
        return content;
    };
    publishSignedFiles(
        {{"/texts/a.json", "new and longer"}, {"/texts/b.json", "another"}, {"/lua/b", "newer"}}, 3);
    EXPECT_EQ(loadText("/texts/a.json"), "new and longer");
    EXPECT_EQ(loadText("/texts/b.json"), "another");
    EXPECT_EQ(loadScript("/lua/b"), std::nullopt)
        << "a new script was loaded although older scripts are running";
    server->webServer().failRequests(server->path("/texts/b.json"), standin::Fault::wrongBytes, 2);
    tick(61);
    EXPECT_EQ(loadText("/texts/b.json"), "none");
    EXPECT_EQ(requestCountFor("/all_android.data"), 2u)
        << "the file list was downloaded again although there is no newer one";

    // The files of the next version arrive on the server one after the other, and its list is the last one.
    engine::files::write(folder / "published/texts/a.json", "newest");
    tick(6);
    EXPECT_EQ(loadText("/texts/a.json"), "none");
    publishSignedFiles({}, 4);
    tick(6);
    EXPECT_EQ(loadText("/texts/a.json"), "newest");

    // The attacker changes a file, but can't sign his list.
    publish({{"/texts/a.json", "evil"}}, {.res = 5, .signingKey = &attackersKey});
    tick(61);
    EXPECT_EQ(loadText("/texts/a.json"), "none");
}

TEST_F(SignedContentTest, fileRequestsContainTheClientsContentVersion) {
    publishSignedFiles({{"/lua/a", "good"}, {"/texts/a.json", "old"}, {"/texts/b.json", "old"}}, 2);
    const auto requestedVersion = [this](const std::string& path) {
        load<JsonLoadParam>(LoadFileType::TXT, path);
        return server->webServer().requests().back().query;
    };
    update();
    EXPECT_EQ(requestedVersion("/texts/a.json"), "a=2");
    UrlManager::versionTimestamp.clear();  // the next start, with updates switched off
    skipUpdate();
    EXPECT_EQ(requestedVersion("/texts/b.json"), "a=2");
}

TEST_F(SignedContentTest, anOutdatedFileInAServerCacheIsBypassed) {
    publishSignedFiles({{"/lua/a", "good"}, {"/texts/a.json", "new"}});
    update();
    server->webServer().failRequests(server->path("/texts/a.json"), standin::Fault::wrongBytes, 1);
    EXPECT_EQ(load<JsonLoadParam>(LoadFileType::TXT, "/texts/a.json")->text(), "new");
    EXPECT_THAT(server->webServer().requests().back().query, HasSubstr("zzx="));
}

TEST_F(SignedContentTest, aChangedScriptStopsTheUpdate) {
    publishSignedFiles({{"/lua/a", "good"}});
    engine::files::write(folder / "published/lua/a", "evil");
    resMgr.checkWebUpdate();
    EXPECT_THAT(nextPrompt()->des, HasSubstr("更新出了问题"));
    EXPECT_EQ(storedContent("/lua/a"), "none");
}

TEST_F(SignedContentTest, storedFilesAreCheckedBeforeTheyAreUsed) {
    const std::string picture = engine::Image(2, 3).encodePng();
    const std::string otherPicture = engine::Image(4, 3).encodePng();
    const std::map<std::string, std::string> publishedFiles{{"/lua/casual.gl", "script"},
                                                            {"/configs/item.byte", "table in Lua"},
                                                            {"/texts/a.json", "{}"},
                                                            {"/images/a.png", picture}};
    publishSignedFiles(publishedFiles);
    update();
    downloadInBackground();
    for (const auto& [path, bytes] : publishedFiles)
        engine::files::write(localPath(path), path == "/images/a.png" ? otherPicture : "[1]");
    restart();

    EXPECT_EQ(loadScript("/lua/casual.gl"), "script");
    EXPECT_THAT(load<LuaPackLoadParam>(LoadFileType::LUA, "/configs/item.byte")->scripts(),
                testing::ElementsAre("table in Lua"));
    EXPECT_EQ(load<JsonLoadParam>(LoadFileType::JSON, "/texts/a.json")->text(), "{}");
    EXPECT_EQ(load<TextureLoadParam>(LoadFileType::IMG, "/images/a.png")->texture2d()->width(), 2);
    for (const auto& [path, bytes] : publishedFiles) {
        EXPECT_THAT(loggedText, HasSubstr("the local copy of " + path));
        waitUntil([&] { return storedContent(path) == bytes; });
    }
}

TEST_F(SignedContentTest, aScriptMissingFromTheFileListIsntLoaded) {
    publishSignedFiles({{"/lua/a", "good"}});
    update();
    engine::files::write(folder / "published/lua/b", "evil");
    EXPECT_EQ(loadScript("/lua/b"), std::nullopt);
    addLocalFile("/lua/b", "evil");
    restart();
    EXPECT_EQ(loadScript("/lua/b"), std::nullopt);
}

TEST_F(SignedContentTest, aTextMissingFromTheFileListIsLoadedButNotStored) {
    publishSignedFiles({{"/lua/a", "good"}, {"/texts/a.json", "good"}});
    update();
    engine::files::write(folder / "published/texts/b.json", "of a strange network");
    for (const char* path : {"/texts/b.json", "/texts/a.json"})
        EXPECT_TRUE(load<JsonLoadParam>(LoadFileType::TXT, path));
    waitUntil([] { return storedContent("/texts/a.json") == "good"; });
    EXPECT_EQ(storedContent("/texts/b.json"), "none");
}

TEST_F(SignedContentTest, scriptsAreCheckedEvenIfUpdatesAreSwitchedOff) {
    publishSignedFiles({{"/lua/a", "good"}, {"/lua/b", "good"}});
    skipUpdate();  // the first start: the phone has no files yet
    EXPECT_EQ(loadScript("/lua/a"), "good");
    EXPECT_EQ(fileLists.webFileParam, nullptr);
    restart();

    publish({{"/lua/a", "evil"}}, {.res = 3});
    addLocalFile("/lua/b", "evil");
    const std::size_t previousRequestCount = server->webServer().requests().size();
    skipUpdate();
    EXPECT_EQ(loadScript("/lua/a"), "good");
    EXPECT_EQ(server->webServer().requests().size(), previousRequestCount)
        << "requests were sent although the needed files are stored";
    EXPECT_EQ(loadScript("/lua/b"), "good") << "the changed script wasn't replaced by the published one";
    waitUntil([&] { return !fileLists.getLocalFileVo("/lua/b")->md5().empty(); });
    engine::files::write(folder / "published/lua/b", "evil");
    addLocalFile("/lua/b", "evil");
    skipUpdate();
    EXPECT_EQ(loadScript("/lua/b"), std::nullopt);
}

TEST_F(SignedContentTest, anInterruptedUpdateIsCompletedEvenIfUpdatesAreSwitchedOff) {
    publishSignedFiles({{"/lua/a", "old"}, {"/lua/b", "old"}}, 1);
    update();
    publishSignedFiles({{"/lua/a", "bad"}, {"/lua/b", "bad"}}, 2);
    server->webServer().failRequests(server->path("/lua/b"), standin::Fault::unavailable);
    simulateNewProcess();
    resMgr.checkWebUpdate();
    nextPrompt();  // the update fails, and the player closes the game
    server->webServer().stopFailing();
    publishSignedFiles({{"/lua/a", "good"}, {"/lua/b", "good"}}, 3);
    skipUpdate();
    EXPECT_EQ(loadScript("/lua/a"), "good");
    EXPECT_EQ(loadScript("/lua/b"), "good");

    publishSignedFiles({{"/lua/a", "next"}, {"/lua/b", "next"}}, 4);
    engine::files::remove(localPath("/lua/b"));
    skipUpdate();
    EXPECT_EQ(loadScript("/lua/a"), "good") << "a new version was loaded although updates are switched off";
}

TEST_F(SignedContentTest, withUpdatesSwitchedOffANewPlayerUsesThePackagedFiles) {
    makePackage({{"unPackageVersion.txt", R"({"res": 2})"},
                 {"update.data", fileListEntry("/lua/a", "packaged")},
                 {"qzResources/lua/a", "packaged"}});
    publishSignedFiles({{"/lua/a", "packaged"}}, 2);
    server->webServer().failRequests(server->path("/all_android.data"), standin::Fault::unavailable, 1);
    skipUpdate();
    EXPECT_EQ(loadScript("/lua/a"), "packaged");
    publishSignedFiles({{"/lua/a", "newer"}}, 3);
    skipUpdate();
    EXPECT_EQ(loadScript("/lua/a"), "packaged");
}

TEST_F(SignedContentTest, theFileListOfAVersionIsDownloadedOnce) {
    publishSignedFiles({{"/lua/a", "good"}, {"/maps/b", "b"}});
    update();
    restart();
    EXPECT_EQ(requestCountFor("/all_android.data"), 1u);
    downloadInBackground();
    EXPECT_EQ(storedContent("/maps/b"), "b")
        << "the client didn't download the file that is missing in the stored list";

    engine::files::append(localPath("/signed.data"), "/lua/c,,1,2,0\n");
    restart();
    EXPECT_EQ(requestCountFor("/all_android.data"), 2u) << "the changed file list wasn't downloaded again";
    publishSignedFiles({{"/lua/a", "better"}}, 3);
    restart();
    EXPECT_EQ(storedContent("/lua/a"), "better");
}

TEST_F(SignedContentTest, skippingAnUpdateDoesntReturnToOlderPackagedContent) {
    const std::string oldPicture = engine::Image(2, 3).encodePng();
    const std::string newPicture = engine::Image(4, 3).encodePng();
    makePackage({{"unPackageVersion.txt", R"({"res": 5})"},
                 {"update.data", fileListEntry("/lua/a", "old") + fileListEntry("/images/a.png", oldPicture)},
                 {"qzResources/lua/a", "old"},
                 {"qzResources/images/a.png", oldPicture}});
    publishSignedFiles({{"/lua/a", "new"}, {"/images/a.png", newPicture}}, 7);
    update();  // doesn't load the picture: pictures are downloaded during the game
    skipUpdate();
    EXPECT_EQ(loadScript("/lua/a"), "new");
    const auto loadPictureWidth = [this] {
        const auto picture = load<TextureLoadParam>(LoadFileType::IMG, "/images/a.png");
        const int width = picture ? picture->texture2d()->width() : 0;
        LoadManager::getInstance().returnResource(picture, "test", true);
        return width;
    };
    server->webServer().failRequests("", standin::Fault::unavailable);
    EXPECT_EQ(loadPictureWidth(), 2) << "the packaged picture must be used if the new one can't be loaded";
    server->webServer().stopFailing();
    EXPECT_EQ(loadPictureWidth(), 4);
}

TEST_F(SignedContentTest, scriptsAreCheckedOnDesktopsToo) {
    engine::platform(engine::Platform::windowsPlayer);
    publishSignedFiles({{"/lua/a", "good"}, {"/lua/b", "good"}});
    engine::files::write(folder / "published/lua/b", "evil");
    update();
    EXPECT_EQ(loadScript("/lua/a"), "good");
    EXPECT_EQ(loadScript("/lua/b"), std::nullopt);
}

}  // namespace
}  // namespace client
