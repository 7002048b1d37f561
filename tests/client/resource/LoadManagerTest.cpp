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

const LoadOptions real{.isReal = true};

/// An empty bundle for LoadMotorAB(), which loads only one bundle at a time.
const std::string models = engine::makeZip({{"bundle.json", R"({"assets": []})"}});

TEST_F(LoaderTest, callersOfTheSamePathShareTheFileAndAreNotifiedInOrder) {
    const std::string address = file("a.txt", "text");
    loader.LoadTxt(address, successCallback("first"), real);
    loader.LoadTxt(address, successCallback("second"), real);
    loader.LoadTxt(address,
                   [this](LoadRequest& request, const Value& param) {
                       heard.push_back(param.text());
                       const auto holder = loader.getResource(request, "test");
                       EXPECT_EQ(std::dynamic_pointer_cast<JsonLoadParam>(holder)->text(), "text");
                   },
                   {.customParam = "third", .isReal = true});
    waitUntil([&] { return loader.hasResource(address); });
    EXPECT_THAT(heard, IsEmpty());  // callers are notified in the next tick
    tick();
    EXPECT_THAT(heard, ElementsAre("first", "second", "third"));

    // If the file is cached, the caller is notified in the next tick, too.
    heard.clear();
    loader.LoadTxt(address, successCallback("again"), real);
    EXPECT_THAT(heard, IsEmpty());
    tick();
    EXPECT_THAT(heard, ElementsAre("again"));

    const auto holder = loader.getResource(address, "test");
    EXPECT_EQ(holder->getRefNum(), 1);
    loader.returnResource(holder, "test");
    EXPECT_TRUE(holder->haveEle());
    loader.returnResource(holder, "test", true);
    EXPECT_TRUE(holder->isDestroyed());
    EXPECT_FALSE(loader.hasResource(address));
}

/// Sorts waiting requests into the order in which LoadManager must start them. LoadManager uses an exchange
/// sort after each new request, which also changes the order of equal priorities. The game's content is
/// packed for exactly this order.
std::vector<std::pair<int, std::string>> sorted(std::vector<std::pair<int, std::string>> list) {
    for (std::size_t i = 0; i < list.size(); ++i)
        for (std::size_t j = i + 1; j < list.size(); ++j)
            if (list[i].first < list[j].first) std::swap(list[i], list[j]);
    return list;
}

TEST_F(LoaderTest, waitingRequestsStartInTheOrderOfTheirPriorities) {
    // The first request starts at once, and the others wait.
    engine::random::seed(7);
    std::vector<std::pair<int, std::string>> expected;
    loader.LoadMotorAB(file("running", models), successCallback("running"), real);
    for (int i = 0; i < 30; ++i) {
        const int priority = engine::random::whole(0, 5);
        const std::string name = std::to_string(priority) + ":" + std::to_string(i);
        loader.LoadMotorAB(file(name, models), successCallback(name), {.priority = priority, .isReal = true});
        expected.emplace_back(priority, name);
        expected = sorted(expected);
    }
    waitUntil([&] { return heard.size() == 31; });
    EXPECT_EQ(heard[0], "running");
    for (std::size_t i = 0; i < expected.size(); ++i) EXPECT_EQ(heard[i + 1], expected[i].second) << i;

    // When these requests have failed, all of them wait for the next try, and are sorted together.
    heard.clear();
    expected.clear();
    for (int i = 0; i < 30; ++i) {
        const int priority = engine::random::whole(0, 5);
        const std::string name = "late " + std::to_string(priority) + ":" + std::to_string(i);
        loader.LoadMotorAB(
            "file://" + folder / name, successCallback(name),
            {.errorFun = [&expected, priority, name](LoadRequest&) { expected.emplace_back(priority, name); },
             .priority = priority,
             .isReal = true});
    }
    waitUntil([&] { return expected.size() == 30; });
    expected = sorted(expected);
    for (const auto& [priority, name] : expected) file(name, models);
    waitUntil([&] { return heard.size() == 30; });
    for (std::size_t i = 0; i < expected.size(); ++i) EXPECT_EQ(heard[i], expected[i].second) << i;
}

