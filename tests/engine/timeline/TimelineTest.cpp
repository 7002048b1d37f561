#include "engine/animation/AnimationClasses.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Class.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/scene/Scenes.h"
#include "engine/timeline/ClipBehaviour.h"
#include "engine/timeline/TimelineClasses.h"
#include "engine/timeline/TimelinePlayer.h"
#include "tests/engine/animation/TestAssets.h"
#include "tests/engine/audio/Tones.h"

#include <gmock/gmock.h>

#include <functional>
#include <limits>
#include <map>
#include <utility>

namespace engine {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// The callbacks that the clips have received, like "b stops 1/2" for clip "b", which stops after 1 of its 2
/// seconds.
std::vector<std::string> recordedCalls;
/// Functions that run once, during a callback. The one at "b stops" runs when clip "b" stops.
std::map<std::string, std::function<void()>> callbackActions;

class RecordingBehaviour final : public ClipBehaviour {
public:
    explicit RecordingBehaviour(std::string clipName) : clipName(std::move(clipName)) {}

    void onTimelineStarted() override { recordCall("begins"); }
    void onTimelineStopped() override { recordCall("ends"); }
    void onCreated() override { recordCall("is made"); }
    void onDestroyed() override { recordCall("is gone"); }
    void onStarted(const ClipTime& clip) override { recordCall("starts", clip); }
    void onStopped(const ClipTime& clip) override { recordCall("stops", clip); }
    void onBeforeFrame(const ClipTime& clip) override { recordCall("prepares", clip); }
    void onFrame(const ClipTime& clip) override { recordCall("plays", clip); }

private:
    void recordCall(const std::string& callbackName) {
        recordedCalls.push_back(clipName + " " + callbackName);
        runAction(callbackName);
    }
    void recordCall(const std::string& callbackName, const ClipTime& clip) {
        EXPECT_EQ(clip.weight, 1);
        recordedCalls.push_back(
            fmt::format("{} {} {:.6g}/{:.6g}", clipName, callbackName, clip.time, clip.duration));
        runAction(callbackName);
    }
    void runAction(const std::string& callbackName) const {
        if (const auto action = std::exchange(callbackActions[clipName + " " + callbackName], nullptr))
            action();
    }

    std::string clipName;
};

class SpokenLine final : public CustomClip {
public:
    std::string text;

    std::shared_ptr<ClipBehaviour> makeBehaviour(TimelinePlayer&) override {
        return make<RecordingBehaviour>(text);
    }
};

class TimelineTest : StoppedClock, public testing::Test {
protected:
    TimelineTest() {
        registerAnimationClasses();
        registerTimelineClasses();
        describe<SpokenLine>("Line").field<&SpokenLine::text>("text");
        logListenerKey = log::startListening([this](const LogLine& line) { loggedText += line.text + "\n"; });
    }
    ~TimelineTest() override {
        log::stopListening(logListenerKey);
        callbackActions.clear();
        Clock::getInstance().timeScale(1);
        Scenes::getInstance().dispose();
        Asset::disposeAll();
    }

    /// Makes a timeline with one track of spoken lines. The list is JSON, with [text, start, duration] for
    /// each line.
    Timeline& makeTimeline(const std::string& linesJson) {
        const Json parsedLines = Json::read(linesJson);
        std::string clips;
        for (const Json& line : parsedLines.list())
            clips += fmt::format(R"({}{{"class": "Line", "text": {}, "start": {}, "duration": {}}})",
                                 clips.empty() ? "" : ",", line[0].write(), line[1].write(), line[2].write());
        return assets.add<Timeline>("lines", R"({"tracks": [{"name": "talk", "clips": [)" + clips + "]}]}");
    }
    void play(Timeline& timeline) {
        player->timeline(timeline);
        player->play();
        runFrame(0.125);
    }
    static std::vector<std::string> takeRecordedCalls() { return std::exchange(recordedCalls, {}); }

