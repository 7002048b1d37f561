#include "client/camera/CameraControl.h"
#include "client/core/MsgUtil.h"
#include "client/media/AudioManager.h"
#include "client/story/AnimationCalculusManager.h"
#include "engine/audio/AudioSource.h"
#include "tests/client/actor/ActorsTest.h"
#include "tests/client/media/ToneFile.h"

#include <cmath>
#include <functional>

namespace client {
namespace {

using engine::Camera;
using engine::SceneObject;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

/// Unless a test changes it, animation sequence 1 shows "hill" for 2 seconds, and then "gate" for 1 second.
class AnimationCalculusTest : public ActorsTest {
protected:
    AnimationCalculusTest() {
        overlayCamera.isOverlay = true;
        overlayCamera.object().tag("UICamera");
        camera.stack.push_back(overlayCamera);
        for (const char* event :
             {"AnimationCalculusManager_AnimationCalculusUIEvent", "AnimationCalculusManager_onAnimationEnd"})
            MsgUtil::addEventListener(event, [this, event](const engine::Value& id) {
                notifications.push_back((std::string(event).ends_with("End") ? "end " : "event ") +
                                        id.text());
                if (const auto action = std::exchange(onNextEvent, nullptr)) action();
            });
        storeResource(bundlePathOf("hill"), makeSection("hill", "2"));
        storeResource(bundlePathOf("gate"), makeSection("gate", "1"));
        // A section without a TimelinePlayer.
        storeResource(bundlePathOf("still"),
                      makeTestBundle({{"still", "template", R"({"name": "still", "components": [
                                              {"class": "Camera"}]})"}}));
        storeResource(bundlePathOf("sound"), makeTestBundle({{"sound", "audioClip", makeToneWav(400, 9)}}));
    }
    void TearDown() override {
        animationManager.skipAnimation();
        MsgUtil::removeAllEventListener();
    }

    static std::string bundlePathOf(const std::string& name) {
        return "/calculusTimeline/" + UrlManager::fixFileSuffix(name);
    }
    static std::string makeSection(const std::string& name, const std::string& seconds) {
        return makeTestBundle(
            {{name, "template",
              R"({"name": ")" + name + R"(", "components": [{"class": "TimelinePlayer", "timeline": "time"}],
                  "children": [{"name": "CameraShake", "children": [{"name": "eye", "components": [
                      {"class": "Camera"}]}]}]})"},
             {"time", "timeline",
              R"({"tracks": [{"name": "all", "kind": "shown", "clips": [{"duration": )" + seconds +
                  "}]}]}"}});
    }
    void startWithTables(const std::string& text) {
        startActorScripts(R"(
            tables.tb_animation_set = {{animations = {1, 2}}}
            tables.tb_animation = {{prefabName = "hill"}, {prefabName = "gate"}, {prefabName = "still", time = 45},
                                   {prefabName = "nowhere"}, {prefabName = "sound"}}
            tables.tb_animation_ui, tables.tb_music = {}, {}
        )" + text);
    }

    /// What the player sees: "world" for the game world, or the name of a section of the sequence.
    std::string visibleSection() const {
        const auto mainCamera = Camera::main();
        if (mainCamera.get() == &camera) {
            EXPECT_THAT(existingSections(), IsEmpty());
            return "world";
        }
        EXPECT_FALSE(camera.isLive());
        EXPECT_EQ(mainCamera->stack, std::vector{engine::Handle<Camera>(overlayCamera)});
        return mainCamera->object().name() == "eye" ? mainCamera->object().parent()->parent()->name()
                                                    : mainCamera->object().name();
    }
    static std::string existingSections() {
        std::string names;
        for (const char* name : {"hill", "gate", "still"})
            if (engine::Scenes::getInstance().find(name)) names += name;
        return names;
    }
    double measureSecondsUntil(const std::function<bool()>& condition) {
        const double begin = clock.gameSeconds();
        while (!condition() && clock.gameSeconds() < begin + 10) runFrame(0.02);
        return clock.gameSeconds() - begin;
    }
    /// Waits for another file, and then 3 more seconds. By then, all earlier requests are answered.
    void waitForEarlierRequests() {
        bool isDone = false;
        loader.LoadMotorAB(UrlManager::fixFileSuffix("/model/hero"),
                           [&](LoadRequest&, const engine::Value&) { isDone = true; });
        waitFor([&] { return isDone; });
        runFramesFor(3);
    }
    bool hasSequenceEnded() const {
        return !notifications.empty() && notifications.back().starts_with("end");
    }
    /// Unloads all unused files. Returns true if the file of this cut-scene section is still loaded.
    bool isLoaded(const std::string& name) {
        loader.onCheckDispose(true);
        return loader.hasResource(bundlePathOf(name));
    }

