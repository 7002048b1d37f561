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
    const std::string packaged = "same as in the package";
    pack({{"unPackageVersion.txt", R"({"res": "1", "app": 1})"},
          {"update.data", line("/maps/old.ab", packaged)}});
    const std::map<std::string, std::string> files{{"/lua/casual.gl", makeFileContent('a')},
                                                   {"/configs/first.byte", makeFileContent('b')},
                                                   {"/configs/empty.byte", ""},
                                                   {"/maps/new.ab", makeFileContent('c')},
                                                   {"/maps/second.ab", "short"}};
    publish(files, {.res = 7});
    publish({{"/maps/old.ab", packaged}}, {.res = 7});

    update();
    EXPECT_EQ(stored("/lua/casual.gl"), files.at("/lua/casual.gl"));
    EXPECT_EQ(stored("/configs/empty.byte"), "");
    EXPECT_EQ(requestCountFor("/configs/empty.byte"), 0u);
    EXPECT_EQ(stored("/maps/new.ab"), "none");
    EXPECT_EQ(stored("/resVersion.txt"), "7") << "the packaged scripts are older from now on";
    EXPECT_EQ(lists.localResVersion, 7);

    downloadInBackground();
    EXPECT_EQ(events[EventsDefine::BACKGROUND_DOWNLOAD_END], 1);
    for (const auto& [path, bytes] : files) EXPECT_EQ(stored(path), bytes) << path;
    EXPECT_EQ(stored("/maps/old.ab"), "none");
    EXPECT_EQ(stored("/resVersion.txt"), "7");

    simulateNewProcess();
    const std::size_t before = server->web().requests().size();
    update();
    EXPECT_EQ(server->web().requests().size(), before + 2) << "only the version and the list";
    EXPECT_TRUE(background.isUpdatingBgOver);
    EXPECT_THAT(prompts, testing::IsEmpty());

    engine::files::remove(local("/lua/casual.gl"));
    simulateNewProcess();
    update();
    EXPECT_EQ(stored("/lua/casual.gl"), files.at("/lua/casual.gl"));
    EXPECT_EQ(requestCountFor("/configs/first.byte"), 1u);
}

TEST_F(UpdateTest, mandatoryFilesArriveCompleteDespiteNetworkErrors) {
    using enum Fault;
    const struct {
        std::vector<Fault> faults;
        const char* range;  // in the header "Range" of the last request
    } cases[]{{{wrongBytes}, ""},
              {{captivePortalPage}, ""},
              {{unavailable}, ""},
              {{cutOff}, "bytes=50000-"},
              {{slow}, ""},
              {{cutOff, ignoresRange}, "bytes=50000-"},
              {{cutOff, cutOff}, "bytes=75000-"}};
    std::int64_t version = 1;
    for (const auto& [faults, range] : cases) {
        const std::string bytes = makeFileContent(static_cast<char>('a' + version));
        publish({{"/lua/a", bytes}}, {.res = ++version});
        for (const Fault fault : faults) server->web().fail(server->path("/lua/a"), fault, 1);
        update();
        EXPECT_EQ(stored("/lua/a"), bytes) << version;
        EXPECT_EQ(server->web().requests().back().range, range) << version;
    }
    EXPECT_THAT(prompts, testing::IsEmpty());
}

TEST_F(UpdateTest, afterAnApplicationUpdateFilesAreReadFromItsPackage) {
    const std::string ring = "/uiatlas/gui_loadingring.ab";
    pack({{"unPackageVersion.txt", R"({"res": 1})"}, {"update.data", line(ring, "old ring")}});
    publish({{"/lua/a", "old"}, {"/maps/b", "old"}}, {.res = 1});
    update();
    downloadInBackground();
    engine::files::write(local(ring), "old ring");  // stored by an older client, and in no list

    pack({{"unPackageVersion.txt", R"({"res": 2})"},
          {"update.data", line("/lua/a", "new") + line("/maps/b", "new") + line(ring, "new ring")}});
    publish({{"/lua/a", "new"}, {"/maps/b", "new"}}, {.res = 2});
    restart();
    downloadInBackground();
    EXPECT_EQ(requestCountFor("/lua/a"), 1u) << "that of the first start";
    EXPECT_EQ(requestCountFor("/maps/b"), 1u);
    for (const std::string& path : {std::string("/lua/a"), std::string("/maps/b"), ring}) {
        EXPECT_EQ(UrlManager::isNewestFileInInlay(path), 0) << path;
        waitUntil([&] { return stored(path) == "none"; });
    }
}