    TestAssets assets;
    SceneObject& stage = SceneObject::make("stage");
    Handle<TimelinePlayer> player = stage.add<TimelinePlayer>();
    std::string loggedText;
    int logListenerKey = 0;
};

TEST_F(TimelineTest, aTimelineCallsItsClipsInOrderWithExactTimes) {
    player->timeline(makeTimeline(R"([["a", 0, 0.5], ["b", 0.5, 1], ["c", 0.25, 1]])"));
    player->play();
    EXPECT_THAT(takeRecordedCalls(),
                ElementsAre("a is made", "b is made", "c is made", "a begins", "b begins", "c begins"));
    runFrame(0.25);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("a starts 0/0.5", "a prepares 0/0.5", "a plays 0/0.5"));
    runFrame(0.375);
    EXPECT_THAT(takeRecordedCalls(),
                ElementsAre("c starts 0.125/1", "a prepares 0.375/0.5", "c prepares 0.125/1",
                            "a plays 0.375/0.5", "c plays 0.125/1"));
    runFrame(0.25);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("a stops 0.5/0.5", "b starts 0.125/1", "b prepares 0.125/1",
                                                 "c prepares 0.375/1", "b plays 0.125/1", "c plays 0.375/1"));
    Clock::getInstance().timeScale(0);
    runFrame(1);
    EXPECT_THAT(takeRecordedCalls(), IsEmpty()) << "clips should get no callbacks while the time scale is 0";
    EXPECT_DOUBLE_EQ(player->time(), 0.625);
}

TEST_F(TimelineTest, aLongFrameDoesntSkipClipsOrPausesOfATimeline) {
    Timeline& timeline =
        makeTimeline(R"([["a", 0, 1], ["b", 1, 0.25], ["c", 1.25, 1], ["end", 2.25, 0.25]])");
    play(timeline);
    takeRecordedCalls();
    runFrame(60);
    EXPECT_THAT(takeRecordedCalls(),
                ElementsAre("a stops 1/1", "b starts 0.25/0.25", "b prepares 0.25/0.25", "b plays 0.25/0.25",
                            "b stops 0.25/0.25", "c starts 1/1", "c prepares 1/1", "c plays 1/1",
                            "c stops 1/1", "end starts 0.25/0.25", "end prepares 0.25/0.25",
                            "end plays 0.25/0.25", "end stops 0.25/0.25", "a ends", "b ends", "c ends",
                            "end ends", "a is gone", "b is gone", "c is gone", "end is gone"));

    play(timeline);
    callbackActions["b stops"] = [&] { player->pause(); };
    runFrame(60);
    takeRecordedCalls();
    EXPECT_EQ(player->time(), 1.25) << "the timeline should pause at the end of clip b";
    runFrame(1);
    player->resume();
    EXPECT_THAT(takeRecordedCalls(), IsEmpty());
    runFrame(0.25);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("c starts 0.25/1", "c prepares 0.25/1", "c plays 0.25/1"));

    callbackActions["c stops"] = [&] { player->stop(); };
    runFrame(60);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("c stops 1/1", "a ends", "b ends", "c ends", "end ends",
                                                 "a is gone", "b is gone", "c is gone", "end is gone"));
}

TEST_F(TimelineTest, aPausedTimelineContinuesWithTheSameClips) {
    play(makeTimeline(R"([["a", 0, 1], ["b", 0, 2]])"));
    runFrame(0.5);
    takeRecordedCalls();
    player->play();
    player->resume();
    EXPECT_THAT(takeRecordedCalls(), IsEmpty());
    player->pause();
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("a stops 0.5/1", "b stops 0.5/2"));
    player->pause();
    runFrame(1);
    stage.shown(false);
    stage.shown(true);
    runFrame(1);
    EXPECT_THAT(takeRecordedCalls(), IsEmpty());
    player->play();
    runFrame(0.25);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("a starts 0.75/1", "b starts 0.75/2", "a prepares 0.75/1",
                                                 "b prepares 0.75/2", "a plays 0.75/1", "b plays 0.75/2"));
    player->stop();
    takeRecordedCalls();
    player->stop();
    player->pause();
    player->resume();  // does nothing after stop()
    runFrame(1);
    EXPECT_THAT(takeRecordedCalls(), IsEmpty());
}

TEST_F(TimelineTest, jumpingInATimelineSkipsTheClipsInBetween) {
    play(makeTimeline(R"([["a", 0, 1], ["b", 1, 1], ["c", 2, 1], ["d", 0, 4]])"));
    takeRecordedCalls();
    player->time(2.1);
    EXPECT_EQ(player->time(), 2.1);
    EXPECT_THAT(takeRecordedCalls(), IsEmpty());
    runFrame(0.5);
    EXPECT_DOUBLE_EQ(player->time(), 2.6);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("a stops 2.1/1", "c starts 0.6/1", "c prepares 0.6/1",
                                                 "d prepares 2.6/4", "c plays 0.6/1", "d plays 2.6/4"));

    // This is how the game skips a spoken line of a cut-scene: the timeline jumps to the end of that line and
    // pauses.
    player->time(3);
    player->pause();
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("c stops 1/1", "d stops 3/4"));
    player->resume();
    runFrame(0.25);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("d starts 3.25/4", "d prepares 3.25/4", "d plays 3.25/4"));

    callbackActions["d prepares"] = [&] { player->time(1); };
    runFrame(0.25);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("d prepares 3.5/4", "d plays 3.5/4"))
        << "a jump during a callback should only take effect in the next frame";
    runFrame(0.25);
    EXPECT_THAT(takeRecordedCalls(), ElementsAre("b starts 0.25/1", "b prepares 0.25/1", "d prepares 1.25/4",
                                                 "b plays 0.25/1", "d plays 1.25/4"));
    player->time(std::numeric_limits<double>::quiet_NaN());
    EXPECT_DOUBLE_EQ(player->time(), 1.25);
}

