#include "engine/assets/AssetKind.h"
#include "engine/assets/Bundle.h"
#include "engine/assets/SceneLoading.h"
#include "engine/core/Background.h"
#include "engine/core/Class.h"
#include "engine/core/Digest.h"
#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/core/MainThread.h"
#include "engine/core/Zip.h"
#include "engine/scene/Scenes.h"

#include <gtest/gtest.h>

#include <thread>

namespace engine {
namespace {

/// A component with references to other assets of its bundle.
class Sign : public Component {
public:
    Handle<Texture> picture;
    Handle<TextAsset> words;
    Handle<SceneObject> copied;
};

std::string makePng(int width) {
    return Image(width, 1).encodePng();
}

class BundleTest : public testing::Test {
protected:
    BundleTest() {
        addBasicAssetKinds();
        describe<Sign, Component>("Sign")
            .field<&Sign::picture>("picture")
            .field<&Sign::words>("words")
            .field<&Sign::copied>("copied");
        logListenerKey = log::startListening([this](const LogLine& line) {
            if (line.kind != LogKind::info) problems += line.text + '\n';
        });
    }
    ~BundleTest() override {
        log::stopListening(logListenerKey);
        background::stop();
        for (const auto bundles = Bundle::allOpenBundles(); const auto& bundle : bundles) bundle->unload();
        Scenes::getInstance().dispose();
        Asset::disposeAll();
        mainThread::runPostedTasks();
    }

    /// Runs the functions that other threads post to the main thread, until `progress` is done.
    static void waitFor(const AsyncOperation& progress) {
        while (!progress.isDone()) {
            mainThread::runPostedTasks();
            std::this_thread::yield();
        }
    }

    const std::string bundleBytes = makeZip({
        {"bundle.json", R"({"assets": [
            {"name": "ui/Sign.template.json", "kind": "template", "file": "sign"},
            {"name": "ui/board.png", "kind": "texture", "file": "a.png"},
            {"name": "ui/board.txt", "kind": "text", "file": "a.txt"},
            {"name": "street", "kind": "scene", "file": "street"},
            {"name": "deps", "kind": "manifest", "file": "deps"},
            {"name": "tune", "kind": "futureKind", "file": "a.txt"}]})"},
        {"sign", R"({"name": "sign", "components": [
            {"class": "Sign", "picture": "board", "words": "ui/board.txt", "copied": "sign/arm"}],
            "children": [{"name": "arm"}]})"},
        {"a.png", makePng(3)},
        {"a.txt", "\xEF\xBB\xBFOpen"},
        {"street",
         R"({"objects": [{"name": "house", "components": [{"class": "Sign", "copied": "sign"}]}]})"},
        {"deps", R"({"bundles": {"a": ["b"], "b": ["c", "a"], "c": []}})"},
    });
    std::string problems;
    int logListenerKey = 0;
};

TEST_F(BundleTest, aBundleFindsItsAssetsByNameAndKind) {
    const Handle<Bundle> bundle = Bundle::open(bundleBytes, crc32(bundleBytes));
    ASSERT_TRUE(bundle);
    const auto assets = bundle->all();
    ASSERT_EQ(assets.size(), 6u);
    EXPECT_EQ(assets[0]->name(), "ui/Sign.template.json");
    EXPECT_EQ(bundle->find<Texture>("BOARD")->width(), 3);
    EXPECT_EQ(bundle->find<TextAsset>("board")->text(), "Open");
    EXPECT_EQ(bundle->find("ui/board.txt"), assets[2]);
    EXPECT_FALSE(bundle->find<Texture>("sign"));
    EXPECT_FALSE(bundle->find("nothing"));
    EXPECT_EQ(bundle->find<Manifest>("deps")->dependencies("a"), (std::vector<std::string>{"b", "c"}));
    EXPECT_EQ(problems, "");

    SceneObject& signObject = bundle->find<Template>("sign")->object().copy();
    EXPECT_EQ(signObject.name(), "sign");
    const Sign& sign = *signObject.get<Sign>();
    EXPECT_EQ(sign.picture, bundle->find<Texture>("board"));
    EXPECT_EQ(sign.words->text(), "Open");
    EXPECT_EQ(sign.copied, signObject.find("arm"));

    const Handle<SceneObject> templateObject = &bundle->find<Template>("sign")->object();
    bundle->unload();
    EXPECT_FALSE(bundle || assets[0] || assets[5] || templateObject);
    EXPECT_FALSE(sign.picture);
    EXPECT_TRUE(signObject.isLive());  // a copy of a template stays when the bundle is unloaded
}