TEST_F(LoaderTest, aFailedLoadIsRetriedUntilTheFileExists) {
    const std::string address = "file://" + folder / "late.txt";
    const auto load = [&](const std::string& name) {
        loader.LoadTxt(address, successCallback(name), {.errorFun = failureCallback(name), .isReal = true});
    };
    load("a");
    waitUntil([&] { return heard.size() == 1; });
    EXPECT_THAT(logged, HasSubstr(address + " load error: "));
    load("b");  // joins the callers who wait for the next try
    waitUntil([&] { return heard.size() == 3; });
    EXPECT_THAT(heard, ElementsAre("a failed", "b failed", "a failed"));
    EXPECT_FALSE(loader.comparedErrorMap(address));

    // The next try comes after ten seconds, or when a new connection shows that the network is back.
    tick(1);
    MsgUtil::callFunc(EventsDefine::CONNECT_SUCCESS, 2);
    waitUntil([&] { return heard.size() == 5; });
    EXPECT_TRUE(loader.comparedErrorMap(address));
    load("refused");
    EXPECT_FALSE(loader.isLoading(address, successCallback("refused")));

    heard.clear();
    file("late.txt");
    tick(10.1);
    waitUntil([&] { return !heard.empty(); });
    EXPECT_THAT(heard, ElementsAre("a", "b"));
    EXPECT_FALSE(loader.comparedErrorMap(address, 1));
}

TEST_F(LoaderTest, afterNineRetriesAFileIsRefusedUntilTheClientReconnects) {
    const std::string address = "file://" + folder / "never.txt";
    loader.LoadTxt(address, successCallback("a"), {.errorFun = failureCallback("a"), .isReal = true});
    for (std::size_t tries = 1; tries <= 10; ++tries) {
        waitUntil([&] { return heard.size() == tries; });
        tick(10.1);
    }
    EXPECT_THAT(logged, HasSubstr(address + " is loaded no more; 1 waited for it"));
    file("never.txt");
    loader.LoadTxt(address, successCallback("refused"), real);
    MsgUtil::callFunc(EventsDefine::CONNECT_SUCCESS, 1);
    tick(10.1);
    tick(10.1);
    EXPECT_EQ(heard.size(), 10u);
    loader.LoadTxt(address, successCallback("b"), real);
    waitUntil([&] { return heard.size() == 11; });
    EXPECT_EQ(heard.back(), "b");
}

TEST_F(LoaderTest, cancellingTheLoadOfOneCallerDoesntAffectTheOthers) {
    const auto a = successCallback("a"), b = successCallback("b");
    const std::string running = file("running", models), waiting = file("waiting", models);
    for (const std::string& address : {running, waiting}) {
        loader.LoadMotorAB(address, a, real);
        loader.LoadMotorAB(address, b, real);
        EXPECT_TRUE(loader.isLoading(address, a));
        loader.removeLoad(address, a);
        EXPECT_FALSE(loader.isLoading(address, a));
    }
    waitUntil([&] { return heard.size() == 2; });
    EXPECT_THAT(heard, ElementsAre("b", "b"));

    // The request ends when its last caller withdraws.
    heard.clear();
    loader.LoadTxt(file("c"), a, real);
    loader.removeLoad(file("c"), a);
    tick();
    tick();
    EXPECT_FALSE(loader.hasResource(file("c")));

    // When one caller withdraws before the next try, the others still wait for it.
    const std::string late = "file://" + folder / "late";
    loader.LoadTxt(late, a, {.errorFun = failureCallback("a"), .isReal = true});
    loader.LoadTxt(late, b, {.errorFun = failureCallback("b"), .isReal = true});
    waitUntil([&] { return heard.size() == 2; });
    loader.removeLoad(late, a);
    heard.clear();
    file("late");
    tick(10.1);
    waitUntil([&] { return !heard.empty(); });
    EXPECT_THAT(heard, ElementsAre("b"));
}