TEST_F(TimelineTest, aTimelineCanHoldItsLastFrame) {
    player->holdsEnd = true;
    play(makeTimeline(R"([["a", 0, 1], ["b", 0.5, 0.5]])"));
    runFrame(0.75);
    takeRecordedCalls();
    runFrame(1);
    runFrame(1);
    EXPECT_THAT(takeRecordedCalls(),
                ElementsAre("a prepares 1/1", "b prepares 0.5/0.5", "a plays 1/1", "b plays 0.5/0.5"));
    EXPECT_EQ(player->time(), player->duration());
    player->timeline(player->timeline());
    EXPECT_THAT(takeRecordedCalls(),
                ElementsAre("a stops 1/1", "b stops 0.5/0.5", "a ends", "b ends", "a is gone", "b is gone"));
    EXPECT_EQ(player->time(), 0) << "setting the same timeline again should rewind it";

    play(makeTimeline(R"([["a", 0, 1], ["end", 0.75, 0.25]])"));
    player->time(1);
    player->pause();
    takeRecordedCalls();
    player->resume();
    runFrame(0.25);
    EXPECT_THAT(takeRecordedCalls(), Contains("end plays 0.25/0.25"))
        << "the last clip should be played even after a jump to its end";
}

TEST_F(TimelineTest, clipCallbacksMayStopOrDestroyTheTimeline) {
    Timeline* timeline = nullptr;
    const std::map<std::string, std::function<void()>> actions{
        {"stop", [&] { player->stop(); }},
        {"stop and play", [&] { player->stop(), player->play(); }},
        {"pause", [&] { player->pause(); }},
        {"pause and resume", [&] { player->pause(), player->resume(); }},
        {"begin another", [&] { player->timeline(makeTimeline(R"([["other", 0, 1]])")), player->play(); }},
        {"jump", [&] { player->time(0.9); }},
        {"hide", [&] { player->object().shown(false); }},
        {"destroy", [&] { player->object().destroy(); }},
        {"destroy now", [&] { player->object().destroyNow(); }},
        {"unload", [&] { timeline->destroy(); }}};
    for (const std::string callbackName :
         {"is made", "begins", "starts", "prepares", "plays", "stops", "ends", "is gone"})
        for (const auto& [name, action] : actions) {
            SCOPED_TRACE(name + " when clip b " + callbackName);
            takeRecordedCalls();
            player = SceneObject::make("stage").add<TimelinePlayer>();
            timeline = &makeTimeline(R"([["a", 0, 1], ["b", 0.25, 0.5], ["c", 0, 1], ["d", 0.75, 1]])");
            callbackActions["b " + callbackName] = [&, actionCopy = action] {
                if (player) actionCopy();
            };
            play(*timeline);
            for (int i = 0; i < 8; ++i) runFrame(0.25);
            if (player) player->object().destroy();
            runFrame(0.25);

            std::map<std::string, int> unfinishedCounts;
            for (const std::string& line : takeRecordedCalls()) {
                const std::string clipName = line.substr(0, line.find(' '));
                if (line.find("is made") != line.npos) ++unfinishedCounts[clipName + " lives"];
                if (line.find("is gone") != line.npos) --unfinishedCounts[clipName + " lives"];
                if (line.find("starts") != line.npos) ++unfinishedCounts[clipName + " plays"];
                if (line.find("stops") != line.npos) --unfinishedCounts[clipName + " plays"];
                for (const auto& [state, count] : unfinishedCounts)
                    EXPECT_GE(count, 0) << state << ": " << line;
            }
            for (const auto& [state, count] : unfinishedCounts) EXPECT_EQ(count, 0) << state;
            callbackActions.clear();
        }
    EXPECT_EQ(loggedText, "");
}

/// Records the height of its object in each frame, after the updates, animators and timelines.
class HeightRecorder : public Component {
public:
    float height = 0;

protected:
    void onLateUpdate() override { height = transform().localPosition().y; }
};