TEST_F(BundleTest, damagedBundlesAreRefusedAndLogged) {
    for (std::size_t length = 0; length < bundleBytes.size(); length += 7)
        EXPECT_FALSE(Bundle::open(bundleBytes.substr(0, length)));
    EXPECT_FALSE(Bundle::open(bundleBytes, 5));
    EXPECT_TRUE(Bundle::open(bundleBytes, 0xFFFFFFFF));
    EXPECT_FALSE(Bundle::open(makeZip({{"a.txt", "a"}})));
    EXPECT_FALSE(Bundle::open(makeZip({{"bundle.json", "[1"}})));
    problems.clear();
    EXPECT_FALSE(Bundle::open(makeZip({{"bundle.json", R"({"assets": [{"file": "gone"}]})"}})));
    EXPECT_EQ(problems, "no bundle: its file 'gone' is missing\n");

    // A damaged asset is left out, and the others can be used.
    const Handle<Bundle> bundle = Bundle::open(makeZip(
        {{"bundle.json", R"({"assets": [{"kind": "template", "file": "t"}, {"kind": "text", "file": "t"}]})"},
         {"t", "{"}}));
    EXPECT_EQ(bundle->all().size(), 1u);
}

TEST_F(BundleTest, bundlesOpenAndLoadInTheBackground) {
    const auto opening = Bundle::openInBackground(bundleBytes);
    const auto failing = Bundle::openInBackground("no bundle");
    waitFor(*opening);
    waitFor(*failing);
    EXPECT_FALSE(failing->bundle);
    ASSERT_TRUE(opening->bundle);
    const auto loading = opening->bundle->loadAllInBackground();
    const auto interruptedLoading = opening->bundle->loadAllInBackground();
    waitFor(*loading);
    EXPECT_EQ(opening->bundle->find<Texture>("board")->width(), 3);
    opening->bundle->unload();
    waitFor(*interruptedLoading);
}

TEST_F(BundleTest, scenesLoadAndUnloadInTheRequestedOrder) {
    const Handle<Bundle> bundle = Bundle::open(bundleBytes);
    Scenes& scenes = Scenes::getInstance();
    int callbackCount = 0;
    const VoidCallback countCallback = [&callbackCount] { ++callbackCount; };
    const auto loading =
        SceneLoading::load("street", SceneLoading::LoadMode::inAdditionToOtherScenes, countCallback);
    EXPECT_FALSE(loading->isDone());
    waitFor(*loading);
    EXPECT_EQ(loading->progress(), 1);
    EXPECT_TRUE(scenes.loaded("street"));
    EXPECT_EQ(scenes.find("house")->get<Sign>()->copied, &bundle->find<Template>("sign")->object());

    const auto secondLoading = SceneLoading::load("street");
    const auto firstUnloading = SceneLoading::unload("street", countCallback);
    const auto secondUnloading = SceneLoading::unload("street", countCallback);
    const auto needlessUnloading = SceneLoading::unload("street", countCallback);
    waitFor(*needlessUnloading);
    EXPECT_FALSE(scenes.loaded("street"));
    waitFor(*SceneLoading::load("nowhere", SceneLoading::LoadMode::inAdditionToOtherScenes, countCallback));
    EXPECT_EQ(callbackCount, 5);
    waitFor(*SceneLoading::load("street"));
    EXPECT_TRUE(scenes.loaded("street"));
}

TEST_F(BundleTest, unloadingASceneWhileItLoadsLogsNoProblem) {
    for (int taskRounds = 0; taskRounds < 4; ++taskRounds) {
        const Handle<Bundle> bundle = Bundle::open(bundleBytes);
        const auto loading = SceneLoading::load("street");
        for (int i = 0; i < taskRounds && !loading->isDone(); ++i) mainThread::runPostedTasks();
        const auto unloading = SceneLoading::unload(loading);
        bundle->unload();
        waitFor(*unloading);
        EXPECT_TRUE(loading->isDone());
        EXPECT_FALSE(Scenes::getInstance().loaded("street"));
    }
    EXPECT_EQ(problems, "");
}

TEST_F(BundleTest, aDestroyedAssetIsReadAgainFromItsBundle) {
    const Handle<Bundle> bundle = Bundle::open(bundleBytes);
    const Handle<Texture> board = bundle->find<Texture>("board");
    board->destroy();
    EXPECT_EQ(bundle->find<Texture>("board")->width(), 3);
    EXPECT_FALSE(board);
    EXPECT_EQ(bundle->all().size(), 6u);
}