TEST_F(LoaderTest, loadCallbacksMayCallAllFunctionsOfTheLoader) {
    const std::string a = file("a"), b = file("b"), c = file("c"), missing = "file://" + folder / "missing";
    const DownCompleteDelegate next = successCallback("next");
    loader.LoadTxt(
        a,
        [&](LoadRequest& request, const Value&) {
            heard.push_back("a");
            // The file isn't freed yet, because other callers still need it.
            loader.returnResource(loader.getResource(request, "test"), "test", true);
            EXPECT_TRUE(loader.hasResource(a));
            loader.LoadTxt(a, successCallback("a again"), real);
            loader.LoadTxt(b, next, real);
            loader.removeLoad(b, next);
            loader.LoadTxt(c, successCallback("c"), real);
            loader.disposeAsset(true);
            throw engine::Error("a caller's own failure");
        },
        real);
    loader.LoadTxt(a, successCallback("a too"), real);
    waitUntil([&] { return loader.hasResource(a); });
    EXPECT_THROW(tick(), engine::Error);
    waitUntil([&] { return heard.size() == 4; });
    EXPECT_THAT(heard, ElementsAre("a", "a too", "a again", "c"));

    heard.clear();
    loader.LoadTxt(missing, successCallback(""), {.errorFun = failureCallback("first"), .isReal = true});
    loader.LoadTxt(missing, successCallback(""),
                   {.errorFun =
                        [&](LoadRequest& request) {
                            heard.push_back("last");
                            loader.clearAllLoading();
                            loader.clearAllRes();
                            loader.RemoveResourceNowAll(request.url(), true);
                            throw engine::Error("another one");
                        },
                    .isReal = true});
    waitUntil([&] { return heard.size() == 2; });
    EXPECT_THAT(heard, ElementsAre("last", "first failed"));  // the last caller is notified first
    EXPECT_THAT(logged, HasSubstr("another one"));
    tick(10.1);
    tick(10.1);
    EXPECT_EQ(heard.size(), 2u);
}

/// A window that doesn't cancel its load when it is destroyed.
class Window : public engine::Component {
public:
    void onLoaded(LoadRequest&, const Value&) { ADD_FAILURE() << "it is gone"; }
};

TEST_F(LoaderTest, destroyedObjectsAreNotCalledBack) {
    engine::SceneObject& object = engine::SceneObject::make("window");
    Window& window = object.add<Window>();
    const std::string address = file("a");
    loader.LoadTxt(address, {&window, &Window::onLoaded}, real);
    loader.LoadTxt(address, successCallback("b"), real);
    object.destroyNow();
    waitUntil([&] { return !heard.empty(); });
}

TEST_F(LoaderTest, unusedFilesAreFreedAfterTheirKeepTime) {
    const auto take = [&](const std::string& name) {
        return load(LoadFileType::BINARY, file(name), {.keepTime = 5.f, .isReal = true});
    };
    const auto used = take("used"), kept = take("kept.png"), fileKeptByUrl = take("path"),
               unused = take("unused");
    loader.addNeverDisposeRes("kept.png");
    loader.addNerverDisposeUrl(fileKeptByUrl->url);
    for (const auto& holder : {kept, fileKeptByUrl, unused}) loader.returnResource(holder, "test");

    tick(4.9);
    EXPECT_EQ(loader.disposeAsset(), 0);
    tick(0.2);
    EXPECT_EQ(loader.disposeAsset(false, {LoadFileType::IMG}), 0);
    EXPECT_EQ(loader.disposeAsset(), 1);
    EXPECT_TRUE(unused->isDestroyed());

    loader.removeNeverDisposeRes("kept.png");
    tick(140.1);  // now the loader frees unused files by itself
    EXPECT_TRUE(kept->isDestroyed());
    EXPECT_FALSE(used->isDestroyed() || fileKeptByUrl->isDestroyed());

    loader.LoadMpt(used->url, successCallback(""), real);
    EXPECT_EQ(loader.onCheckDispose(true, {}, true), 1);  // also frees files that are in use
    EXPECT_TRUE(used->isDestroyed());
    loader.returnResource(used, "test", true);
}