TEST_F(TimelineTest, aTimelineMovesAndShowsTheObjectsBoundToIt) {
    assets.add<AnimationClip>("rest", R"({"length": 1, "objects": {"": {"position": [[0, [0, -5, 0]]]}}})");
    assets.add<AnimationClip>(
        "rise", R"({"length": 1, "objects": {"": {"position": [[0, [0, 0, 0]], [1, [0, 8, 0]]]}}})");
    assets.add<AnimationClip>("turn", R"({"length": 1, "objects": {"": {"scale": [[0, [2, 2, 2]]]}}})");
    Timeline& timeline = assets.add<Timeline>("gate", R"({"tracks": [
        {"name": "gate", "kind": "animation", "clips": [{"clip": "rise"}, {"clip": "turn", "duration": 2}]},
        {"name": "lamp", "kind": "shown", "clips": [{"start": 0.25, "duration": 0.5}, {"start": 2, "duration": 1}]}]})");
    SceneObject& gate = SceneObject::make("gate");
    SceneObject& lamp = SceneObject::make("lamp");
    HeightRecorder& heightRecorder = gate.add<HeightRecorder>();
    player->timeline(timeline);
    player->bind(timeline.outputs[0].source, gate.transform());
    player->bind(timeline.outputs[1].source, lamp);
    player->play();
    runFrame(0.1);
    EXPECT_FALSE(lamp.shown());
    runFrame(0.5);
    EXPECT_FLOAT_EQ(heightRecorder.height, 4);
    EXPECT_TRUE(lamp.shown());
    player->time(1.5);  // past the end of the clip "rise"
    runFrame(0.1);
    EXPECT_EQ(heightRecorder.height, 8);
    EXPECT_FALSE(lamp.shown());
    gate.transform().localPosition({0, 1, 0});
    runFrame(0.1);
    EXPECT_EQ(heightRecorder.height, 1) << "the object can be moved again after the end of its clip";
    runFrame(9);
    EXPECT_EQ(gate.transform().localScale(), Vector3(2));
    EXPECT_TRUE(lamp.shown());

    // The timeline overrides a clip player that moves the same object, also while the timeline is paused.
    ClipPlayer& clipPlayer = gate.add<ClipPlayer>();
    clipPlayer.states = {
        {.clip = dynamic_cast<AnimationClip*>(assets.find("rest", [](Tracked&) { return true; }))}};
    clipPlayer.play("rest");
    player->play();
    runFrame(0.1);
    runFrame(0.5);
    EXPECT_FLOAT_EQ(heightRecorder.height, 4);
    player->pause();
    runFrame(0.5);
    EXPECT_FLOAT_EQ(heightRecorder.height, 4);
    player->stop();
    runFrame(0.5);
    EXPECT_EQ(heightRecorder.height, -5);
}

TEST_F(TimelineTest, aKeyframeAtTheEndOfAnAnimationIsApplied) {
    assets.add<AnimationClip>(
        "open",
        R"({"length": 0.8333333, "objects": {"": {"shown": [[0, true], [0.8333333, true], [0.8333333, false]]}}})");
    Timeline& timeline = assets.add<Timeline>(
        "gate", R"({"tracks": [{"name": "gate", "kind": "animation", "clips": [{"clip": "open"}]}]})");
    SceneObject& gate = SceneObject::make("gate");
    player->bind(timeline.outputs[0].source, gate);
    play(timeline);
    runFrame(1);
    EXPECT_FALSE(gate.shown());
}

TEST_F(TimelineTest, consecutiveClipsOnFrameBoundariesDontOverlap) {
    for (const double rate : {24, 30, 60})
        for (int startFrame = 1; startFrame < 200; ++startFrame)
            for (int length = 1; length < 50; ++length) {
                const TimelineTrack::Clip clip{
                    .name = "", .unroundedStart = startFrame / rate, .duration = length / rate, .asset = {}};
                const TimelineTrack::Clip nextClip{
                    .name = "", .unroundedStart = (startFrame + length) / rate, .duration = 1, .asset = {}};
                ASSERT_EQ(clip.end(), nextClip.start())
                    << startFrame << " frames before the clip, which lasts " << length << " frames";
            }
}