TEST_F(BundleTest, aSceneLoadsEvenIfTheScenesBeforeItFail) {
    const auto makeSceneBundle = [](const std::string& name, const std::string& content) {
        return makeZip(
            {{"bundle.json", R"({"assets": [{"name": ")" + name + R"(", "kind": "scene", "file": "s"}]})"},
             {"s", content}});
    };
    std::string damagedBundle = makeSceneBundle("damaged", R"({"objects": []})");
    damagedBundle[damagedBundle.find("{\"objects")] = '[';  // so that its checksum is wrong
    Bundle::open(damagedBundle);
    Bundle::open(makeSceneBundle("no scene", "[1]"));
    Bundle::open(makeSceneBundle("no json", "{"));
    const Handle<Bundle> closedBundle = Bundle::open(makeSceneBundle("closing", R"({"objects": []})"));
    Bundle::open(bundleBytes);

    std::vector<std::shared_ptr<SceneLoading>> failingLoads;
    for (const char* name : {"damaged", "no scene", "no json", "nowhere", "closing"})
        failingLoads.push_back(SceneLoading::load(name));
    const auto loading = SceneLoading::load("street");
    waitFor(*failingLoads[3]);
    mainThread::runPostedTasks();  // now the scene "closing" has been read from its bundle
    closedBundle->unload();
    waitFor(*loading);
    for (const auto& failingLoad : failingLoads)
        EXPECT_TRUE(failingLoad->isDone() && failingLoad->hasFailed());
    EXPECT_FALSE(loading->hasFailed());
    EXPECT_TRUE(Scenes::getInstance().loaded("street"));
    EXPECT_FALSE(Scenes::getInstance().loaded("closing"));
    EXPECT_NE(problems.find("the bundle of scene 'closing' was closed while it was loaded"),
              std::string::npos);
}

TEST_F(BundleTest, assetsThatASceneUsesAreReadInTheBackground) {
    static int mainThreadReadCount = 0, backgroundReadCount = 0;
    class StoneAsset : public Asset {
    public:
        explicit StoneAsset(const std::string& name) : Asset(name) {}
        bool prepare() override {
            if (name() == "marble.stone") throw Error("marble breaks");
            return ++prepareCallCount == 3;
        }
        int prepareCallCount = 0;
    };
    class Wall : public Component {
    public:
        Handle<StoneAsset> stone;
    };
    describe<Wall, Component>("Wall").field<&Wall::stone>("stone");
    AssetKind::add({.name = "stone",
                    .fileExtensions = ".stone",
                    .read = [](AssetKind::Source source) -> std::unique_ptr<Asset> {
                        ++(mainThread::isCurrent() ? mainThreadReadCount : backgroundReadCount);
                        return std::make_unique<StoneAsset>(source.name);
                    },
                    .canReadOnAnyThread = true});

    // The scene refers to the template "wall" in another bundle, and this template to the stone "wall" in a
    // third one.
    Bundle::open(
        makeZip({{"bundle.json", R"({"assets": [{"name": "wall.stone", "kind": "stone", "file": "stone"}]})"},
                 {"stone", ""}}));
    const Handle<Bundle> wallBundle = Bundle::open(makeZip(
        {{"bundle.json", R"({"assets": [{"name": "wall.template.json", "kind": "template", "file": "wall"},
                                        {"name": "marble.stone", "kind": "stone", "file": "stone"}]})"},
         {"wall", R"({"name": "wall", "components": [{"class": "Wall", "stone": "wall"}]})"},
         {"stone", ""}}));
    Bundle::open(makeZip(
        {{"bundle.json", R"({"assets": [{"name": "town", "kind": "scene", "file": "town"}]})"},
         {"town",
          R"({"objects": [{"name": "gate", "components": [{"class": "Sign", "copied": "wall"}]}]})"}}));
    const auto loading = SceneLoading::load("town");
    waitFor(*loading);
    EXPECT_EQ(mainThreadReadCount, 0);
    EXPECT_EQ(backgroundReadCount, 1);
    const Sign& gate = *Scenes::getInstance().find("gate")->get<Sign>();
    EXPECT_EQ(gate.copied->get<Wall>()->stone->prepareCallCount, 3);
    EXPECT_EQ(problems, "");
    waitFor(*wallBundle->loadAllInBackground());
    EXPECT_EQ(backgroundReadCount, 2);
    EXPECT_NE(problems.find("marble breaks"), std::string::npos);
}

}  // namespace
}  // namespace engine
