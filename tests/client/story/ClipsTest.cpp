#include "client/GameClasses.h"
#include "client/core/ContainerUtil.h"
#include "client/core/FrameTimerManager.h"
#include "client/core/MsgUtil.h"
#include "client/story/CameraShakeBehaviour.h"
#include "client/story/ChangeBgBehaviour.h"
#include "client/story/HeroHitedBehaviour.h"
#include "client/story/HeroShowBehaviour.h"
#include "client/story/HideHeroBehaviour.h"
#include "client/story/OverlayBehaviours.h"
#include "client/story/PlayableEndBehaviour.h"
#include "client/story/PostionTweenBehaviour.h"
#include "client/ui/controls/Image.h"
#include "client/ui/models/UIEffect.h"
#include "client/ui/windows/MainWinDefine.h"
#include "engine/scene/Frame.h"
#include "engine/ui/Sprite.h"
#include "tests/client/resource/LoaderTest.h"
#include "tests/client/resource/MakeTestBundle.h"

#include <functional>
#include <vector>

namespace client {
namespace {

using engine::SceneObject;
using testing::ElementsAre;

/// Plays single clips of a cut-scene at the times that a test chooses. `window` stands for the story window,
/// in which the scripts show cut-scenes.
class StoryClipsTest : public LoaderTest {
protected:
    StoryClipsTest() {
        for (const char* name : {"Thing", "pool", "Camera"}) SceneObject::make(name);
        story.Init();
        addWindowObject("heroImgObj");
        addWindowObject("effectObj");
        addWindowObject("heroGuideObj");
        for (const char* event : {"PLOTWINDOW_BG_LOADED", "Polt_Playable_PlayEnd"})
            MsgUtil::addEventListener(event, [this, event](const engine::Value& argument) {
                notifications.push_back(argument.asText() ? event + *argument.asText() : event);
            });
    }
    ~StoryClipsTest() override {
        story.dispose();
        MsgUtil::removeAllEventListener();
    }

    SceneObject& addWindowObject(const std::string& name) {
        SceneObject& object = SceneObject::make(name, *window);
        story.SetComponents(name, object);
        return object;
    }
    template <class T>
    T& addHiddenObject(const std::string& name) {
        SceneObject& object = addWindowObject(name);
        object.shown(false);
        return object.add<T>();
    }

    static void play(engine::ClipBehaviour& clip, double time, double duration = 1) {
        clip.onBeforeFrame({time, duration});
        clip.onFrame({time, duration});
    }
    std::shared_ptr<ChangeBgBehaviour> changeBg(const std::string& id) {
        const auto clip = engine::make<ChangeBgBehaviour>();
        clip->bgID = id;
        play(*clip, 0);
        return clip;
    }
    static std::string backgroundPath(const std::string& id) {
        return "/images/plot/ui_plot_" + id + "_bg.jpg";
    }