TEST_F(UpdateTest, theLoginUsesThePublishedAtlasEvenIfAnOlderOneIsLoaded) {
    const std::string atlas = "/uiatlas/loginAtlas.txt";
    const auto read = [&] { return load<JsonLoadParam>(LoadFileType::TXT, atlas); };
    pack(atlas, "old");
    publish({{atlas, "new"}}, {.res = 2});
    const auto shown = read();
    server->web().fail(server->path(atlas), Fault::unavailable);
    update();
    EXPECT_EQ(read()->text(), "old") << "better than none";
    server->web().stopFailing();
    update();
    EXPECT_EQ(read()->text(), "new");
    EXPECT_EQ(shown->text(), "old") << "the loading screen keeps it";
    LoadManager::getInstance().returnResource(shown, "test");
    EXPECT_TRUE(shown->isDestroyed());

    waitUntil([&] { return stored(atlas) == "new"; });
    simulateNewProcess();
    EXPECT_EQ(read()->text(), "new");
    publish({{atlas, "newest"}}, {.res = 3, .mandatory = {atlas}});
    update();
    EXPECT_EQ(read()->text(), "newest") << "it lies where the older one was";

    pack(atlas, "of a newer package", 4);
    simulateNewProcess();
    EXPECT_EQ(read()->text(), "newest");
    const int before = events[EventsDefine::UPDATE_END];
    resMgr.skipCheckUpdate();
    waitUntil([&] { return events[EventsDefine::UPDATE_END] > before; });
    EXPECT_EQ(read()->text(), "of a newer package");
}

TEST_F(UpdateTest, theLoginUsesThePublishedAtlasEvenIfTheFileListsHaveNoDigests) {
    const std::string atlas = "/uiatlas/loginAtlas.txt";
    const auto read = [&] { return load<JsonLoadParam>(LoadFileType::TXT, atlas)->text(); };
    pack({{"unPackageVersion.txt", R"({"res": 1})"},
          {"update.data", atlas + ",\n"},
          {"qzResources" + atlas, "old"}});
    publish({{atlas, "new"}, {"/all_android.data", atlas + ",\n"}}, {.res = 2});
    EXPECT_EQ(read(), "old");
    update();
    EXPECT_EQ(read(), "new");
}

TEST_F(UpdateTest, theLoginUsesThePackagedAtlasIfTheDownloadStalls) {
    const std::string atlas = "/uiatlas/loginAtlas.txt";
    pack(atlas, "old");
    publish({{atlas, "new"}}, {.res = 2});
    update();
    server->web().fail(server->path(atlas), Fault::stall);
    LoadRequest::TIME_OUT = 1e9f;  // the packaged atlas must be used long before a request times out
    bool isLoaded = false;
    LoadManager::getInstance().LoadTxt(atlas, [&](LoadRequest&, const engine::Value&) { isLoaded = true; });
    const auto isShown = [&] {
        engine::Clock::getInstance().beginFrame();
        return isLoaded;
    };
    waitUntil(isShown, 0.05);
    EXPECT_EQ(load<JsonLoadParam>(LoadFileType::TXT, atlas)->text(), "old");
}

