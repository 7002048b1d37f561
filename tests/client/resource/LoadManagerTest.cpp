#include "client/core/EventsDefine.h"
#include "client/core/MsgUtil.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/resource/loader/LoadCallBackData.h"
#include "engine/core/Random.h"
#include "engine/core/Zip.h"
#include "tests/client/resource/LoaderTest.h"

#include <memory>
#include <utility>

namespace client {
namespace {

using engine::Value;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

const LoadOptions fullAddressOptions{.isReal = true};

/// An empty bundle for LoadMotorAB(), which loads only one bundle at a time.
const std::string emptyBundle = engine::makeZip({{"bundle.json", R"({"assets": []})"}});

TEST_F(LoaderTest, callersOfTheSamePathShareTheFileAndAreNotifiedInOrder) {
    const std::string address = writeFile("a.txt", "text");
    loader.LoadTxt(address, successCallback("first"), fullAddressOptions);
    loader.LoadTxt(address, successCallback("second"), fullAddressOptions);
    loader.LoadTxt(address,
                   [this](LoadRequest& request, const Value& param) {
                       notifications.push_back(param.text());
                       const auto loadedFile = loader.getResource(request, "test");
                       EXPECT_EQ(std::dynamic_pointer_cast<JsonLoadParam>(loadedFile)->text(), "text");
                   },
                   {.customParam = "third", .isReal = true});
    waitUntil([&] { return loader.hasResource(address); });
    EXPECT_THAT(notifications, IsEmpty());  // callers are notified in the next tick
    tick();
    EXPECT_THAT(notifications, ElementsAre("first", "second", "third"));

    // If the file is cached, the caller is notified in the next tick, too.
    notifications.clear();
    loader.LoadTxt(address, successCallback("again"), fullAddressOptions);
    EXPECT_THAT(notifications, IsEmpty());
    tick();
    EXPECT_THAT(notifications, ElementsAre("again"));

    const auto loadedFile = loader.getResource(address, "test");
    EXPECT_EQ(loadedFile->getRefNum(), 1);
    loader.returnResource(loadedFile, "test");
    EXPECT_TRUE(loadedFile->haveEle());
    loader.returnResource(loadedFile, "test", true);
    EXPECT_TRUE(loadedFile->isDestroyed());
    EXPECT_FALSE(loader.hasResource(address));
}

/// Sorts waiting requests into the order in which LoadManager must start them. LoadManager uses an exchange
/// sort after each new request, which also changes the order of equal priorities. The game's content is
/// packed for exactly this order.
std::vector<std::pair<int, std::string>> sortedByPriority(std::vector<std::pair<int, std::string>> requests) {
    for (std::size_t i = 0; i < requests.size(); ++i)
        for (std::size_t j = i + 1; j < requests.size(); ++j)
            if (requests[i].first < requests[j].first) std::swap(requests[i], requests[j]);
    return requests;
}

TEST_F(LoaderTest, waitingRequestsStartInTheOrderOfTheirPriorities) {
    // The first request starts at once, and the others wait.
    engine::random::seed(7);
    std::vector<std::pair<int, std::string>> expectedRequests;
    loader.LoadMotorAB(writeFile("running", emptyBundle), successCallback("running"), fullAddressOptions);
    for (int i = 0; i < 30; ++i) {
        const int priority = engine::random::integer(0, 5);
        const std::string name = std::to_string(priority) + ":" + std::to_string(i);
        loader.LoadMotorAB(writeFile(name, emptyBundle), successCallback(name),
                           {.priority = priority, .isReal = true});
        expectedRequests.emplace_back(priority, name);
        expectedRequests = sortedByPriority(expectedRequests);
    }
    waitUntil([&] { return notifications.size() == 31; });
    EXPECT_EQ(notifications[0], "running");
    for (std::size_t i = 0; i < expectedRequests.size(); ++i)
        EXPECT_EQ(notifications[i + 1], expectedRequests[i].second) << i;

    // When these requests have failed, all of them wait for the next try, and are sorted together.
    notifications.clear();
    expectedRequests.clear();
    for (int i = 0; i < 30; ++i) {
        const int priority = engine::random::integer(0, 5);
        const std::string name = "late " + std::to_string(priority) + ":" + std::to_string(i);
        loader.LoadMotorAB("file://" + folder / name, successCallback(name),
                           {.errorFun = [&expectedRequests, priority, name](
                                            LoadRequest&) { expectedRequests.emplace_back(priority, name); },
                            .priority = priority,
                            .isReal = true});
    }
    waitUntil([&] { return expectedRequests.size() == 30; });
    expectedRequests = sortedByPriority(expectedRequests);
    for (const auto& [priority, name] : expectedRequests) writeFile(name, emptyBundle);
    waitUntil([&] { return notifications.size() == 30; });
    for (std::size_t i = 0; i < expectedRequests.size(); ++i)
        EXPECT_EQ(notifications[i], expectedRequests[i].second) << i;
}

TEST_F(LoaderTest, aFailedLoadIsRetriedUntilTheFileExists) {
    const std::string address = "file://" + folder / "late.txt";
    const auto requestFile = [&](const std::string& name) {
        loader.LoadTxt(address, successCallback(name), {.errorFun = failureCallback(name), .isReal = true});
    };
    requestFile("a");
    waitUntil([&] { return notifications.size() == 1; });
    EXPECT_THAT(loggedText, HasSubstr(address + " load error: "));
    requestFile("b");  // joins the callers who wait for the next try
    waitUntil([&] { return notifications.size() == 3; });
    EXPECT_THAT(notifications, ElementsAre("a failed", "b failed", "a failed"));
    EXPECT_FALSE(loader.comparedErrorMap(address));

    // The next try comes after ten seconds, or when a new connection shows that the network is back.
    tick(1);
    MsgUtil::callFunc(EventsDefine::CONNECT_SUCCESS, 2);
    waitUntil([&] { return notifications.size() == 5; });
    EXPECT_TRUE(loader.comparedErrorMap(address));
    requestFile("refused");
    EXPECT_FALSE(loader.isLoading(address, successCallback("refused")));

    notifications.clear();
    writeFile("late.txt");
    tick(10.1);
    waitUntil([&] { return !notifications.empty(); });
    EXPECT_THAT(notifications, ElementsAre("a", "b"));
    EXPECT_FALSE(loader.comparedErrorMap(address, 1));
}

TEST_F(LoaderTest, afterNineRetriesAFileIsRefusedUntilTheClientReconnects) {
    const std::string address = "file://" + folder / "never.txt";
    loader.LoadTxt(address, successCallback("a"), {.errorFun = failureCallback("a"), .isReal = true});
    for (std::size_t tries = 1; tries <= 10; ++tries) {
        waitUntil([&] { return notifications.size() == tries; });
        tick(10.1);
    }
    EXPECT_THAT(loggedText, HasSubstr(address + " is loaded no more; 1 waited for it"));
    writeFile("never.txt");
    loader.LoadTxt(address, successCallback("refused"), fullAddressOptions);
    MsgUtil::callFunc(EventsDefine::CONNECT_SUCCESS, 1);
    tick(10.1);
    tick(10.1);
    EXPECT_EQ(notifications.size(), 10u);
    loader.LoadTxt(address, successCallback("b"), fullAddressOptions);
    waitUntil([&] { return notifications.size() == 11; });
    EXPECT_EQ(notifications.back(), "b");
}

TEST_F(LoaderTest, cancellingTheLoadOfOneCallerDoesntAffectTheOthers) {
    const auto callbackA = successCallback("a"), callbackB = successCallback("b");
    const std::string runningAddress = writeFile("running", emptyBundle),
                      waitingAddress = writeFile("waiting", emptyBundle);
    for (const std::string& address : {runningAddress, waitingAddress}) {
        loader.LoadMotorAB(address, callbackA, fullAddressOptions);
        loader.LoadMotorAB(address, callbackB, fullAddressOptions);
        EXPECT_TRUE(loader.isLoading(address, callbackA));
        loader.removeLoad(address, callbackA);
        EXPECT_FALSE(loader.isLoading(address, callbackA));
    }
    waitUntil([&] { return notifications.size() == 2; });
    EXPECT_THAT(notifications, ElementsAre("b", "b"));

    // The request ends when its last caller withdraws.
    notifications.clear();
    loader.LoadTxt(writeFile("c"), callbackA, fullAddressOptions);
    loader.removeLoad(writeFile("c"), callbackA);
    tick();
    tick();
    EXPECT_FALSE(loader.hasResource(writeFile("c")));

    // When one caller withdraws before the next try, the others still wait for it.
    const std::string lateAddress = "file://" + folder / "late";
    loader.LoadTxt(lateAddress, callbackA, {.errorFun = failureCallback("a"), .isReal = true});
    loader.LoadTxt(lateAddress, callbackB, {.errorFun = failureCallback("b"), .isReal = true});
    waitUntil([&] { return notifications.size() == 2; });
    loader.removeLoad(lateAddress, callbackA);
    notifications.clear();
    writeFile("late");
    tick(10.1);
    waitUntil([&] { return !notifications.empty(); });
    EXPECT_THAT(notifications, ElementsAre("b"));
}

TEST_F(LoaderTest, loadCallbacksMayCallAllFunctionsOfTheLoader) {
    const std::string addressA = writeFile("a"), addressB = writeFile("b"), addressC = writeFile("c"),
                      missingAddress = "file://" + folder / "missing";
    const DownCompleteDelegate nextCallback = successCallback("next");
    loader.LoadTxt(
        addressA,
        [&](LoadRequest& request, const Value&) {
            notifications.push_back("a");
            // The file isn't freed yet, because other callers still need it.
            loader.returnResource(loader.getResource(request, "test"), "test", true);
            EXPECT_TRUE(loader.hasResource(addressA));
            loader.LoadTxt(addressA, successCallback("a again"), fullAddressOptions);
            loader.LoadTxt(addressB, nextCallback, fullAddressOptions);
            loader.removeLoad(addressB, nextCallback);
            loader.LoadTxt(addressC, successCallback("c"), fullAddressOptions);
            loader.disposeAsset(true);
            throw engine::Error("a caller's own failure");
        },
        fullAddressOptions);
    loader.LoadTxt(addressA, successCallback("a too"), fullAddressOptions);
    waitUntil([&] { return loader.hasResource(addressA); });
    EXPECT_THROW(tick(), engine::Error);
    waitUntil([&] { return notifications.size() == 4; });
    EXPECT_THAT(notifications, ElementsAre("a", "a too", "a again", "c"));

    notifications.clear();
    loader.LoadTxt(missingAddress, successCallback(""),
                   {.errorFun = failureCallback("first"), .isReal = true});
    loader.LoadTxt(missingAddress, successCallback(""),
                   {.errorFun =
                        [&](LoadRequest& request) {
                            notifications.push_back("last");
                            loader.clearAllLoading();
                            loader.clearAllRes();
                            loader.RemoveResourceNowAll(request.url(), true);
                            throw engine::Error("another one");
                        },
                    .isReal = true});
    waitUntil([&] { return notifications.size() == 2; });
    EXPECT_THAT(notifications, ElementsAre("last", "first failed"));  // the last caller is notified first
    EXPECT_THAT(loggedText, HasSubstr("another one"));
    tick(10.1);
    tick(10.1);
    EXPECT_EQ(notifications.size(), 2u);
}

/// A window that doesn't cancel its load when it is destroyed.
class Window : public engine::Component {
public:
    void onLoaded(LoadRequest&, const Value&) { ADD_FAILURE() << "LoadManager called a destroyed window"; }
};

TEST_F(LoaderTest, destroyedObjectsAreNotCalledBack) {
    engine::SceneObject& object = engine::SceneObject::make("window");
    Window& window = object.add<Window>();
    const std::string address = writeFile("a");
    loader.LoadTxt(address, {&window, &Window::onLoaded}, fullAddressOptions);
    loader.LoadTxt(address, successCallback("b"), fullAddressOptions);
    object.destroyNow();
    waitUntil([&] { return !notifications.empty(); });
}

TEST_F(LoaderTest, unusedFilesAreFreedAfterTheirKeepTime) {
    const auto loadWithKeepTime = [&](const std::string& name) {
        return load(LoadFileType::BINARY, writeFile(name), {.keepTime = 5.f, .isReal = true});
    };
    const auto usedFile = loadWithKeepTime("used"), fileKeptByName = loadWithKeepTime("kept.png"),
               fileKeptByUrl = loadWithKeepTime("path"), unusedFile = loadWithKeepTime("unused");
    loader.addNeverDisposeRes("kept.png");
    loader.addNerverDisposeUrl(fileKeptByUrl->url);
    for (const auto& loadedFile : {fileKeptByName, fileKeptByUrl, unusedFile})
        loader.returnResource(loadedFile, "test");

    tick(4.9);
    EXPECT_EQ(loader.disposeAsset(), 0);
    tick(0.2);
    EXPECT_EQ(loader.disposeAsset(false, {LoadFileType::IMG}), 0);
    EXPECT_EQ(loader.disposeAsset(), 1);
    EXPECT_TRUE(unusedFile->isDestroyed());

    loader.removeNeverDisposeRes("kept.png");
    tick(140.1);  // now the loader frees unused files by itself
    EXPECT_TRUE(fileKeptByName->isDestroyed());
    EXPECT_FALSE(usedFile->isDestroyed() || fileKeptByUrl->isDestroyed());

    loader.LoadMpt(usedFile->url, successCallback(""), fullAddressOptions);
    EXPECT_EQ(loader.onCheckDispose(true, {}, true), 1);  // also frees files that are in use
    EXPECT_TRUE(usedFile->isDestroyed());
    loader.returnResource(usedFile, "test", true);
}

TEST_F(LoaderTest, theKeepTimeOfFilesIsStillExactAfterTwoMonths) {
    tick(60 * 24 * 3600);
    for (int i = 0; i < 5; ++i) {
        const auto unusedFile =
            load(LoadFileType::BINARY, writeFile("unused"), {.keepTime = 0.2f, .isReal = true});
        loader.returnResource(unusedFile, "test");
        tick(0.15);
        EXPECT_EQ(loader.disposeAsset(), 0);
        tick(0.1);
        EXPECT_EQ(loader.disposeAsset(), 1);
    }
}

TEST_F(LoaderTest, aDamagedFileIsLoadedAgainForTheNextCaller) {
    const std::string address = writeFile("picture.png", "no picture");
    const auto damagedFile = load(LoadFileType::IMG, address, fullAddressOptions);
    EXPECT_FALSE(damagedFile->checkRes());

    writeFile("picture.png", engine::Image(2, 3).encodePng());
    const auto repairedFile = load(LoadFileType::IMG, address, fullAddressOptions);
    EXPECT_TRUE(repairedFile->checkRes());
    EXPECT_FALSE(damagedFile->isDestroyed());
    loader.returnResource(damagedFile, "test");
    EXPECT_TRUE(damagedFile->isDestroyed());
    loader.returnResource(repairedFile, "test");
    EXPECT_FALSE(repairedFile->haveEle());
}

TEST_F(LoaderTest, jsonFilesMayHaveSeveralMegabytes) {
    loader.LoadJson(writeFile("packs.json", '"' + std::string(2 << 20, 'a') + '"'), successCallback("packs"));
    waitUntil([&] { return !notifications.empty(); });
}

TEST_F(LoaderTest, loadCallBackDataNotifiesCallersWhenTheirFileIsLoaded) {
    LoadCallBackData callbackData;
    const auto request = engine::make<LoadRequest>(writeFile("a"), LoadFileType::TXT, 1, true, 0);
    const auto firstCallback = successCallback("first");
    callbackData.addRequester(request, firstCallback);
    callbackData.addRequester(request, successCallback("second"));
    EXPECT_FALSE(callbackData.delRequester(request->url(), firstCallback));
    callbackData.onFrameCompleteCallBack();
    EXPECT_THAT(notifications, IsEmpty());
    loader.LoadTxt(request->url(), {}, fullAddressOptions);
    waitUntil([&] { return loader.hasResource(*request); });
    callbackData.onFrameCompleteCallBack();
    EXPECT_THAT(notifications, ElementsAre("second"));
    EXPECT_FALSE(callbackData.hasCallBack(request->url()));

    callbackData.addRequester(request, firstCallback, {}, failureCallback("third"));
    callbackData.errorCallBack(*request);
    callbackData.onFrameCompleteCallBack();
    EXPECT_THAT(notifications, ElementsAre("second", "third failed"));
}

TEST_F(LoaderTest, eachOfTenThousandRequestsIsCalledBackOnce) {
    constexpr int requestCount = 10'000;
    std::vector<int> successCounts(requestCount), failureCounts(requestCount);
    int pendingRequests = requestCount;
    std::vector<std::shared_ptr<LoadParam>> loadedFiles;
    for (int i = 0; i < 100; ++i) writeFile(std::to_string(i));
    for (int i = 0; i < requestCount; ++i) {
        // There are a hundred files, each with a hundred different paths. Some paths are requested twice, and
        // some files are missing.
        std::string address = "file://" + folder.path + "/";
        const int pathNumber = i % 3 == 0 ? i / 2 : i;
        for (int dots = 0; dots < pathNumber / 100; ++dots) address += "./";
        address += std::to_string(pathNumber % 100) + (i % 10 == 7 ? " missing" : "");
        loader.LoadTxt(address,
                       [&, i](LoadRequest& request, const Value&) {
                           ++successCounts[i];
                           --pendingRequests;
                           loadedFiles.push_back(loader.getResource(request, "test"));
                       },
                       {.errorFun = [&, i](LoadRequest&) { pendingRequests -= ++failureCounts[i] == 1; },
                        .priority = i % 7,
                        .isReal = true,
                        .isThrowError = false});
    }
    waitUntil([&] { return pendingRequests == 0; });
    for (int i = 0; i < requestCount; ++i) EXPECT_EQ(successCounts[i], i % 10 != 7) << i;
    for (const auto& loadedFile : loadedFiles) loader.returnResource(loadedFile, "test");
    tick(1);
    loader.onCheckDispose(true);
    for (const auto& loadedFile : loadedFiles) ASSERT_TRUE(loadedFile->isDestroyed());
}

}  // namespace
}  // namespace client
