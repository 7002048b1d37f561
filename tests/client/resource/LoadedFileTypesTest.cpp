#include "client/resource/holders/AnimationCalculusLoadParam.h"
#include "client/resource/holders/AtlasLoadParam.h"
#include "client/resource/holders/AudioLoadParam.h"
#include "client/resource/holders/ControllerLoadParam.h"
#include "client/resource/holders/FontLoadParam.h"
#include "client/resource/holders/JsonLoadParam.h"
#include "client/resource/holders/LightMapLoadParam.h"
#include "client/resource/holders/ManifestLoadParam.h"
#include "client/resource/holders/PlayableLoadParam.h"
#include "client/resource/holders/ProfileLoadParam.h"
#include "client/resource/holders/SceneABLoadParam.h"
#include "client/resource/holders/ZipLoadParam.h"
#include "tests/client/media/ToneFile.h"
#include "tests/client/resource/LoaderTest.h"
#include "tests/client/resource/MakeTestBundle.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

const std::string png = engine::Image(2, 3).encodePng();

/// Tests the holders, which are the objects that LoadManager returns for loaded files.
class LoadedFileTypesTest : public LoaderTest {
protected:
    template <class Holder>
    std::shared_ptr<Holder> load(std::int32_t type, const std::string& bytes) {
        const std::string address = writeFile("file " + std::to_string(++fileCount), bytes);
        return std::dynamic_pointer_cast<Holder>(LoaderTest::load(type, address, {.isReal = true}));
    }

    int fileCount = 0;
};

TEST_F(LoadedFileTypesTest, textFilesAreParsedAsJsonOnRequest) {
    const auto jsonFile = load<JsonLoadParam>(LoadFileType::JSON, "\xEF\xBB\xBF{\"res\": 7}");
    EXPECT_EQ(jsonFile->jsonObj()["res"].toInt32(), 7);
    EXPECT_EQ(jsonFile->text(), "\xEF\xBB\xBF{\"res\": 7}");
    for (const char* nonObjectText : {"[1]", "<html>", ""}) {
        const auto textFile = load<JsonLoadParam>(LoadFileType::TXT, nonObjectText);
        EXPECT_TRUE(textFile->jsonObj().isNull()) << nonObjectText;
        EXPECT_EQ(textFile->text(), nonObjectText);
        EXPECT_TRUE(textFile->checkRes());
    }
}

TEST_F(LoadedFileTypesTest, eachTypeOfBundleReturnsItsMainAsset) {
    const auto fontFile = load<FontLoadParam>(
        LoadFileType::FONT,
        makeTestBundle({{"a.png", "texture", png},
                        {"f", "template", R"({"name": "heiti", "components": [{"class": "Font"}]})"}}));
    EXPECT_EQ(fontFile->font()->name(), "heiti");

    const auto soundFile = load<AudioLoadParam>(
        LoadFileType::AUDIO, makeTestBundle({{"first", "audioClip", makeToneWav(440, 1)},
                                             {"second", "audioClip", makeToneWav(440, 1)}}));
    EXPECT_EQ(soundFile->audioClip()->name(), "second");
    const std::string audioSourceTemplate =
        R"({"name": "t", "components": [{"class": "AudioSource", "clip": "first"}]})";
    const auto soundFileWithSource = load<AudioLoadParam>(
        LoadFileType::AUDIO, makeTestBundle({{"first", "audioClip", makeToneWav(440, 1)},
                                             {"t", "template", audioSourceTemplate},
                                             {"second", "audioClip", makeToneWav(440, 1)}}));
    EXPECT_EQ(soundFileWithSource->audioClip()->name(), "first");

    const std::string unknownAssetBundle =
        makeTestBundle({{"first", "new kind", "1"}, {"second", "new kind", "2"}});
    EXPECT_EQ(load<ControllerLoadParam>(LoadFileType::CONTROLLER, unknownAssetBundle)->animatorController(),
              nullptr);
    const std::string controllerBundle =
        makeTestBundle({{"door", "controller", R"({"layers": [{"states": {"shut": {}}}]})"}});
    EXPECT_EQ(
        load<ControllerLoadParam>(LoadFileType::CONTROLLER, controllerBundle)->animatorController()->name(),
        "door");

    const auto timelineFile = load<PlayableLoadParam>(
        LoadFileType::PLAYABLE, makeTestBundle({{"story", "timeline", R"({"tracks": []})"}}));
    EXPECT_EQ(timelineFile->playableFile()->name(), "story");
    EXPECT_FALSE(timelineFile->signalAsset());
    const auto signalFile =
        load<PlayableLoadParam>(LoadFileType::PLAYABLE, makeTestBundle({{"marks", "timelineSignals", "{}"}}));
    EXPECT_EQ(signalFile->signalAsset()->name(), "marks");
    EXPECT_FALSE(signalFile->playableFile());

    const auto profileFile = load<ProfileLoadParam>(
        LoadFileType::PROFILE,
        makeTestBundle({{"first", "volumeProfile", "{}"}, {"second", "volumeProfile", "{}"}}));
    EXPECT_FALSE(profileFile->checkRes());  // the bundle is opened at the first request for its content
    EXPECT_EQ(profileFile->volumeProfile()->name(), "first");
    EXPECT_EQ(profileFile->objects().size(), 2u);
    EXPECT_TRUE(profileFile->checkRes());

    const auto animationFile = load<AnimationCalculusLoadParam>(
        LoadFileType::ANIMATION_CALCULUS, makeTestBundle({{"t", "template", R"({"name": "jump"})"}}));
    EXPECT_EQ(animationFile->prefab()->name(), "t");

    const auto manifestFile = load<ManifestLoadParam>(
        LoadFileType::AB_MANIFEST,
        makeTestBundle({{"m", "manifest", R"({"bundles": {"a": ["b"], "b": ["c"], "c": []}})"}}));
    EXPECT_THAT(*manifestFile->assetsDependenciesDic().find("a"), ElementsAre("b", "c"));
    EXPECT_THAT(loggedText, HasSubstr("abManifest --- a\n     deps --- b\n"));

    const auto sceneFile = load<SceneABLoadParam>(
        LoadFileType::SCENE_AB, makeTestBundle({{"street", "scene", R"({"objects": []})"}}));
    const auto bundle = sceneFile->getAB();
    EXPECT_EQ(engine::Bundle::findByScene("street"), bundle.get());
    loader.returnResource(sceneFile, "test", true);
    EXPECT_FALSE(bundle);
}