TEST_F(TimelineTest, soundsOfATimelineCanBeReplacedAndStopDuringItsPause) {
    makeConstantClip(1, 0.5f).name("low");
    AudioClip& replacementSound = makeConstantClip(1, 0.25f);
    Timeline& timeline =
        assets.add<Timeline>("bells", R"({"tracks": [{"name": "bells", "kind": "audio", "clips": [
        {"name": "first", "clip": "low"}, {"name": "second", "clip": "low", "duration": 0.5}]}]})");
    const auto* track = dynamic_cast<TimelineTrack*>(timeline.outputs[0].source.get());
    ASSERT_EQ(track->kind, TimelineTrack::Kind::audio);
    EXPECT_EQ(track->clips[1].start(), 1);
    dynamic_cast<AudioClipAsset&>(*track->clips[1].asset).sound = replacementSound;

    const auto level = [] { return sampleAt(AudioOutput::getInstance().renderSamples(0.02), 0.019); };
    play(timeline);
    EXPECT_FLOAT_EQ(level(), 0.5f);
    player->pause();
    runFrame(5);
    EXPECT_EQ(level(), 0);
    player->resume();
    runFrame(0.25);
    EXPECT_FLOAT_EQ(level(), 0.5f);
    player->time(1.25);
    runFrame(0.125);
    EXPECT_FLOAT_EQ(level(), 0.25f);
    player->stop();
    runFrame(0.25);
    EXPECT_EQ(level(), 0);
    EXPECT_FALSE(stage.get<AudioSource>()) << "the AudioSource that the timeline added should be gone";

    auto& speaker = SceneObject::make("speaker").add<AudioSource>();
    player->bind(timeline.outputs[0].source, speaker.object());
    player->holdsEnd = true;
    play(timeline);
    EXPECT_TRUE(speaker.isPlaying());
    runFrame(5);
    speaker.clip(makeConstantClip(9, 0.125f));
    speaker.play();
    player->stop();
    runFrame(0.25);
    EXPECT_FLOAT_EQ(level(), 0.125f) << "stopping the timeline shouldn't stop a sound that was started later";
}

TEST_F(TimelineTest, faultyTracksAndClipsInATimelineFileAreSkipped) {
    assets.add<AnimationClip>("rise", R"({"length": 1, "objects": {"": {"position": [[0, [0, 3, 0]]]}}})");
    Asset::giveToEngine(std::make_unique<TimelineSignals>("marks"));
    Timeline& timeline = assets.add<Timeline>("gate", R"({"tracks": [
        {"name": "marks", "source": "marks"},
        {"name": "gate", "kind": "animation", "clips": [{"clip": "rise", "start": 0.5}, {"clip": "nowhere"}]},
        {"name": "odd", "kind": "smell"},
        {"name": "talk", "clips": [{"name": "one", "class": "Line", "text": "Hm?", "duration": 2},
            {"class": "Camera", "duration": 1}, {"class": "Line", "duration": 0}, {"class": "Line", "start": "x"},
            {"name": "two", "class": "Line", "duration": 0.25, "words": 1}]}]})");
    EXPECT_THAT(loggedText, HasSubstr("timeline 'gate', track 'gate', clip ''"));
    EXPECT_THAT(loggedText, HasSubstr("there is no kind \"smell\""));
    EXPECT_THAT(loggedText, HasSubstr("there is no clip \"Camera\""));
    ASSERT_EQ(timeline.outputs.size(), 3u);
    EXPECT_EQ(timeline.outputs[0].source->isDestroyed(), false);
    EXPECT_FALSE(dynamic_cast<TimelineTrack*>(timeline.outputs[0].source.get()));
    const auto& talkClips = dynamic_cast<TimelineTrack&>(*timeline.outputs[2].source).clips;
    ASSERT_EQ(talkClips.size(), 2u);
    EXPECT_EQ(talkClips[1].name, "two");
    EXPECT_EQ(talkClips[1].start(), 2);
    EXPECT_EQ(timeline.duration(), 2.25);

    SceneObject& sectionTemplate = Scenes::getInstance().loadTemplate(Json::read(R"({
        "name": "section", "components": [{"class": "TimelinePlayer", "timeline": "gate", "holdsEnd": true,
            "bindings": [{"track": "gate", "object": "section/gate"}]}],
        "children": [{"name": "gate"}]})"),
                                                                      assets);
    SceneObject& section = sectionTemplate.copy();
    for (int i = 0; i < 3; ++i) runFrame(0.5);
    EXPECT_EQ(section.find("gate")->transform().localPosition().y, 3);
    EXPECT_EQ(sectionTemplate.find("gate")->transform().localPosition().y, 0);
    timeline.destroy();
    runFrame(1);
    EXPECT_EQ(section.get<TimelinePlayer>()->duration(), 0);
}

}  // namespace
}  // namespace engine
