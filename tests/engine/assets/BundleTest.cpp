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

std::string png(int width) {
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
        logListenerKey = log::listen([this](const LogLine& line) {
            if (line.kind != LogKind::plain) problems += line.text + '\n';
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
    static void waitFor(const Progress& progress) {
        while (!progress.isDone()) {
            mainThread::runPostedTasks();
            std::this_thread::yield();
        }
    }

    const std::string bytes = makeZip({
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
        {"a.png", png(3)},
        {"a.txt", "\xEF\xBB\xBFOpen"},
        {"street",
         R"({"objects": [{"name": "house", "components": [{"class": "Sign", "copied": "sign"}]}]})"},
        {"deps", R"({"bundles": {"a": ["b"], "b": ["c", "a"], "c": []}})"},
    });
    std::string problems;
    int logListenerKey = 0;
};

TEST_F(BundleTest, aBundleFindsItsAssetsByNameAndKind) {
    const Handle<Bundle> bundle = Bundle::open(bytes, crc32(bytes));
    ASSERT_TRUE(bundle);
    const auto all = bundle->all();
    ASSERT_EQ(all.size(), 6u);
    EXPECT_EQ(all[0]->name(), "ui/Sign.template.json");
    EXPECT_EQ(bundle->find<Texture>("BOARD")->width(), 3);
    EXPECT_EQ(bundle->find<TextAsset>("board")->text(), "Open");
    EXPECT_EQ(bundle->find("ui/board.txt"), all[2]);
    EXPECT_FALSE(bundle->find<Texture>("sign"));
    EXPECT_FALSE(bundle->find("nothing"));
    EXPECT_EQ(bundle->find<Manifest>("deps")->dependencies("a"), (std::vector<std::string>{"b", "c"}));
    EXPECT_EQ(problems, "");

    SceneObject& made = bundle->find<Template>("sign")->object().copy();
    EXPECT_EQ(made.name(), "sign");
    const Sign& sign = *made.get<Sign>();
    EXPECT_EQ(sign.picture, bundle->find<Texture>("board"));
    EXPECT_EQ(sign.words->text(), "Open");
    EXPECT_EQ(sign.copied, made.find("arm"));

    const Handle<SceneObject> pattern = &bundle->find<Template>("sign")->object();
    bundle->unload();
    EXPECT_FALSE(bundle || all[0] || all[5] || pattern);
    EXPECT_FALSE(sign.picture);
    EXPECT_TRUE(made.isLive());  // a copy of a template stays when the bundle is unloaded
}

TEST_F(BundleTest, damagedBundlesAreRefusedAndLogged) {
    for (std::size_t cut = 0; cut < bytes.size(); cut += 7) EXPECT_FALSE(Bundle::open(bytes.substr(0, cut)));
    EXPECT_FALSE(Bundle::open(bytes, 5));
    EXPECT_TRUE(Bundle::open(bytes, 0xFFFFFFFF));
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
    const auto opening = Bundle::openInBackground(bytes);
    const auto failing = Bundle::openInBackground("no bundle");
    waitFor(*opening);
    waitFor(*failing);
    EXPECT_FALSE(failing->bundle);
    ASSERT_TRUE(opening->bundle);
    const auto loading = opening->bundle->loadAllInBackground();
    const auto forgotten = opening->bundle->loadAllInBackground();
    waitFor(*loading);
    EXPECT_EQ(opening->bundle->find<Texture>("board")->width(), 3);
    opening->bundle->unload();
    waitFor(*forgotten);
}

TEST_F(BundleTest, scenesLoadAndUnloadInTheRequestedOrder) {
    const Handle<Bundle> bundle = Bundle::open(bytes);
    Scenes& scenes = Scenes::getInstance();
    int calls = 0;
    const VoidCallback count = [&calls] { ++calls; };
    const auto loading = SceneLoading::load("street", SceneLoading::Place::inAdditionToOtherScenes, count);
    EXPECT_FALSE(loading->isDone());
    waitFor(*loading);
    EXPECT_EQ(loading->progress(), 1);
    EXPECT_TRUE(scenes.loaded("street"));
    EXPECT_EQ(scenes.find("house")->get<Sign>()->copied, &bundle->find<Template>("sign")->object());

    const auto again = SceneLoading::load("street");
    const auto first = SceneLoading::unload("street", count);
    const auto second = SceneLoading::unload("street", count);
    const auto none = SceneLoading::unload("street", count);
    waitFor(*none);
    EXPECT_FALSE(scenes.loaded("street"));
    waitFor(*SceneLoading::load("nowhere", SceneLoading::Place::inAdditionToOtherScenes, count));
    EXPECT_EQ(calls, 5);
    waitFor(*SceneLoading::load("street"));
    EXPECT_TRUE(scenes.loaded("street"));
}

TEST_F(BundleTest, unloadingASceneWhileItLoadsLogsNoProblem) {
    for (int steps = 0; steps < 4; ++steps) {
        const Handle<Bundle> bundle = Bundle::open(bytes);
        const auto loading = SceneLoading::load("street");
        for (int i = 0; i < steps && !loading->isDone(); ++i) mainThread::runPostedTasks();
        const auto unloading = SceneLoading::unload(loading);
        bundle->unload();
        waitFor(*unloading);
        EXPECT_TRUE(loading->isDone());
        EXPECT_FALSE(Scenes::getInstance().loaded("street"));
    }
    EXPECT_EQ(problems, "");
}

TEST_F(BundleTest, aDestroyedAssetIsReadAgainFromItsBundle) {
    const Handle<Bundle> bundle = Bundle::open(bytes);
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
    std::string damaged = makeSceneBundle("damaged", R"({"objects": []})");
    damaged[damaged.find("{\"objects")] = '[';  // so that its checksum is wrong
    Bundle::open(damaged);
    Bundle::open(makeSceneBundle("no scene", "[1]"));
    Bundle::open(makeSceneBundle("no json", "{"));
    const Handle<Bundle> closing = Bundle::open(makeSceneBundle("closing", R"({"objects": []})"));
    Bundle::open(bytes);

    std::vector<std::shared_ptr<SceneLoading>> failing;
    for (const char* name : {"damaged", "no scene", "no json", "nowhere", "closing"})
        failing.push_back(SceneLoading::load(name));
    const auto loading = SceneLoading::load("street");
    waitFor(*failing[3]);
    mainThread::runPostedTasks();  // now the scene "closing" has been read from its bundle
    closing->unload();
    waitFor(*loading);
    for (const auto& each : failing) EXPECT_TRUE(each->isDone() && each->hasFailed());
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
    const Handle<Bundle> stones = Bundle::open(makeZip(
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
    waitFor(*stones->loadAllInBackground());
    EXPECT_EQ(backgroundReadCount, 2);
    EXPECT_NE(problems.find("marble breaks"), std::string::npos);
}

}  // namespace
}  // namespace engine