TEST_F(UpdateTest, theMessageBoxOfAFailedUpdateUsesThePackagedAtlas) {
    const std::string atlas = "/uiatlas/commonAtlas5.txt";
    const auto read = [&] {
        const auto holder = load<JsonLoadParam>(LoadFileType::TXT, atlas);
        return holder ? holder->text() : "none";
    };
    pack(atlas, "old");
    publish({{"/lua/a", "a"}, {atlas, "new"}}, {.res = 2});
    for (const std::string& path : {std::string("/lua/a"), atlas})
        server->web().fail(server->path(path), Fault::unavailable);
    resMgr.checkWebUpdate();
    const auto prompt = nextPrompt();
    EXPECT_EQ(read(), "old");
    server->web().stopFailing();
    press(prompt);
    waitUntil([&] { return events[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(read(), "new");
}

TEST_F(UpdateTest, contentIsUpdatedEvenToALowerVersion) {
    publish({{"/lua/a", "of a network that lied"}}, {.res = 9'000'000'000'000'000'000});
    update();
    EXPECT_EQ(stored("/resVersion.txt"), "9000000000000000000");
    publish({{"/lua/a", "a"}}, {.res = 2});
    restart();
    EXPECT_EQ(stored("/lua/a"), "a");
    EXPECT_EQ(stored("/resVersion.txt"), "2");
}

TEST_F(UpdateTest, aLargeFileLoadsCompletelyOverASlowConnection) {
    publish({{"/lua/a", "a"}, {"/texts/a.json", makeFileContent('a', 1'000'000)}});
    update();
    server->web().fail(server->path("/texts/a.json"), Fault::slow, 1);
    bool isLoaded = false;
    int failures = 0;
    float seen = 0;
    const auto advanceClock = [&](LoadRequest&, float progress) {
        if (progress < seen + 0.02f) return;
        seen = progress;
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
    engine::files::write(local("/lua/a/rubbish"), "x");
    engine::files::write(local("/configs"), "x");
    update();
    EXPECT_EQ(stored("/lua/a"), "a");
    EXPECT_EQ(stored("/configs/b"), "b");
}

TEST_F(UpdateTest, fileNamesMayContainSpecialCharacters) {
    const std::map<std::string, std::string> files{
        {"/lua/50% off #1?.txt", "a"}, {"/lua/a%20b", "b"}, {"/lua/名 字&c=d+e", "c"}};
    publish(files);
    update();
    for (const auto& [path, bytes] : files) EXPECT_EQ(stored(path), bytes) << path;
    EXPECT_THROW(publish({{"/lua/a%20b_", "where the other is on its way"}}), std::invalid_argument);
}

TEST_F(UpdateTest, invalidFileNamesAndLinksToOtherFoldersArentPublished) {
    EXPECT_THROW(publish({{"/lua/caf\xe9", "named by an old archive"}}), std::invalid_argument);
    engine::files::remove(folder / "published/lua/caf\xe9");
    engine::files::write(folder / "home/secret.pem", "the publisher's key");
    const std::string link = folder / "published/lua/a";
    for (const char* elsewhere : {"home/secret.pem", "home"}) {
        std::filesystem::create_symlink(folder / elsewhere, link);
        EXPECT_THROW(publish({}), std::invalid_argument) << elsewhere;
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
    const std::string longest = "/lua/" + std::string(225, 'a');
    publish({{longest, makeFileContent('a')}});
    update();
    EXPECT_EQ(stored(longest), makeFileContent('a'));
    EXPECT_THROW(publish({{longest + "a", "a"}}), std::invalid_argument);
}

TEST_F(UpdateTest, publishedFilesCantReplaceTheClientsOwnFiles) {
    publish({{"/lua/a", "a"}});
    for (const std::string& own :
         {CWebUpdateDefine::localeAllFile(), CWebUpdateDefine::localSignedListFile(),
          CWebUpdateDefine::localResVersionFile(), CWebUpdateDefine::localAppVersionFile(),
          CWebUpdateDefine::localDllVersionFile(), CWebUpdateDefine::localeUnpackState(),
          CWebUpdateDefine::localAppFile(), local("/codeVersion.txt"), local("/codeSign.txt")}) {
        const std::string path = own.substr(local("").size());
        EXPECT_THROW(publish({{path, "x"}}), std::invalid_argument) << path;
        engine::files::remove(folder / "published" + path);
    }
}

TEST_F(UpdateTest, theRetryOfAFailedUpdateLoadsTheNewestVersion) {
    publish({{"/lua/good", "good"}, {"/lua/bad", "old"}}, {.res = 2});
    publish({{"/lua/late", "late"}}, {.res = 2});
    server->web().fail(server->path("/lua/bad"), Fault::wrongBytes);
    resMgr.checkWebUpdate();
    const auto prompt = nextPrompt();
    EXPECT_THAT(prompt->des, HasSubstr("请检查网络连接"));
    EXPECT_EQ(prompt->type, 2);
    EXPECT_EQ(stored("/lua/good"), "good");
    EXPECT_EQ(stored("/lua/bad"), "none");

    server->web().stopFailing();
    publish({{"/lua/bad", "new"}}, {.res = 3});
    press(prompt);
    waitUntil([&] { return events[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(stored("/lua/bad"), "new");
    EXPECT_EQ(stored("/resVersion.txt"), "3");
    EXPECT_EQ(requestCountFor("/lua/good"), 1u);
}

TEST_F(UpdateTest, temporaryServerErrorsAreRetriedWithoutAMessage) {
    publish({{"/lua/a", "a"}}, {.res = 2});
    server->web().fail(server->path("/version_android.txt"), Fault::unavailable, 1);
    server->web().fail(server->path("/all_android.data"), Fault::unavailable, 1);
    update();
    EXPECT_THAT(prompts, testing::IsEmpty());

    publish({{"/lua/a", "new"}}, {.res = 3});
    server->web().fail(server->path("/lua/a"), Fault::wrongBytes, 6);
    restart();
    EXPECT_THAT(prompts, testing::IsEmpty());
    EXPECT_EQ(stored("/lua/a"), "new");
}

TEST_F(UpdateTest, aServerThatDoesntAnswerGetsOnlyOneRequest) {
    publish({{"/lua/a", "a"}});
    server->web().fail("", Fault::stall);
    resMgr.checkWebUpdate();
    const auto hasPrompt = [this] {
        engine::Clock::getInstance().beginFrame();
        return !prompts.empty();
    };
    waitUntil(hasPrompt, 0.02);
    EXPECT_EQ(server->web().requests().size(), 1u);
}

TEST_F(UpdateTest, anUpdateStopsSoonIfItsServerStopsAnswering) {
    std::map<std::string, std::string> files;
    for (int i = 0; i < 30; ++i) files["/lua/" + std::to_string(i)] = "xx";
    publish(files, {.settings = R"("timeout":200,"ReadWriteTimeout":200)"});
    for (const auto& [path, bytes] : files) server->web().fail(server->path(path), Fault::stall);
    resMgr.checkWebUpdate();
    nextPrompt();
    EXPECT_LT(server->web().requests().size(), 15u);
    EXPECT_EQ(requestCountFor("/version_android.txt"), 1u);
}

TEST_F(UpdateTest, aNetworkChangeNearTheEndOfAnUpdateShowsNoMessage) {
    std::map<std::string, std::string> files;
    for (int i = 0; i < 5; ++i) files["/lua/" + std::to_string(i)] = "xx";
    publish(files, {.settings = R"("timeout":1000,"ReadWriteTimeout":1000)"});
    for (const auto& [path, bytes] : files) server->web().fail(server->path(path), Fault::stall, 1);
    resMgr.checkWebUpdate();
    waitUntil([&] { return events[EventsDefine::UPDATE_END] > 0 || !prompts.empty(); });
    EXPECT_THAT(prompts, testing::IsEmpty());
}

TEST_F(UpdateTest, anUnreachableServerIsReportedSoonDespiteThousandsOfFiles) {
    std::map<std::string, std::string> files;
    for (int i = 0; i < 2000; ++i) files["/lua/" + std::to_string(i)] = "x";
    publish(files);
    for (const auto& [path, bytes] : files) server->web().fail(server->path(path), Fault::unavailable);
    resMgr.checkWebUpdate();
    nextPrompt();
    EXPECT_LT(server->web().requests().size(), 150u);
}

TEST_F(UpdateTest, theUpdateIgnoresThePageOfACaptivePortal) {
    publish({{"/lua/a", "a"}}, {.res = 2});
    server->web().fail("", Fault::captivePortalPage, 3);
    resMgr.checkWebUpdate();
    const auto versions = nextPrompt();
    EXPECT_EQ(lists.webResVersion, 0);
    server->web().fail(server->path("/all_android.data"), Fault::captivePortalPage, 6);
    press(versions);
    for (int i = 0; i < 2; ++i) {
        const auto list = nextPrompt();
        EXPECT_FALSE(lists.fileVersionLoaded);
        press(list);
    }
    waitUntil([&] { return events[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(stored("/lua/a"), "a");
}

TEST_F(UpdateTest, aVersionFileOfMoreThanAMegabyteIsRefused) {
    publish({{"/lua/a", "a"}}, {.settings = "\"notes\":\"" + makeFileContent('a', 1 << 20) + '"'});
    resMgr.checkWebUpdate();
    nextPrompt();
    EXPECT_EQ(lists.webResVersion, 0);
    EXPECT_THAT(logged, HasSubstr("the answer is longer than 1048576 bytes"));
}

TEST_F(UpdateTest, aDownloadedFileIsKeptUntilItCanBeStored) {
    const std::string slow = makeFileContent('a');  // long enough to take a second from a slow server
    publish({{"/lua/a", slow}, {"/lua/b", "b"}}, {.res = 2});
    server->web().fail(server->path("/lua/a"), Fault::slow, 1);
    resMgr.checkWebUpdate();
    waitUntil([&] { return requestCountFor("/lua/a") == 1; });
    engine::files::makeFolder(local("/lua/a"));
    waitUntil([&] { return events[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(requestCountFor("/lua/a"), 1u) << "the bytes were good";
    EXPECT_EQ(stored("/lua/a"), slow);
    EXPECT_THAT(stored("/update.data"), testing::AllOf(HasSubstr("/lua/a,"), HasSubstr("/lua/b,")));
}

TEST_F(UpdateTest, aFullDiskIsReportedAndTheUpdateCanBeRetried) {
    publish({{"/lua/a", "a"}, {"/lua/b", "b"}});
    simulateFullDisk("/lua");
    resMgr.checkWebUpdate();
    const auto prompt = nextPrompt();
    EXPECT_THAT(prompt->des, HasSubstr("存储空间不足"));
    EXPECT_EQ(prompt->type, 2);
    engine::files::remove(local("/lua"));
    press(prompt);
    waitUntil([&] { return events[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(stored("/lua/a") + stored("/lua/b"), "ab");
}

TEST_F(UpdateTest, aFolderThatCantBeWrittenIsReported) {
    using std::filesystem::perms;
    publish({{"/lua/a", "a"}});
    engine::files::makeFolder(local("/lua"));
    std::filesystem::permissions(folder.path, perms::all);
    std::filesystem::permissions(local("/lua"), perms::owner_read | perms::owner_exec);
    const uid_t user = getuid();
    // Root could write to the folder in spite of its permissions, so the client runs as another user.
    const uid_t player = user == 0 ? 65534 : user;
    ASSERT_EQ(setresuid(player, player, user), 0);
    resMgr.checkWebUpdate();
    const auto prompt = nextPrompt();
    EXPECT_THAT(prompt->des, HasSubstr("无法写入手机存储"));
    ASSERT_EQ(setresuid(user, user, user), 0);
    std::filesystem::permissions(local("/lua"), perms::all);
    press(prompt);
    waitUntil([&] { return events[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(stored("/lua/a"), "a");
}

TEST_F(UpdateTest, aFileListCantWriteOutsideTheResourceFolder) {
    const std::string entryOutsideFolder = "/../../evil," + engine::toHex(engine::md5("evil")) + ",4,2,1\n";
    std::string empty;
    for (int i = 0; i < 10'000; ++i)
        empty += "/lua/" + std::to_string(i) + ",d41d8cd98f00b204e9800998ecf8427e,0,2,1\n";
    publish({{"/all_android.data", entryOutsideFolder + line("/lua/huge", "x") + empty}});
    server->web().fail(server->path("/lua/huge"), Fault::unavailable);
    update();
    EXPECT_FALSE(engine::files::exists(folder / "evil"));
    EXPECT_EQ(stored("/lua/9999"), "");
    EXPECT_THAT(logged, HasSubstr("lies outside the resource folder"));
}

TEST_F(UpdateTest, theUpdateWorksWithoutReadablePackagedFiles) {
    pack({});
    publish({{"/lua/a", "a"}});
    update();
    EXPECT_EQ(stored("/lua/a"), "a");
}

TEST_F(UpdateTest, onAMobileNetworkThePlayerIsAskedBeforeTheUpdate) {
    SDKInfo::NetState = SDKInfo::NET_4G;
    publish({{"/lua/a", std::string(3'670'016, 'x')}});
    resMgr.checkWebUpdate();
    const auto prompt = nextPrompt();
    EXPECT_THAT(prompt->des, HasSubstr("3.50MB"));
    EXPECT_EQ(requestCountFor("/lua/a"), 0u);
    press(prompt);
    waitUntil([&] { return events[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(stored("/lua/a").size(), 3'670'016u);

    prompt->onCancelClick(prompt);
    EXPECT_TRUE(engine::Application::getInstance().isQuitting());
}

TEST_F(UpdateTest, aSkippedUpdateStillReadsTheLocalFileLists) {
    pack({{"unPackageVersion.txt", R"({"res": 5})"}, {"update.data", line("/a", "a")}});
    publish({{"/a", "newer"}}, {.res = 9});
    engine::files::write(local("/b"), "b");
    engine::files::write(local("/update.data"), "/b,1,\n");
    engine::files::write(local("/resVersion.txt"), "4");
    resMgr.skipCheckUpdate();
    waitUntil([&] { return events[EventsDefine::UPDATE_END] == 1; });
    EXPECT_EQ(lists.inlayResVersion, 5);
    EXPECT_EQ(lists.localResVersion, 4);
    EXPECT_EQ(UrlManager::isNewestFileInInlay("/a"), 0);
    EXPECT_EQ(UrlManager::isNewestFileInInlay("/b"), 1);

    Version::GetInstance().CheckResVersionNeedUpdate();
    tick(1);
    EXPECT_THAT(server->web().requests(), testing::IsEmpty());
}

TEST_F(UpdateTest, aDesktopHasNothingToUpdate) {
    engine::platform(engine::Platform::windowsPlayer);
    resMgr.checkWebUpdate();
    EXPECT_EQ(events[EventsDefine::UPDATE_END], 1);
    EXPECT_EQ(lists.isUpdateEnd, 1);
}

TEST_F(UpdateTest, newContentAfterTheUpdateAsksThePlayerToRestart) {
    publish({{"/lua/a", "a"}}, {.res = 2});
    update();
    Version& version = Version::GetInstance();
    const auto answers = [this] { return requestCountFor("/version_android.txt"); };
    version.CheckResVersionNeedUpdate();
    waitUntil([&] { return logged.find("Version Check") != logged.npos; });
    EXPECT_THAT(prompts, testing::IsEmpty());

    publish({}, {.res = 3});
    server->web().fail("", Fault::captivePortalPage, 1);
    version.CheckResVersionNeedUpdate();
    const auto failure = nextPrompt();
    EXPECT_THAT(failure->des, HasSubstr("加载版本号出错"));
    press(failure);
    const auto news = nextPrompt();
    EXPECT_THAT(news->des, HasSubstr("检测到有新版本"));
    EXPECT_EQ(answers(), 4u);
    press(news);
    EXPECT_TRUE(engine::Application::getInstance().isQuitting());
}

TEST_F(UpdateTest, aFailedVersionCheckDoesntInterruptTheGame) {
    publish({{"/lua/a", "a"}}, {.res = 2});
    update();
    server->web().fail("", Fault::captivePortalPage, 1);
    Version::GetInstance().CheckResVersionNeedUpdate();
    SessionState::isInGameAsNumber(1);
    waitUntil([&] { return logged.find("Version Check: ") != logged.npos; });
    EXPECT_THAT(prompts, testing::IsEmpty());
}

TEST_F(UpdateTest, newContentDoesntInterruptARunningGame) {
    publish({{"/lua/a", "a"}}, {.res = 2});
    update();
    publish({}, {.res = 3});
    Version::GetInstance().CheckResVersionNeedUpdate();
    const auto news = nextPrompt();
    SessionState::isInGameAsNumber(1);
    press(news);
    EXPECT_FALSE(engine::Application::getInstance().isQuitting());

    logged.clear();
    Version::GetInstance().CheckResVersionNeedUpdate();
    waitUntil([&] { return logged.find("Version Check") != logged.npos; });
    EXPECT_THAT(prompts, testing::IsEmpty());
}

}  // namespace
}  // namespace client