    TimeLineUtil& story = TimeLineUtil::getInstance();
    engine::Handle<SceneObject> window = SceneObject::make("window");
};

TEST_F(StoryClipsTest, theBlackLayerFadesInAndDisappearsWhenItsClipStops) {
    const auto& layer = addHiddenObject<engine::Sprite>("blackBg");
    const struct {
        float startAplha, blendTime, time, opacity;
    } cases[]{{0, 1, 0.5f, 0.5f},     {0, 1, 0.9f, 0.9f}, {0, 1, 0.91f, 1}, {0.5f, 1, 0, 0.5f},
              {0.5f, 1, 0.5f, 0.75f}, {0.5f, 1, 1, 1},    {0.5f, 0, 0, 1}};
    for (const auto& [startAplha, blendTime, time, opacity] : cases) {
        ShowBlackBehaviour blackClip;
        blackClip.startAplha = startAplha;
        blackClip.blendTime = blendTime;
        play(blackClip, time);
        EXPECT_TRUE(layer.isLive());
        EXPECT_FLOAT_EQ(layer.alpha(), opacity)
            << startAplha << " as start alpha, after " << time << " s of a blend time of " << blendTime;
        blackClip.onStopped({});
        EXPECT_FALSE(layer.isLive());
    }
}

TEST_F(StoryClipsTest, aFlashIsDarkThenWhiteAndThenFadesOut) {
    const auto& layer = addHiddenObject<engine::Sprite>("whiteBg");
    constexpr float darkBrightness = 0.07f;
    const struct {
        double time;
        float brightness, opacity;
    } cases[]{{0, darkBrightness, 0.5f},
              {0.8, darkBrightness, 0.9f},
              {0.81, darkBrightness, 1},
              {0.99, darkBrightness, 1},
              {1, 1, 0.8f},
              {1.09, 1, 0.8f},
              {1.1001, 1, 0.72f},
              {2, 1, 0}};
    ShowWhiteBehaviour whiteClip;
    for (const auto& [time, brightness, opacity] : cases) {
        play(whiteClip, time, 2);
        EXPECT_NEAR(layer.colour().g, brightness, 0.001) << time;
        EXPECT_NEAR(layer.colour().a, opacity, 0.001) << time;
    }
    whiteClip.onStopped({});
    EXPECT_FALSE(layer.isLive());
    EXPECT_EQ(layer.colour(), engine::Colour(darkBrightness, darkBrightness, darkBrightness, 0.5f));
}

TEST_F(StoryClipsTest, theRedLayerPulsesAtAnyFrameRate) {
    const auto& layer = addHiddenObject<engine::Sprite>("hitedBg");
    for (const double frameSeconds : {1 / 60.0, 0.1, 0.7}) {
        ShowRedBehaviour redClip;
        play(redClip, 0);
        EXPECT_EQ(layer.alpha(), 0.5f);
        int framesAtFullAlpha = 0, framesAtHalfAlpha = 0;
        for (double time = frameSeconds; time < 10; time += frameSeconds) {
            play(redClip, time);
            EXPECT_GE(layer.alpha(), 0.5f);
            framesAtFullAlpha += layer.alpha() == 1;
            framesAtHalfAlpha += layer.alpha() == 0.5f;
        }
        EXPECT_GE(framesAtFullAlpha, 5) << frameSeconds;
        EXPECT_GE(framesAtHalfAlpha, 5) << frameSeconds;
        redClip.onStopped({});
        EXPECT_FALSE(layer.isLive());
        play(redClip, 10);
        EXPECT_TRUE(layer.isLive()) << "the red layer must return when a paused story continues";
    }
}

TEST_F(StoryClipsTest, aBackgroundCoversTheScreen) {
    MainWinDefine::V_width = 1280;
    MainWinDefine::V_height = 720;
    auto& background = addHiddenObject<engine::Picture>("winBg");
    const struct {
        std::string id;
        int pictureWidth, pictureHeight, width, height;
    } cases[]{{"10001", 1920, 1080, 1281, 721},
              {"10002", 1000, 1000, 1281, 1281},
              {"10003", 2000, 500, 2881, 721},
              {"30004", 200, 100, 1920, 1080}};
    for (const auto& [id, pictureWidth, pictureHeight, width, height] : cases) {
        storeResource(backgroundPath(id), engine::Image(pictureWidth, pictureHeight).encodePng());
        const auto clip = changeBg(id);
        waitUntil([this] { return !notifications.empty(); });
        EXPECT_THAT(notifications, ElementsAre("PLOTWINDOW_BG_LOADED" + backgroundPath(id)));
        notifications.clear();
        EXPECT_TRUE(background.isLive());
        EXPECT_EQ(background.width(), width) << id;
        EXPECT_EQ(background.height(), height) << id;
        clip->onStopped({});
        EXPECT_TRUE(background.texture()) << "the background must stay until the story ends";
        MainWinDefine::V_height = 1280;  // the player unfolds his phone
        MsgUtil::callFunc("SCREEN_RESIZE");
        EXPECT_EQ(background.height(), id == "30004" ? 1080 : 1281) << id;
        MainWinDefine::V_height = 720;
        clip->onDestroyed();
        EXPECT_FALSE(background.texture());
        EXPECT_FALSE(loader.hasResource(backgroundPath(id)));
    }
}

TEST_F(StoryClipsTest, aBackgroundThatLoadsTooLateIsntShown) {
    auto& background = addHiddenObject<engine::Picture>("winBg");
    for (const char* id : {"1", "2"}) storeResource(backgroundPath(id), engine::Image(900, 900).encodePng());
    const auto secondPictureFile = load(LoadFileType::IMG, backgroundPath("2"));
    const auto referenceCountOf = [this](const std::string& id) {
        return loader.getResource(backgroundPath(id), "test")->getRefNum() - 1;
    };

    const auto slowClip = changeBg("1"), quickClip = changeBg("2");
    waitUntil([this] { return notifications.size() == 2; });
    EXPECT_THAT(notifications, ElementsAre("PLOTWINDOW_BG_LOADED" + backgroundPath("2"),
                                           "PLOTWINDOW_BG_LOADED" + backgroundPath("1")));
    EXPECT_EQ(background.texture(), dynamic_cast<TextureLoadParam&>(*secondPictureFile).texture2d());
    EXPECT_EQ(referenceCountOf("1"), 0);
    quickClip->onDestroyed();
    EXPECT_EQ(referenceCountOf("2"), 0);

    bool isPictureLoaded = false;
    const auto withdrawnClip = changeBg("2");
    loader.LoadImg(backgroundPath("2"), [&](LoadRequest&, const engine::Value&) { isPictureLoaded = true; });
    withdrawnClip->onDestroyed();
    waitUntil([&] { return isPictureLoaded; });
    EXPECT_FALSE(background.texture());
    EXPECT_EQ(referenceCountOf("2"), 0);

    const auto clipOfClosedWindow = changeBg("2");
    window->destroy();
    waitUntil([this] { return notifications.size() == 3; });
    EXPECT_EQ(referenceCountOf("2"), 0);
}

TEST_F(StoryClipsTest, aPortraitMovesInFadesInAndStaysUntilItIsHidden) {
    storeResource(TimeLineUtil::getHeroIllusPathByID(7), engine::Image(30, 60).encodePng());
    HideHeroBehaviour hideClip;
    hideClip.heroIds = {7, 8};
    play(hideClip, 0);  // there are no portraits yet

    HeroShowBehaviour showClip;
    showClip.heroId = 7;
    showClip.heroScale = 1.2f;
    showClip.showInversion = showClip.tweenPos = showClip.fadeIn = true;
    showClip.depth = HeroShowBehaviour::Down;
    showClip.endPos = {100, 50, 0};
    showClip.fadeInTime = 0.4f;
    play(showClip, 0);
    const auto portrait = story.getHeroImg(7);
    const engine::Widget& widget = *portrait->widget;
    waitUntil([&] { return widget.height() == 60; });
    play(showClip, 0);
    EXPECT_EQ(portrait->mainContent()->transform().localScale(), engine::Vector3(-1.2f, 1.2f, 1));
    EXPECT_EQ(widget.colour(), engine::Colour(0.5f, 0.5f, 0.5f, 1));
    EXPECT_EQ(widget.depth(), 3);
    EXPECT_EQ(widget.alpha(), 0.5f);
    play(showClip, 0.15);
    EXPECT_FLOAT_EQ(portrait->x(), 50);
    play(showClip, 0.2);
    EXPECT_FLOAT_EQ(widget.alpha(), 0.75f);
    showClip.onStopped({});
    for (const bool playsAgain : {false, true}) {
        if (playsAgain) play(showClip, 0.25);
        EXPECT_EQ(portrait->x(), 100);
        EXPECT_EQ(widget.alpha(), 1);
    }
    EXPECT_TRUE(widget.isLive());
    play(hideClip, 0);
    EXPECT_FALSE(widget.isLive());

    HeroShowBehaviour secondShowClip;
    secondShowClip.heroId = 7;
    play(secondShowClip, 0);
    EXPECT_TRUE(widget.isLive());
    EXPECT_EQ(widget.depth(), 4);
    showClip.onDestroyed();
    EXPECT_FALSE(portrait->mainContent());
    play(secondShowClip, 0.1);
    secondShowClip.onDestroyed();
    EXPECT_NE(story.getHeroImg(7), portrait) << "the story returned a destroyed portrait";
}

TEST_F(StoryClipsTest, eachHitClipShowsItsEffectOnce) {
    storeResource(UrlManager::fixFileSuffix("/effects/scsEffects/gui_juqing_2"),
                  makeTestBundle({{"gui_juqing_2", "template", R"({"name": "gui_juqing_2"})"}}));
    HeroHitedBehaviour firstHit, secondHit;
    firstHit.hitedType = secondHit.hitedType = HeroHitedBehaviour::Skill;
    firstHit.hitedEffX = 10;
    secondHit.hitedEffX = 20;
    play(firstHit, 0);
    const auto findEffect = [this] { return window->find("effectObj/UIEffect"); };
    ASSERT_TRUE(findEffect());
    EXPECT_TRUE(findEffect()->isLive());
    EXPECT_EQ(findEffect()->transform().localPosition().x, 10);
    firstHit.onStopped({});
    EXPECT_FALSE(findEffect()->isLive());
    play(firstHit, 0.5);
    EXPECT_FALSE(findEffect()->isLive()) << "the effect was shown again after a pause";
    play(secondHit, 0);
    EXPECT_TRUE(findEffect()->isLive());
    EXPECT_EQ(findEffect()->transform().localPosition().x, 20);
}

TEST_F(StoryClipsTest, theCameraShakesAndReturnsToItsPosition) {
    engine::Transform& cameraTransform = ContainerUtil::getConainer("Camera")->transform();
    const engine::Vector3 restPosition{0, 0, -5};
    cameraTransform.localPosition(restPosition);
    CameraShakeBehaviour shake;
    shake.shakeLevel = 5;
    engine::Vector3 lowestPosition = restPosition, highestPosition = restPosition;
    for (int i = 0; i < 80; ++i) {
        play(shake, 0.01 * i);
        lowestPosition = glm::min(lowestPosition, cameraTransform.localPosition());
        highestPosition = glm::max(highestPosition, cameraTransform.localPosition());
    }
    EXPECT_EQ(lowestPosition.z, restPosition.z);
    EXPECT_EQ(highestPosition.z, restPosition.z);
    EXPECT_GE(lowestPosition.x, -1);
    EXPECT_GT(highestPosition.x, 2);
    EXPECT_LE(highestPosition.x, 4);
    play(shake, 0.91);
    EXPECT_EQ(cameraTransform.localPosition(), restPosition);
    CameraShakeBehaviour otherShake;
    for (CameraShakeBehaviour* const shakeClip : {&shake, &otherShake}) play(*shakeClip, 0.1);
    for (CameraShakeBehaviour* const shakeClip : {&shake, &otherShake}) shakeClip->onStopped({});
    EXPECT_EQ(cameraTransform.localPosition(), restPosition);
}

TEST_F(StoryClipsTest, theEndClipSendsItsEventOnce) {
    PlayableEndBehaviour endClip;
    play(endClip, 0);
    play(endClip, 0.1);
    EXPECT_THAT(notifications, ElementsAre("Polt_Playable_PlayEnd"));
}

TEST_F(StoryClipsTest, storyClipsDoNothingWithoutTheirWindow) {
    const std::shared_ptr<engine::ClipBehaviour> clips[]{
        engine::make<HeroShowBehaviour>(),      engine::make<HideHeroBehaviour>(),
        engine::make<HideHeroGuideBehaviour>(), engine::make<HeroHitedBehaviour>(),
        engine::make<ShowBlackBehaviour>(),     engine::make<ShowRedBehaviour>(),
        engine::make<ShowWhiteBehaviour>(),     engine::make<ChangeBgBehaviour>()};
    dynamic_cast<HeroShowBehaviour&>(*clips[0]).heroId = 7;
    const auto playAllClips = [&] {
        for (const auto& clip : clips) play(*clip, 0.1);
    };
    for (const char* name : {"blackBg", "hitedBg", "whiteBg"}) addHiddenObject<engine::Sprite>(name);
    playAllClips();
    window->destroy();
    playAllClips();
    for (const auto& clip : clips) clip->onStopped({});
    playAllClips();
    for (const auto& clip : clips) clip->onDestroyed();
}

/// A story with every kind of clip. Some of the clips play at the same time.
constexpr const char* storyWithAllClipTypes = R"({"tracks": [
    {"name": "bg", "clips": [{"class": "SimpleClip", "clipType": 6, "duration": 1},
                             {"class": "SimpleClip", "clipType": 6, "bgID": "2", "duration": 1, "start": 3}]},
    {"name": "heroes", "clips": [{"class": "SimpleClip", "clipType": 2, "showTweenPos": true, "duration": 2},
                                 {"class": "SimpleClip", "clipType": 3, "hideHeroIds": [1001], "duration": 1}]},
    {"name": "layers", "clips": [{"class": "SimpleClip", "clipType": 4, "duration": 1},
                                 {"class": "SimpleClip", "clipType": 5, "duration": 1},
                                 {"class": "SimpleClip", "clipType": 9, "duration": 1}]},
    {"name": "blows", "clips": [{"class": "SimpleClip", "clipType": 8, "start": 0.5, "duration": 1},
                                {"class": "SimpleClip", "clipType": 1, "shakeLevel": 9, "duration": 1.5}]},
    {"name": "dialogue", "clips": [{"class": "SimpleClip", "clipType": 10, "duration": 3,
                                    "contentStr": "Typing this takes nearly all of his seconds."},
                                   {"class": "SimpleClip", "clipType": 11, "duration": 1}]},
    {"name": "end", "clips": [{"class": "SimpleClip", "clipType": 7, "start": 4, "duration": 1}]}]})";

