#include "client/core/SessionState.h"
#include "client/resource/CWebUpdateDefine.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/sdk/SDKInfo.h"
#include "client/update/Version.h"
#include "tests/client/update/UpdateTest.h"

#include <sys/fsuid.h>
#include <unistd.h>

namespace client {
namespace {

using standin::Fault;
using testing::HasSubstr;
using testing::Not;

/// The content of a file that is long enough to arrive in several pieces.
std::string makeFileContent(char letter, std::size_t length = 100'000) {
    std::string bytes;
    while (bytes.size() < length) bytes += letter + std::to_string(bytes.size());
    bytes.resize(length);
    return bytes;
}

TEST_F(UpdateTest, anUpdateDownloadsOnlyTheFilesThatThePhoneLacks) {
    const std::string packagedContent = "same as in the package";
    makePackage({{"unPackageVersion.txt", R"({"res": "1", "app": 1})"},
                 {"update.data", fileListEntry("/maps/old.ab", packagedContent)}});
    const std::map<std::string, std::string> files{{"/lua/casual.gl", makeFileContent('a')},
                                                   {"/configs/first.byte", makeFileContent('b')},
                                                   {"/configs/empty.byte", ""},
                                                   {"/maps/new.ab", makeFileContent('c')},
                                                   {"/maps/second.ab", "short"}};
    publish(files, {.res = 7});
    publish({{"/maps/old.ab", packagedContent}}, {.res = 7});

    update();
    EXPECT_EQ(storedContent("/lua/casual.gl"), files.at("/lua/casual.gl"));
    EXPECT_EQ(storedContent("/configs/empty.byte"), "");
    EXPECT_EQ(requestCountFor("/configs/empty.byte"), 0u);
    EXPECT_EQ(storedContent("/maps/new.ab"), "none");
    EXPECT_EQ(storedContent("/resVersion.txt"), "7")
        << "the stored version is wrong, so the older packaged scripts would be used";
    EXPECT_EQ(fileLists.localResVersion, 7);

    downloadInBackground();
    EXPECT_EQ(eventCounts[EventsDefine::BACKGROUND_DOWNLOAD_END], 1);
    for (const auto& [path, bytes] : files) EXPECT_EQ(storedContent(path), bytes) << path;
    EXPECT_EQ(storedContent("/maps/old.ab"), "none");
    EXPECT_EQ(storedContent("/resVersion.txt"), "7");

    simulateNewProcess();
    const std::size_t previousRequestCount = server->webServer().requests().size();
    update();
    EXPECT_EQ(server->webServer().requests().size(), previousRequestCount + 2)
        << "the second start requested more than the version and the file list";
    EXPECT_TRUE(backgroundDownload.isUpdatingBgOver);
    EXPECT_THAT(prompts, testing::IsEmpty());

    engine::files::remove(localPath("/lua/casual.gl"));
    simulateNewProcess();
    update();
    EXPECT_EQ(storedContent("/lua/casual.gl"), files.at("/lua/casual.gl"));
    EXPECT_EQ(requestCountFor("/configs/first.byte"), 1u);
}

TEST_F(UpdateTest, mandatoryFilesArriveCompleteDespiteNetworkErrors) {
    using enum Fault;
    const struct {
        std::vector<Fault> faults;
        const char* expectedRange;  // in the header "Range" of the last request
    } cases[]{{{wrongBytes}, ""},
              {{captivePortalPage}, ""},
              {{unavailable}, ""},
              {{cutOff}, "bytes=50000-"},
              {{slow}, ""},
              {{cutOff, ignoresRange}, "bytes=50000-"},
              {{cutOff, cutOff}, "bytes=75000-"}};
    std::int64_t version = 1;
    for (const auto& [faults, expectedRange] : cases) {
        const std::string bytes = makeFileContent(static_cast<char>('a' + version));
        publish({{"/lua/a", bytes}}, {.res = ++version});
        for (const Fault fault : faults) server->webServer().failRequests(server->path("/lua/a"), fault, 1);
        update();
        EXPECT_EQ(storedContent("/lua/a"), bytes) << version;
        EXPECT_EQ(server->webServer().requests().back().range, expectedRange) << version;
    }
    EXPECT_THAT(prompts, testing::IsEmpty());
}

TEST_F(UpdateTest, afterAnApplicationUpdateFilesAreReadFromItsPackage) {
    const std::string ringAtlasPath = "/uiatlas/gui_loadingring.ab";
    makePackage({{"unPackageVersion.txt", R"({"res": 1})"},
                 {"update.data", fileListEntry(ringAtlasPath, "old ring")}});
    publish({{"/lua/a", "old"}, {"/maps/b", "old"}}, {.res = 1});
    update();
    downloadInBackground();
    engine::files::write(localPath(ringAtlasPath), "old ring");  // stored by an older client, and in no list

    makePackage({{"unPackageVersion.txt", R"({"res": 2})"},
                 {"update.data", fileListEntry("/lua/a", "new") + fileListEntry("/maps/b", "new") +
                                     fileListEntry(ringAtlasPath, "new ring")}});
    publish({{"/lua/a", "new"}, {"/maps/b", "new"}}, {.res = 2});
    restart();
    downloadInBackground();
    EXPECT_EQ(requestCountFor("/lua/a"), 1u) << "a file from the new package was downloaded";
    EXPECT_EQ(requestCountFor("/maps/b"), 1u);
    for (const std::string& path : {std::string("/lua/a"), std::string("/maps/b"), ringAtlasPath}) {
        EXPECT_EQ(UrlManager::isNewestFileInInlay(path), 0) << path;
        waitUntil([&] { return storedContent(path) == "none"; });
    }
}

TEST_F(UpdateTest, theLoginUsesThePublishedAtlasEvenIfAnOlderOneIsLoaded) {
    const std::string atlasPath = "/uiatlas/loginAtlas.txt";
    const auto loadAtlas = [&] { return load<JsonLoadParam>(LoadFileType::TXT, atlasPath); };
    makePackage(atlasPath, "old");
    publish({{atlasPath, "new"}}, {.res = 2});
    const auto shownAtlas = loadAtlas();
    server->webServer().failRequests(server->path(atlasPath), Fault::unavailable);
    update();
    EXPECT_EQ(loadAtlas()->text(), "old") << "the old atlas must be used if the new one can't be loaded";
    server->webServer().stopFailing();
    update();
    EXPECT_EQ(loadAtlas()->text(), "new");
    EXPECT_EQ(shownAtlas->text(), "old") << "the atlas that the loading screen still uses has changed";
    LoadManager::getInstance().returnResource(shownAtlas, "test");
    EXPECT_TRUE(shownAtlas->isDestroyed());

    waitUntil([&] { return storedContent(atlasPath) == "new"; });
    simulateNewProcess();
    EXPECT_EQ(loadAtlas()->text(), "new");
    publish({{atlasPath, "newest"}}, {.res = 3, .mandatoryPrefixes = {atlasPath}});
    update();
    EXPECT_EQ(loadAtlas()->text(), "newest") << "the older atlas with the same path is still in use";

    makePackage(atlasPath, "of a newer package", 4);
    simulateNewProcess();
    EXPECT_EQ(loadAtlas()->text(), "newest");
    const int previousEndCount = eventCounts[EventsDefine::UPDATE_END];
    resMgr.skipCheckUpdate();
    waitUntil([&] { return eventCounts[EventsDefine::UPDATE_END] > previousEndCount; });
    EXPECT_EQ(loadAtlas()->text(), "of a newer package");
}

TEST_F(UpdateTest, theLoginUsesThePublishedAtlasEvenIfTheFileListsHaveNoDigests) {
    const std::string atlasPath = "/uiatlas/loginAtlas.txt";
    const auto loadAtlas = [&] { return load<JsonLoadParam>(LoadFileType::TXT, atlasPath)->text(); };
    makePackage({{"unPackageVersion.txt", R"({"res": 1})"},
                 {"update.data", atlasPath + ",\n"},
                 {"qzResources" + atlasPath, "old"}});
    publish({{atlasPath, "new"}, {"/all_android.data", atlasPath + ",\n"}}, {.res = 2});
    EXPECT_EQ(loadAtlas(), "old");
    update();
    EXPECT_EQ(loadAtlas(), "new");
}

TEST_F(UpdateTest, theLoginUsesThePackagedAtlasIfTheDownloadStalls) {
    const std::string atlasPath = "/uiatlas/loginAtlas.txt";
    makePackage(atlasPath, "old");
    publish({{atlasPath, "new"}}, {.res = 2});
    update();
    server->webServer().failRequests(server->path(atlasPath), Fault::stall);
    LoadRequest::TIME_OUT = 1e9f;  // the packaged atlas must be used long before a request times out
    bool isLoaded = false;
    LoadManager::getInstance().LoadTxt(atlasPath,
                                       [&](LoadRequest&, const engine::Value&) { isLoaded = true; });
    const auto isAtlasLoaded = [&] {
        engine::Clock::getInstance().beginFrame();
        return isLoaded;
    };
    waitUntil(isAtlasLoaded, 0.05);
    EXPECT_EQ(load<JsonLoadParam>(LoadFileType::TXT, atlasPath)->text(), "old");
}

TEST_F(UpdateTest, theMessageBoxOfAFailedUpdateUsesThePackagedAtlas) {
    const std::string atlasPath = "/uiatlas/commonAtlas5.txt";
    const auto loadAtlas = [&] {
        const auto resource = load<JsonLoadParam>(LoadFileType::TXT, atlasPath);
        return resource ? resource->text() : "none";
    };
    makePackage(atlasPath, "old");
    publish({{"/lua/a", "a"}, {atlasPath, "new"}}, {.res = 2});
    for (const std::string& path : {std::string("/lua/a"), atlasPath})
        server->webServer().failRequests(server->path(path), Fault::unavailable);
    resMgr.checkWebUpdate();
    const auto prompt = nextPrompt();
    EXPECT_EQ(loadAtlas(), "old");
    server->webServer().stopFailing();
    press(prompt);
    waitUntil([&] { return eventCounts[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(loadAtlas(), "new");
}

TEST_F(UpdateTest, contentIsUpdatedEvenToALowerVersion) {
    publish({{"/lua/a", "of a network that lied"}}, {.res = 9'000'000'000'000'000'000});
    update();
    EXPECT_EQ(storedContent("/resVersion.txt"), "9000000000000000000");
    publish({{"/lua/a", "a"}}, {.res = 2});
    restart();
    EXPECT_EQ(storedContent("/lua/a"), "a");
    EXPECT_EQ(storedContent("/resVersion.txt"), "2");
}

TEST_F(UpdateTest, aLargeFileLoadsCompletelyOverASlowConnection) {
    publish({{"/lua/a", "a"}, {"/texts/a.json", makeFileContent('a', 1'000'000)}});
    update();
    server->webServer().failRequests(server->path("/texts/a.json"), Fault::slow, 1);
    bool isLoaded = false;
    int failures = 0;
    float lastProgress = 0;
    const auto advanceClock = [&](LoadRequest&, float progress) {
        if (progress < lastProgress + 0.02f) return;
        lastProgress = progress;
        engine::Clock::getInstance().advance(20);
        engine::Clock::getInstance().beginFrame();
    };
    LoadManager::getInstance().LoadTxt(
        "/texts/a.json", [&](LoadRequest&, const engine::Value&) { isLoaded = true; },
        {.errorFun = [&](LoadRequest&) { ++failures; }, .proFun = advanceClock});
    waitUntil([&] { return isLoaded || failures > 0; });
    EXPECT_EQ(failures, 0);
}

TEST_F(UpdateTest, anUpdateRemovesFilesAndFoldersThatBlockItsPaths) {
    publish({{"/lua/a", "a"}, {"/configs/b", "b"}});
    engine::files::write(localPath("/lua/a/rubbish"), "x");
    engine::files::write(localPath("/configs"), "x");
    update();
    EXPECT_EQ(storedContent("/lua/a"), "a");
    EXPECT_EQ(storedContent("/configs/b"), "b");
}

TEST_F(UpdateTest, fileNamesMayContainSpecialCharacters) {
    const std::map<std::string, std::string> files{
        {"/lua/50% off #1?.txt", "a"}, {"/lua/a%20b", "b"}, {"/lua/名 字&c=d+e", "c"}};
    publish(files);
    update();
    for (const auto& [path, bytes] : files) EXPECT_EQ(storedContent(path), bytes) << path;
    EXPECT_THROW(publish({{"/lua/a%20b_", "where the other is on its way"}}), std::invalid_argument);
}

TEST_F(UpdateTest, invalidFileNamesAndLinksToOtherFoldersArentPublished) {
    EXPECT_THROW(publish({{"/lua/caf\xe9", "named by an old archive"}}), std::invalid_argument);
    engine::files::remove(folder / "published/lua/caf\xe9");
    engine::files::write(folder / "home/secret.pem", "the publisher's key");
    const std::string link = folder / "published/lua/a";
    for (const char* linkTarget : {"home/secret.pem", "home"}) {
        std::filesystem::create_symlink(folder / linkTarget, link);
        EXPECT_THROW(publish({}), std::invalid_argument) << linkTarget;
        std::filesystem::remove(link);
    }
    std::filesystem::create_symlink("../..data/a", link);
    publish({{"/..data/a", "in the same folder"}});
}

TEST_F(UpdateTest, publishingFailsIfAFileCantBeRead) {
    using std::filesystem::perms;
    engine::files::write(folder / "published/lua/a", "a");
    std::filesystem::permissions(folder / "published/lua/a", perms::none);
    std::filesystem::permissions(folder.path, perms::all);
    setfsuid(65534);  // root could read the file in spite of its permissions
    EXPECT_THAT([&] { publish({}); }, testing::ThrowsMessage<std::runtime_error>(HasSubstr("can't read")));
    setfsuid(geteuid());
}

TEST_F(UpdateTest, aFileWithTheLongestAllowedNameIsDownloaded) {
    const std::string longestPath = "/lua/" + std::string(225, 'a');
    publish({{longestPath, makeFileContent('a')}});
    update();
    EXPECT_EQ(storedContent(longestPath), makeFileContent('a'));
    EXPECT_THROW(publish({{longestPath + "a", "a"}}), std::invalid_argument);
}

TEST_F(UpdateTest, publishedFilesCantReplaceTheClientsOwnFiles) {
    publish({{"/lua/a", "a"}});
    for (const std::string& ownFile :
         {CWebUpdateDefine::localeAllFile(), CWebUpdateDefine::localSignedListFile(),
          CWebUpdateDefine::localResVersionFile(), CWebUpdateDefine::localAppVersionFile(),
          CWebUpdateDefine::localDllVersionFile(), CWebUpdateDefine::localeUnpackState(),
          CWebUpdateDefine::localAppFile(), localPath("/codeVersion.txt"), localPath("/codeSign.txt")}) {
        const std::string path = ownFile.substr(localPath("").size());
        EXPECT_THROW(publish({{path, "x"}}), std::invalid_argument) << path;
        engine::files::remove(folder / "published" + path);
    }
}

TEST_F(UpdateTest, theRetryOfAFailedUpdateLoadsTheNewestVersion) {
    publish({{"/lua/good", "good"}, {"/lua/bad", "old"}}, {.res = 2});
    publish({{"/lua/late", "late"}}, {.res = 2});
    server->webServer().failRequests(server->path("/lua/bad"), Fault::wrongBytes);
    resMgr.checkWebUpdate();
    const auto prompt = nextPrompt();
    EXPECT_THAT(prompt->des, HasSubstr("请检查网络连接"));
    EXPECT_EQ(prompt->type, 2);
    EXPECT_EQ(storedContent("/lua/good"), "good");
    EXPECT_EQ(storedContent("/lua/bad"), "none");

    server->webServer().stopFailing();
    publish({{"/lua/bad", "new"}}, {.res = 3});
    press(prompt);
    waitUntil([&] { return eventCounts[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(storedContent("/lua/bad"), "new");
    EXPECT_EQ(storedContent("/resVersion.txt"), "3");
    EXPECT_EQ(requestCountFor("/lua/good"), 1u);
}

TEST_F(UpdateTest, temporaryServerErrorsAreRetriedWithoutAMessage) {
    publish({{"/lua/a", "a"}}, {.res = 2});
    server->webServer().failRequests(server->path("/version_android.txt"), Fault::unavailable, 1);
    server->webServer().failRequests(server->path("/all_android.data"), Fault::unavailable, 1);
    update();
    EXPECT_THAT(prompts, testing::IsEmpty());

    publish({{"/lua/a", "new"}}, {.res = 3});
    server->webServer().failRequests(server->path("/lua/a"), Fault::wrongBytes, 6);
    restart();
    EXPECT_THAT(prompts, testing::IsEmpty());
    EXPECT_EQ(storedContent("/lua/a"), "new");
}

TEST_F(UpdateTest, aServerThatDoesntAnswerGetsOnlyOneRequest) {
    publish({{"/lua/a", "a"}});
    server->webServer().failRequests("", Fault::stall);
    resMgr.checkWebUpdate();
    const auto hasPrompt = [this] {
        engine::Clock::getInstance().beginFrame();
        return !prompts.empty();
    };
    waitUntil(hasPrompt, 0.02);
    EXPECT_EQ(server->webServer().requests().size(), 1u);
}

TEST_F(UpdateTest, anUpdateStopsSoonIfItsServerStopsAnswering) {
    std::map<std::string, std::string> files;
    for (int i = 0; i < 30; ++i) files["/lua/" + std::to_string(i)] = "xx";
    publish(files, {.extraVersionMembers = R"("timeout":200,"ReadWriteTimeout":200)"});
    for (const auto& [path, bytes] : files)
        server->webServer().failRequests(server->path(path), Fault::stall);
    resMgr.checkWebUpdate();
    nextPrompt();
    EXPECT_LT(server->webServer().requests().size(), 15u);
    EXPECT_EQ(requestCountFor("/version_android.txt"), 1u);
}

TEST_F(UpdateTest, aNetworkChangeNearTheEndOfAnUpdateShowsNoMessage) {
    std::map<std::string, std::string> files;
    for (int i = 0; i < 5; ++i) files["/lua/" + std::to_string(i)] = "xx";
    publish(files, {.extraVersionMembers = R"("timeout":1000,"ReadWriteTimeout":1000)"});
    for (const auto& [path, bytes] : files)
        server->webServer().failRequests(server->path(path), Fault::stall, 1);
    resMgr.checkWebUpdate();
    waitUntil([&] { return eventCounts[EventsDefine::UPDATE_END] > 0 || !prompts.empty(); });
    EXPECT_THAT(prompts, testing::IsEmpty());
}

TEST_F(UpdateTest, anUnreachableServerIsReportedSoonDespiteThousandsOfFiles) {
    std::map<std::string, std::string> files;
    for (int i = 0; i < 2000; ++i) files["/lua/" + std::to_string(i)] = "x";
    publish(files);
    for (const auto& [path, bytes] : files)
        server->webServer().failRequests(server->path(path), Fault::unavailable);
    resMgr.checkWebUpdate();
    nextPrompt();
    EXPECT_LT(server->webServer().requests().size(), 150u);
}

TEST_F(UpdateTest, theUpdateIgnoresThePageOfACaptivePortal) {
    publish({{"/lua/a", "a"}}, {.res = 2});
    server->webServer().failRequests("", Fault::captivePortalPage, 3);
    resMgr.checkWebUpdate();
    const auto versionPrompt = nextPrompt();
    EXPECT_EQ(fileLists.webResVersion, 0);
    server->webServer().failRequests(server->path("/all_android.data"), Fault::captivePortalPage, 6);
    press(versionPrompt);
    for (int i = 0; i < 2; ++i) {
        const auto fileListPrompt = nextPrompt();
        EXPECT_FALSE(fileLists.fileVersionLoaded);
        press(fileListPrompt);
    }
    waitUntil([&] { return eventCounts[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(storedContent("/lua/a"), "a");
}

TEST_F(UpdateTest, aVersionFileOfMoreThanAMegabyteIsRefused) {
    publish({{"/lua/a", "a"}}, {.extraVersionMembers = "\"notes\":\"" + makeFileContent('a', 1 << 20) + '"'});
    resMgr.checkWebUpdate();
    nextPrompt();
    EXPECT_EQ(fileLists.webResVersion, 0);
    EXPECT_THAT(loggedText, HasSubstr("the answer is longer than 1048576 bytes"));
}

TEST_F(UpdateTest, aDownloadedFileIsKeptUntilItCanBeStored) {
    const std::string longContent = makeFileContent('a');  // long enough to take a second from a slow server
    publish({{"/lua/a", longContent}, {"/lua/b", "b"}}, {.res = 2});
    server->webServer().failRequests(server->path("/lua/a"), Fault::slow, 1);
    resMgr.checkWebUpdate();
    waitUntil([&] { return requestCountFor("/lua/a") == 1; });
    engine::files::makeFolder(localPath("/lua/a"));
    waitUntil([&] { return eventCounts[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(requestCountFor("/lua/a"), 1u)
        << "a file that couldn't be stored at first was downloaded again";
    EXPECT_EQ(storedContent("/lua/a"), longContent);
    EXPECT_THAT(storedContent("/update.data"), testing::AllOf(HasSubstr("/lua/a,"), HasSubstr("/lua/b,")));
}

TEST_F(UpdateTest, aFullDiskIsReportedAndTheUpdateCanBeRetried) {
    publish({{"/lua/a", "a"}, {"/lua/b", "b"}});
    simulateFullDisk("/lua");
    resMgr.checkWebUpdate();
    const auto prompt = nextPrompt();
    EXPECT_THAT(prompt->des, HasSubstr("存储空间不足"));
    EXPECT_EQ(prompt->type, 2);
    engine::files::remove(localPath("/lua"));
    press(prompt);
    waitUntil([&] { return eventCounts[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(storedContent("/lua/a") + storedContent("/lua/b"), "ab");
}

TEST_F(UpdateTest, aFolderThatCantBeWrittenIsReported) {
    using std::filesystem::perms;
    publish({{"/lua/a", "a"}});
    engine::files::makeFolder(localPath("/lua"));
    std::filesystem::permissions(folder.path, perms::all);
    std::filesystem::permissions(localPath("/lua"), perms::owner_read | perms::owner_exec);
    const uid_t originalUser = getuid();
    // Root could write to the folder in spite of its permissions, so the client runs as another user.
    const uid_t unprivilegedUser = originalUser == 0 ? 65534 : originalUser;
    ASSERT_EQ(setresuid(unprivilegedUser, unprivilegedUser, originalUser), 0);
    resMgr.checkWebUpdate();
    const auto prompt = nextPrompt();
    EXPECT_THAT(prompt->des, HasSubstr("无法写入手机存储"));
    ASSERT_EQ(setresuid(originalUser, originalUser, originalUser), 0);
    std::filesystem::permissions(localPath("/lua"), perms::all);
    press(prompt);
    waitUntil([&] { return eventCounts[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(storedContent("/lua/a"), "a");
}

TEST_F(UpdateTest, aFileListCantWriteOutsideTheResourceFolder) {
    const std::string entryOutsideFolder = "/../../evil," + engine::toHex(engine::md5("evil")) + ",4,2,1\n";
    std::string emptyFileEntries;
    for (int i = 0; i < 10'000; ++i)
        emptyFileEntries += "/lua/" + std::to_string(i) + ",d41d8cd98f00b204e9800998ecf8427e,0,2,1\n";
    publish({{"/all_android.data", entryOutsideFolder + fileListEntry("/lua/huge", "x") + emptyFileEntries}});
    server->webServer().failRequests(server->path("/lua/huge"), Fault::unavailable);
    update();
    EXPECT_FALSE(engine::files::exists(folder / "evil"));
    EXPECT_EQ(storedContent("/lua/9999"), "");
    EXPECT_THAT(loggedText, HasSubstr("lies outside the resource folder"));
}

TEST_F(UpdateTest, theUpdateWorksWithoutReadablePackagedFiles) {
    makePackage({});
    publish({{"/lua/a", "a"}});
    update();
    EXPECT_EQ(storedContent("/lua/a"), "a");
}

TEST_F(UpdateTest, onAMobileNetworkThePlayerIsAskedBeforeTheUpdate) {
    SDKInfo::NetState = SDKInfo::NET_4G;
    publish({{"/lua/a", std::string(3'670'016, 'x')}});
    resMgr.checkWebUpdate();
    const auto prompt = nextPrompt();
    EXPECT_THAT(prompt->des, HasSubstr("3.50MB"));
    EXPECT_EQ(requestCountFor("/lua/a"), 0u);
    press(prompt);
    waitUntil([&] { return eventCounts[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(storedContent("/lua/a").size(), 3'670'016u);

    prompt->onCancelClick(prompt);
    EXPECT_TRUE(engine::Application::getInstance().isQuitting());
}

TEST_F(UpdateTest, aSkippedUpdateStillReadsTheLocalFileLists) {
    makePackage({{"unPackageVersion.txt", R"({"res": 5})"}, {"update.data", fileListEntry("/a", "a")}});
    publish({{"/a", "newer"}}, {.res = 9});
    engine::files::write(localPath("/b"), "b");
    engine::files::write(localPath("/update.data"), "/b,1,\n");
    engine::files::write(localPath("/resVersion.txt"), "4");
    resMgr.skipCheckUpdate();
    waitUntil([&] { return eventCounts[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(fileLists.inlayResVersion, 5);
    EXPECT_EQ(fileLists.localResVersion, 4);
    EXPECT_EQ(UrlManager::isNewestFileInInlay("/a"), 0);
    EXPECT_EQ(UrlManager::isNewestFileInInlay("/b"), 1);

    Version::GetInstance().CheckResVersionNeedUpdate();
    tick(1);
    EXPECT_THAT(server->webServer().requests(), testing::IsEmpty());
}

TEST_F(UpdateTest, aDesktopHasNothingToUpdate) {
    engine::platform(engine::Platform::windowsPlayer);
    resMgr.checkWebUpdate();
    EXPECT_EQ(eventCounts[EventsDefine::UPDATE_END], 1);
    EXPECT_EQ(fileLists.isUpdateEnd, 1);
}

TEST_F(UpdateTest, newContentAfterTheUpdateAsksThePlayerToRestart) {
    publish({{"/lua/a", "a"}}, {.res = 2});
    update();
    Version& version = Version::GetInstance();
    const auto countVersionRequests = [this] { return requestCountFor("/version_android.txt"); };
    version.CheckResVersionNeedUpdate();
    waitUntil([&] { return loggedText.find("Version Check") != loggedText.npos; });
    EXPECT_THAT(prompts, testing::IsEmpty());

    publish({}, {.res = 3});
    server->webServer().failRequests("", Fault::captivePortalPage, 1);
    version.CheckResVersionNeedUpdate();
    const auto failurePrompt = nextPrompt();
    EXPECT_THAT(failurePrompt->des, HasSubstr("加载版本号出错"));
    press(failurePrompt);
    const auto newVersionPrompt = nextPrompt();
    EXPECT_THAT(newVersionPrompt->des, HasSubstr("检测到有新版本"));
    EXPECT_EQ(countVersionRequests(), 4u);
    press(newVersionPrompt);
    EXPECT_TRUE(engine::Application::getInstance().isQuitting());
}

TEST_F(UpdateTest, aFailedVersionCheckDoesntInterruptTheGame) {
    publish({{"/lua/a", "a"}}, {.res = 2});
    update();
    server->webServer().failRequests("", Fault::captivePortalPage, 1);
    Version::GetInstance().CheckResVersionNeedUpdate();
    SessionState::isInGameAsNumber(1);
    waitUntil([&] { return loggedText.find("Version Check: ") != loggedText.npos; });
    EXPECT_THAT(prompts, testing::IsEmpty());
}

TEST_F(UpdateTest, newContentDoesntInterruptARunningGame) {
    publish({{"/lua/a", "a"}}, {.res = 2});
    update();
    publish({}, {.res = 3});
    Version::GetInstance().CheckResVersionNeedUpdate();
    const auto newVersionPrompt = nextPrompt();
    SessionState::isInGameAsNumber(1);
    press(newVersionPrompt);
    EXPECT_FALSE(engine::Application::getInstance().isQuitting());

    loggedText.clear();
    Version::GetInstance().CheckResVersionNeedUpdate();
    waitUntil([&] { return loggedText.find("Version Check") != loggedText.npos; });
    EXPECT_THAT(prompts, testing::IsEmpty());
}

}  // namespace
}  // namespace client