    Camera& overlayCamera = SceneObject::make("Camera", SceneObject::make("UI Root")).add<Camera>();
    AnimationCalculusManager& animationManager = *AnimationCalculusManager::instance();
    std::function<void()> onNextEvent;
};

TEST_F(AnimationCalculusTest, theSectionsOfASequenceAreShownOneAfterAnother) {
    startWithTables(R"(
        tables.tb_animation_set[1].animations = {1, 3, 2}
        tables.tb_animation[1].ui_event = {7, 8}
        tables.tb_animation[2].ui_event = {9}
        tables.tb_animation_ui = {[7] = {show_frame = 59}, [8] = {show_frame = 15}, [9] = {show_frame = 30}}
    )");
    const auto hasSectionEnded = [this](int section) {
        return loggedText.find("CalculusData_doNextAnimation " + std::to_string(section + 1)) !=
               loggedText.npos;
    };
    animationManager.startAnimation(1);
    EXPECT_EQ(visibleSection(), "world") << "the world must stay visible while the first section is loading";
    waitFor([&] { return visibleSection() == "hill"; });
    EXPECT_EQ(Camera::main()->layers, 1 | 1 << engine::layer::named("AnimationCalculus"));
    EXPECT_EQ(Camera::main()->object().layer(), engine::layer::named("AnimationCalculus"));
    runFrame(0.02);
    EXPECT_THAT(notifications, ElementsAre("event 8")) << "events come at full seconds";
    EXPECT_NEAR(measureSecondsUntil([&] { return notifications.size() == 2; }), 1, 0.05);
    EXPECT_NEAR(measureSecondsUntil([&] { return hasSectionEnded(0); }), 1, 0.05);
    EXPECT_EQ(visibleSection(), "hill") << "the first section must stay visible until the next one is loaded";
    waitFor([&] { return visibleSection() == "still"; });
    EXPECT_EQ(existingSections(), "still");
    EXPECT_NEAR(measureSecondsUntil([&] { return hasSectionEnded(1); }), 1, 0.05)
        << "the second section must last 45 frames";
    waitFor([&] { return visibleSection() == "gate"; });
    EXPECT_NEAR(measureSecondsUntil([&] { return hasSequenceEnded(); }), 1, 0.05);
    EXPECT_THAT(notifications, ElementsAre("event 8", "event 7", "end 1"))
        << "event 9 is due after the end of the sequence";
    EXPECT_EQ(visibleSection(), "world");
    for (const char* name : {"hill", "still", "gate"}) EXPECT_FALSE(isLoaded(name));
}

TEST_F(AnimationCalculusTest, theWorldIsShownAgainEvenIfASequenceSectionIsMissing) {
    UrlManager::serverResourcesPath = "http://127.0.0.1:1";  // no server answers there
    startWithTables(R"(
        tables.tb_animation_set = {{animations = {1, 4}}, {animations = {4, 2}}, {animations = {5}}, {animations = {}}}
    )");
    const std::pair<std::int32_t, std::string> expectedSections[]{{1, "hill"}, {2, "gate"}, {3, ""}, {4, ""}};
    // After three failures, LoadManager ignores further requests for a file and doesn't call back.
    for (int attempt = 0; attempt < 4; ++attempt)
        for (const auto& [id, name] : expectedSections) {
            SCOPED_TRACE(id);
            notifications.clear();
            std::string shownSections;
            animationManager.startAnimation(id);
            waitFor([&] {
                if (const std::string currentSection = visibleSection();
                    currentSection != "world" && currentSection != shownSections)
                    shownSections += currentSection;
                return hasSequenceEnded();
            });
            EXPECT_EQ(shownSections, name);
            EXPECT_THAT(notifications, ElementsAre("end " + std::to_string(id)));
            EXPECT_EQ(visibleSection(), "world");
        }
    EXPECT_THAT(loggedText,
                HasSubstr("AnimationCalculusSectionData_onLoadAnimationCalculusPrefabError nowhere "));
    EXPECT_TRUE(loader.comparedErrorMap(bundlePathOf("nowhere")))
        << "the next sequence would wait for the missing file";
}

TEST_F(AnimationCalculusTest, aSequenceSectionStaysVisibleUntilTheNextOneIsLoaded) {
    UrlManager::serverResourcesPath = "http://127.0.0.1:1";
    startWithTables("tables.tb_animation_set[1].animations = {1, 4, 5, 2}");
    animationManager.startAnimation(1);
    waitFor([&] { return visibleSection() == "hill"; });
    waitFor([&] { return visibleSection() != "hill"; });
    EXPECT_EQ(visibleSection(), "gate");
    EXPECT_EQ(existingSections(), "gate");
}

TEST_F(AnimationCalculusTest, skippingASequenceAtAnyMomentShowsTheWorldAgain) {
    startWithTables(R"(
        tables.tb_animation_set[2] = {animations = {2}}
        tables.tb_animation[1].ui_event = {7, 8}
        tables.tb_animation_ui = {[7] = {show_frame = 30}, [8] = {show_frame = 30}}
        function skip() AnimationCalculusManager.instance:skipAnimation() end
    )");
    const std::function<void()> waysToSkip[]{[&] { call("skip"); },
                                             [] { MsgUtil::callFunc("RESET_ISRETURNLOGIN"); }};
    enum SkipMoment { whileLoading, whileShown, duringEvent, duringEndEvent };
    for (const SkipMoment skipMoment : {whileLoading, whileShown, duringEvent, duringEndEvent})
        for (const auto& skipSequence : waysToSkip) {
            SCOPED_TRACE(skipMoment);
            notifications.clear();
            isLoaded("hill");
            animationManager.startAnimation(1);
            if (skipMoment == whileShown) waitFor([&] { return visibleSection() == "hill"; });
            if (skipMoment >= duringEvent) {
                onNextEvent = skipSequence;
                waitFor([&] { return !notifications.empty(); });
                if (skipMoment == duringEndEvent) {
                    notifications.clear();
                    animationManager.startAnimation(2);
                    onNextEvent = skipSequence;
                    waitFor([&] { return hasSequenceEnded(); });
                }
            } else {
                skipSequence();
            }
            EXPECT_EQ(visibleSection(), "world");
            const std::vector<std::string> previousNotifications = notifications;
            waitForEarlierRequests();
            EXPECT_EQ(visibleSection(), "world") << "a file that was loaded too late has hidden the world";
            EXPECT_EQ(notifications, previousNotifications);
            EXPECT_LE(notifications.size(), 1u);
            EXPECT_FALSE(isLoaded("hill"));
        }

    // Another sequence replaces the first one.
    animationManager.startAnimation(1);
    waitFor([&] { return visibleSection() == "hill"; });
    notifications.clear();
    animationManager.startAnimation(2);
    waitFor([&] { return hasSequenceEnded(); });
    EXPECT_THAT(notifications, ElementsAre("end 2"));
    EXPECT_EQ(visibleSection(), "world");
}

TEST_F(AnimationCalculusTest, hidingTheWorldDuringASequenceTakesEffectAfterIt) {
    startWithTables("");
    for (const bool isWorldVisibleBeforeSequence : {true, false})
        for (const bool isWorldVisibleAfterSequence : {true, false}) {
            things.setScenceShowHide(isWorldVisibleBeforeSequence);
            animationManager.startAnimation(1);
            waitFor([] { return existingSections() == "hill"; });
            for (const bool isShown : {!isWorldVisibleAfterSequence, isWorldVisibleAfterSequence}) {
                things.setScenceShowHide(isShown);
                EXPECT_EQ(visibleSection(), "hill");
            }
            waitFor([] { return existingSections() == "gate"; });
            EXPECT_EQ(visibleSection(), "gate");
            animationManager.skipAnimation();
            EXPECT_EQ(camera.isLive(), isWorldVisibleAfterSequence);
        }
}

TEST_F(AnimationCalculusTest, aSequenceSectionThatLoadsTooLateIsSkipped) {
    UrlManager::serverResourcesPath = "file://" + folder / "server";
    startWithTables("tables.tb_animation_set[1].animations = {4, 1}");
    animationManager.startAnimation(1);
    waitFor([&] { return visibleSection() == "hill"; });
    engine::files::write(folder / "server" + bundlePathOf("nowhere"), makeSection("gate", "1"));
    MsgUtil::callFunc("CONNECT_SUCCESS");  // the loader tries failed files again
    waitFor([&] { return loader.hasResource(bundlePathOf("nowhere")); });
    runFrame(0.02);
    EXPECT_EQ(visibleSection(), "hill");
    EXPECT_EQ(existingSections(), "hill");
}

TEST_F(AnimationCalculusTest, aLongFrameSkipsNoEventOfASequence) {
    startWithTables(R"(
        tables.tb_animation[1].ui_event = {7, 8}
        tables.tb_animation_ui = {[7] = {show_frame = 30}, [8] = {show_frame = 60}}
    )");
    animationManager.startAnimation(1);
    waitFor([&] { return visibleSection() == "hill"; });
    runFramesFor(0.5);
    runFrame(5);
    runFrame(0.05);
    EXPECT_THAT(notifications, ElementsAre("event 7")) << "event 8 is due at the end, so it must not be sent";
}

TEST_F(AnimationCalculusTest, aSequenceShakesTheCameraAndPausesTheScenesMusic) {
    startWithTables(R"(
        tables.tb_animation_set[1] = {animations = {1}, bgm = "tune"}
        tables.tb_animation[1].soundEffect = {"bell", 30}
        tables.tb_animation[1].cam_shakes = {{15, 30, 0, 1, 0, 20}}
        local function sound(player) return {fileName = "tone", kind = 1, player_id = player, play_rate = 100, loop = 1} end
        tables.tb_music = {scene = sound(1), tune = sound(9), bell = sound(3)}
        function files(id)
            local text = ""
            AnimationCalculusManager.instance:getPreLoadRes(id):forEach(function(file)
                text = text .. file.key .. " " .. file.value .. "\n"
            end)
            return text
        end
    )");
    storeResource("/audio/tone.ab", makeTestBundle({{"tone", "audioClip", makeToneWav(400, 9)}}));
    EXPECT_EQ(call<std::string>("files", 1),
              "/audio/tone.ab 7\n/calculusTimeline/hill.ab 27\n/audio/tone.ab 7\n");
    AudioManager::init();
    AudioManager::play("scene");
    const auto isMusicPlaying = [] {
        return engine::Scenes::getInstance().collect<engine::AudioSource>()[0]->isPlaying();
    };
    waitFor(isMusicPlaying);

    animationManager.startAnimation(1);
    EXPECT_FALSE(isMusicPlaying());
    waitFor([&] { return visibleSection() == "hill" && AudioManager::isPlaying(9, "tune"); });
    const engine::Transform& pivot = Camera::main()->object().parent()->transform();
    EXPECT_NEAR(measureSecondsUntil([&] { return pivot.localPosition() != engine::Vector3(0); }), 0.5, 0.05);
    measureSecondsUntil([&] { return AudioManager::isPlaying(3, "bell"); });
    runFrame(0.05);
    EXPECT_EQ(pivot.localPosition(), engine::Vector3(0));
    animationManager.skipAnimation();
    EXPECT_TRUE(isMusicPlaying());
    EXPECT_FALSE(AudioManager::isPlaying(9, "tune"));
    EXPECT_FALSE(AudioManager::isPlaying(3, "bell"));
}

TEST_F(AnimationCalculusTest, stoppingTheTweenOfOneControlDoesntStopOthers) {
    startWithTables(R"(
        local function make()
            local control = UICreate.createLabel(UICreate.createHolon(), "", 0, 0, 100, 20, 16)
            AnimationCalculusManager.instance:doTween(control, {px = 8, alpha = 0.5, durationTime = 1, easeType = 1})
            return control
        end
        function move() stopped, other = make(), make() end
        function stop() AnimationCalculusManager.instance:killDoTween(stopped) end
        local function where(control)
            return ("%g %g"):format(control.mainContent.transform.localPosition.x, control.uiwidget.colour.a)
        end
        function places() return where(stopped) .. ", " .. where(other) end
    )");
    call("move");
    EXPECT_EQ(call<std::string>("places"), "0 1, 0 1");
    runFrame(0.5);
    EXPECT_EQ(call<std::string>("places"), "4 0.75, 4 0.75");
    call("stop");
    EXPECT_EQ(call<std::string>("places"), "8 0.5, 4 0.75");
    runFrame(0.6);
    EXPECT_EQ(call<std::string>("places"), "8 0.5, 8 0.5");
}

}  // namespace
}  // namespace client