TEST_F(LoadedFileTypesTest, aLightmapBundleConsistsOfATextAndPictures) {
    const auto lightmapFile = load<LightMapLoadParam>(
        LoadFileType::LIGHTMAP,
        makeTestBundle(
            {{"info", "text", "{}"}, {"a", "texture", png}, {"x", "text", "?"}, {"b", "texture", png}}));
    EXPECT_EQ(lightmapFile->configStr(), "{}");
    ASSERT_EQ(lightmapFile->lightmapDataList().size(), 3u);
    EXPECT_FALSE(lightmapFile->lightmapDataList()[1]);
    EXPECT_EQ(lightmapFile->lightmapDataDic().size(), 2u);
    EXPECT_EQ(lightmapFile->lightmapDataDic().at("b"), lightmapFile->lightmapDataList()[2]);
}

TEST_F(LoadedFileTypesTest, damagedBundlesContainNoAssets) {
    // The second file is large, so it is opened in the background.
    for (const std::string& bytes : {std::string("no bundle"), std::string(100'000, 'x')}) {
        const auto atlasFile = load<AtlasLoadParam>(LoadFileType::ATLAS, bytes);
        EXPECT_FALSE(atlasFile->uiatlas());
        EXPECT_FALSE(atlasFile->checkRes());
        EXPECT_TRUE(load<LightMapLoadParam>(LoadFileType::LIGHTMAP, bytes)->objects().empty());
        EXPECT_FALSE(load<ZipLoadParam>(LoadFileType::ZIP, bytes)->checkRes());
    }
    EXPECT_THAT(loggedText, HasSubstr("atlasLoadParam._decodeRes error: "));

    // If a scene bundle has no scene, it is never ready, and its load fails after the time limit.
    notifications.clear();
    loggedText.clear();
    loader.LoadSceneAB(writeFile("scene", "no bundle"), successCallback("scene"),
                       {.errorFun = failureCallback("scene"), .isReal = true});
    waitUntil([this] { return loggedText.find("no bundle: ") != loggedText.npos; });
    for (int i = 0; i < 7 && notifications.empty(); ++i) {
        clock.advance(5);
        clock.beginFrame();
        tick();
    }
    EXPECT_THAT(notifications, ElementsAre("scene failed"));
}

TEST_F(LoadedFileTypesTest, destroyingAnAtlasWhileItDecodesClosesItsBundle) {
    const auto atlasFile = engine::make<AtlasLoadParam>();
    atlasFile->initByBytes(makeTestBundle({{"a.png", "texture", png}}));
    EXPECT_FALSE(atlasFile->isDone());
    atlasFile->Destroy();
    waitUntil([&] { return atlasFile->isDone(); });
    EXPECT_TRUE(engine::Bundle::allOpenBundles().empty());
}

}  // namespace
}  // namespace client