TEST_F(LoaderTest, theKeepTimeOfFilesIsStillExactAfterTwoMonths) {
    tick(60 * 24 * 3600);
    for (int i = 0; i < 5; ++i) {
        const auto unused = load(LoadFileType::BINARY, file("unused"), {.keepTime = 0.2f, .isReal = true});
        loader.returnResource(unused, "test");
        tick(0.15);
        EXPECT_EQ(loader.disposeAsset(), 0);
        tick(0.1);
        EXPECT_EQ(loader.disposeAsset(), 1);
    }
}

TEST_F(LoaderTest, aDamagedFileIsLoadedAgainForTheNextCaller) {
    const std::string address = file("picture.png", "no picture");
    const auto damaged = load(LoadFileType::IMG, address, real);
    EXPECT_FALSE(damaged->checkRes());

    file("picture.png", engine::Image(2, 3).encodePng());
    const auto good = load(LoadFileType::IMG, address, real);
    EXPECT_TRUE(good->checkRes());
    EXPECT_FALSE(damaged->isDestroyed());
    loader.returnResource(damaged, "test");
    EXPECT_TRUE(damaged->isDestroyed());
    loader.returnResource(good, "test");
    EXPECT_FALSE(good->haveEle());
}

TEST_F(LoaderTest, jsonFilesMayHaveSeveralMegabytes) {
    loader.LoadJson(file("packs.json", '"' + std::string(2 << 20, 'a') + '"'), successCallback("packs"));
    waitUntil([&] { return !heard.empty(); });
}

TEST_F(LoaderTest, loadCallBackDataNotifiesCallersWhenTheirFileIsLoaded) {
    LoadCallBackData gathered;
    const auto request = engine::make<LoadRequest>(file("a"), LoadFileType::TXT, 1, true, 0);
    const auto first = successCallback("first");
    gathered.addRequester(request, first);
    gathered.addRequester(request, successCallback("second"));
    EXPECT_FALSE(gathered.delRequester(request->url(), first));
    gathered.onFrameCompleteCallBack();
    EXPECT_THAT(heard, IsEmpty());
    loader.LoadTxt(request->url(), {}, real);
    waitUntil([&] { return loader.hasResource(*request); });
    gathered.onFrameCompleteCallBack();
    EXPECT_THAT(heard, ElementsAre("second"));
    EXPECT_FALSE(gathered.hasCallBack(request->url()));

    gathered.addRequester(request, first, {}, failureCallback("third"));
    gathered.errorCallBack(*request);
    gathered.onFrameCompleteCallBack();
    EXPECT_THAT(heard, ElementsAre("second", "third failed"));
}

TEST_F(LoaderTest, eachOfTenThousandRequestsIsCalledBackOnce) {
    constexpr int count = 10'000;
    std::vector<int> answers(count), failures(count);
    int left = count;
    std::vector<std::shared_ptr<LoadParam>> taken;
    for (int i = 0; i < 100; ++i) file(std::to_string(i));
    for (int i = 0; i < count; ++i) {
        // There are a hundred files, each with a hundred different paths. Some paths are requested twice, and
        // some files are missing.
        std::string address = "file://" + folder.path + "/";
        const int number = i % 3 == 0 ? i / 2 : i;
        for (int dots = 0; dots < number / 100; ++dots) address += "./";
        address += std::to_string(number % 100) + (i % 10 == 7 ? " missing" : "");
        loader.LoadTxt(address,
                       [&, i](LoadRequest& request, const Value&) {
                           ++answers[i];
                           --left;
                           taken.push_back(loader.getResource(request, "test"));
                       },
                       {.errorFun = [&, i](LoadRequest&) { left -= ++failures[i] == 1; },
                        .priority = i % 7,
                        .isReal = true,
                        .isThrowError = false});
    }
    waitUntil([&] { return left == 0; });
    for (int i = 0; i < count; ++i) EXPECT_EQ(answers[i], i % 10 != 7) << i;
    for (const auto& holder : taken) loader.returnResource(holder, "test");
    tick(1);
    loader.onCheckDispose(true);
    for (const auto& holder : taken) ASSERT_TRUE(holder->isDestroyed());
}

}  // namespace
}  // namespace client