TEST_F(StoryClipsTest, everyWayToEndAStoryCleansUpCompletely) {
    static const bool areClassesRegistered = (registerGameClasses(), true);
    (void)areClassesRegistered;
    for (const char* id : {"10001", "2"}) storeResource(backgroundPath(id), engine::Image(9, 9).encodePng());
    storeResource(UrlManager::fixFileSuffix("/timeline/all"),
                  makeTestBundle({{"all", "timeline", storyWithAllClipTypes}}));
    storeResource(TimeLineUtil::getHeroIllusPathByID(1001), engine::Image(9, 9).encodePng());
    for (const char* file : {"/effects/scsEffects/gui_juqing_3", "/uiatlas/commonAtlas3"})
        storeResource(UrlManager::fixFileSuffix(file),
                      makeTestBundle({{"gui_juqing_3", "template", R"({"name": "blow"})"}}));
    const auto runFrame = [this](double seconds) {
        tick(seconds);
        engine::Frame::getInstance().run();
        FrameTimerManager::getInstance().frameHandle(true);
    };
    engine::Transform& cameraTransform = ContainerUtil::getConainer("Camera")->transform();
    const std::function<void()> actions[]{[] {},
                                          [this] { story.StopTimeLine(); },
                                          [this] { story.dispose(); },
                                          [this] { window->destroy(); },
                                          [this] {
                                              story.PauseTimeLine();
                                              story.Resume();
                                          },
                                          [this] { story.SkipTimeLine(); }};
    for (const auto& action : actions)
        for (double actionTime = 0.1; actionTime < 4; actionTime += 0.4) {
            story.dispose();
            window = SceneObject::make("window");
            story.Init();
            story.autoNext = true;
            for (const char* name : {"heroImgObj", "effectObj", "heroGuideObj"}) addWindowObject(name);
            std::vector<engine::Handle<engine::Widget>> layers;
            for (const char* name : {"blackBg", "whiteBg", "hitedBg"})
                layers.push_back(addHiddenObject<engine::Sprite>(name));
            const engine::Handle<engine::Picture> background = addHiddenObject<engine::Picture>("winBg");
            notifications.clear();
            story.ChangePlayable("all");
            const engine::Handle<SceneObject> timelineObject = ContainerUtil::getConainer("Thing")->child(0);
            waitUntil([&] { return timelineObject->get<engine::TimelinePlayer>()->timeline(); });
            story.Play();
            while (story.time() < actionTime && story.playState != 0) runFrame(0.05);
            action();
            for (int i = 0; i < 200 && story.playState != 0; ++i) {
                runFrame(0.05);
                if (story.playState == 2) story.Resume();  // the player taps
            }
            EXPECT_EQ(story.playState, 0) << actionTime;
            for (const auto& layer : layers) EXPECT_FALSE(layer && layer->isLive()) << actionTime;
            EXPECT_FALSE(background && background->texture()) << actionTime;
            EXPECT_EQ(cameraTransform.localPosition(), engine::Vector3()) << actionTime;
            EXPECT_FALSE(window && window->find("heroImgObj")->childCount() > 0) << actionTime;
            for (const char* id : {"10001", "2"}) {
                const auto file = loader.getResource(backgroundPath(id), "test");
                EXPECT_TRUE(!file || file->getRefNum() == 1) << actionTime;
                loader.returnResource(file, "test");
            }
        }
}

TEST(PostionTween, aPositionTweenFollowsItsCurve) {
    PostionTweenBehaviour tween;
    const struct {
        std::int32_t type;
        float valueAtHalfTime;
    } cases[]{{PostionTweenBehaviour::Linear, 0.5f},
              {PostionTweenBehaviour::Deceleration, 0.6963495f},
              {PostionTweenBehaviour::Harmonic, 0.5f},
              {PostionTweenBehaviour::Custom, 0.5f}};
    for (const auto& [type, valueAtHalfTime] : cases) {
        tween.tweenType = type;
        EXPECT_EQ(tween.EvaluateCurrentCurve(0), 0);
        EXPECT_FLOAT_EQ(tween.EvaluateCurrentCurve(0.5f), valueAtHalfTime) << type;
        EXPECT_EQ(tween.EvaluateCurrentCurve(1), 1);
    }
    tween.customCurve = engine::Curve::linear(0, 0, 1, 0.9f);
    EXPECT_EQ(tween.EvaluateCurrentCurve(0.5f), 0);
    tween.customCurve = {};
    EXPECT_EQ(tween.EvaluateCurrentCurve(0.5f), 0);
}

}  // namespace
}  // namespace client
