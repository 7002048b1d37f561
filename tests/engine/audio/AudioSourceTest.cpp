#include "engine/app/Files.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Microphone.h"
#include "engine/scene/Scenes.h"
#include "tests/engine/app/TemporaryFolder.h"
#include "tests/engine/audio/Tones.h"
#include "tools/sound/OggFile.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

class AudioSourceTest : StoppedClock, public testing::Test {
protected:
    ~AudioSourceTest() override {
        Scenes::getInstance().dispose();
        Asset::disposeAll();
    }

    std::vector<float> renderSamples(double seconds) { return output.renderSamples(seconds); }

    AudioOutput& output = AudioOutput::getInstance();
    AudioSource& source = SceneObject::make("speaker").add<AudioSource>();
};

TEST_F(AudioSourceTest, aSourcePlaysItsWholeClipAfterTheDelay) {
    source.clip(makeConstantClip(0.2));
    source.volume(0.5f);
    source.play(0.1f);
    EXPECT_TRUE(source.isPlaying());
    const auto mix = renderSamples(0.4);
    EXPECT_EQ(sampleAt(mix, 0.0999), 0);
    EXPECT_FLOAT_EQ(sampleAt(mix, 0.1001), 0.25f);
    EXPECT_FLOAT_EQ(sampleAt(mix, 0.2999), 0.25f);
    EXPECT_EQ(sampleAt(mix, 0.301), 0);
    EXPECT_FALSE(source.isPlaying());
}

TEST_F(AudioSourceTest, playbackFollowsRealTimeWithoutAnAudioDevice) {
    source.clip(makeConstantClip(1));
    source.play(0.5f);
    runFrame(1.4);
    EXPECT_TRUE(source.isPlaying());
    Clock::getInstance().timeScale(0);  // the game time stops, but sounds continue
    runFrame(0.2);
    EXPECT_FALSE(source.isPlaying());

    source.isLooping(true);
    source.isMute(true);
    source.play();
    runFrame(100000.25);
    EXPECT_TRUE(source.isPlaying());
    source.isLooping(false);
    runFrame(0.5);
    EXPECT_TRUE(source.isPlaying());
    runFrame(0.5);
    EXPECT_FALSE(source.isPlaying());
}

TEST_F(AudioSourceTest, aPausedSourceIsSilentAndResumesWhereItStopped) {
    source.clip(makeConstantClip(0.2));
    source.play(0.1f);
    source.pause();
    EXPECT_FALSE(source.isPlaying());
    EXPECT_EQ(peakLevel(renderSamples(1)), 0);
    source.resume();
    source.resume();
    const auto mix = renderSamples(0.15);
    EXPECT_EQ(sampleAt(mix, 0.09), 0);
    EXPECT_FLOAT_EQ(sampleAt(mix, 0.11), 0.5f);
    source.pause();
    renderSamples(0.01);  // the sound fades out first
    EXPECT_EQ(peakLevel(renderSamples(1)), 0);
    source.resume();
    EXPECT_FLOAT_EQ(sampleAt(renderSamples(0.1), 0.05), 0.5f);
    EXPECT_TRUE(source.isPlaying());
    renderSamples(0.1);
    EXPECT_FALSE(source.isPlaying());
    source.resume();
    EXPECT_FALSE(source.isPlaying());
}

TEST_F(AudioSourceTest, changingTheVolumeOrPausingMakesNoClickingSound) {
    source.clip(makeConstantClip(9, 1));
    source.play();
    renderSamples(0.1);
    const auto largestSampleDifference = [this] {
        const auto mix = renderSamples(0.05);
        float largestDifference = 0;
        for (std::size_t i = 2; i < mix.size(); ++i)
            largestDifference = std::max(largestDifference, std::abs(mix[i] - mix[i - 2]));
        return largestDifference;
    };
    source.volume(0.1f);
    EXPECT_LT(largestSampleDifference(), 0.01f);
    source.isMute(true);
    EXPECT_LT(largestSampleDifference(), 0.01f);
    source.isMute(false);
    source.volume(1);
    EXPECT_LT(largestSampleDifference(), 0.01f);
    source.pause();
    EXPECT_LT(largestSampleDifference(), 0.01f);
    source.resume();
    EXPECT_LT(largestSampleDifference(), 0.01f);
    source.stop();
    EXPECT_LT(largestSampleDifference(), 0.01f);
    EXPECT_EQ(peakLevel(renderSamples(0.1)), 0);
}

/// Counts how often the samples rise through 0, which they do once in each period of a tone.
int countPeriods(const std::vector<float>& mix) {
    int count = 0;
    for (std::size_t i = 2; i < mix.size(); i += 2) count += mix[i - 2] <= 0 && mix[i] > 0;
    return count;
}

TEST_F(AudioSourceTest, theSampleRateOfAClipDoesntChangeItsPitch) {
    for (const std::int32_t sampleRate : {8000, 44100, 48000, 96000}) {
        AudioClip& clip = AudioClip::make("tone", sampleRate, 1, sampleRate);
        clip.samples(sineWave(sampleRate, 1, sampleRate, 440));
        source.clip(clip);
        source.play();
        EXPECT_NEAR(countPeriods(renderSamples(0.5)), 220, 1) << sampleRate;
        source.pitch(2);
        EXPECT_NEAR(countPeriods(renderSamples(0.2)), 176, 1) << sampleRate;
        renderSamples(0.06);
        EXPECT_FALSE(source.isPlaying()) << "a clip at double speed must end sooner";
        source.pitch(1);
    }
}

TEST_F(AudioSourceTest, aLoopingClipRepeatsWithoutAGap) {
    // Each clip contains only whole periods of its tone, so its end fits its beginning. The short clip is
    // decoded before it plays, and the long one during playback.
    for (const int seconds : {1, 30}) {
        const std::int32_t frames = 44100 * seconds;
        source.clip(AudioClip::fromBytes("loop", encodeOgg(sineWave(frames, 1, 44100, 10), 1, 44100)));
        source.isLooping(true);
        source.play();
        renderSamples(seconds - 0.1);
        const auto mix = renderSamples(0.2);
        EXPECT_NEAR(countPeriods(mix), 2, 1);
        for (std::size_t i = 2; i < mix.size(); ++i) ASSERT_NEAR(mix[i], mix[i - 2], 0.02f) << i;
        EXPECT_GT(peakLevel(mix), 0.45f);
    }
}

TEST_F(AudioSourceTest, aSourceIsSilentWhileHiddenOrWithoutItsClip) {
    const auto clip = Handle(makeConstantClip(9));
    source.clip(clip);
    source.play();
    renderSamples(0.1);
    clip->destroy();
    EXPECT_FALSE(source.isPlaying());
    renderSamples(0.01);
    EXPECT_EQ(peakLevel(renderSamples(0.1)), 0);

    source.clip(makeConstantClip(9));
    source.play();
    source.object().shown(false);
    renderSamples(0.1);
    EXPECT_EQ(peakLevel(renderSamples(0.1)), 0);
    EXPECT_TRUE(source.isPlaying());
    source.object().shown(true);
    renderSamples(0.1);
    EXPECT_GT(peakLevel(renderSamples(0.1)), 0.4f)
        << "the sound doesn't continue after its object was hidden and shown again";
    source.object().destroy();
    renderSamples(0.01);
    EXPECT_EQ(peakLevel(renderSamples(0.1)), 0);
}

TEST_F(AudioSourceTest, aClipPlaysSamplesFromACallbackUntilItIsDestroyed) {
    int requestedFrameCount = 0;
    AudioClip& clip = AudioClip::makeFromCallback(
        "video", 2, AudioOutput::sampleRate, [&requestedFrameCount](std::span<float> samples) {
            requestedFrameCount += static_cast<int>(samples.size() / 2);
            std::ranges::fill(samples, 0.25f);
        });
    source.clip(clip);
    source.play();
    EXPECT_FLOAT_EQ(sampleAt(renderSamples(0.5), 0.3, StereoChannel::right), 0.25f);
    EXPECT_NEAR(requestedFrameCount, 24000, 10);
    // The clip requests samples even while nothing is heard, or the sound of a video would fall behind its
    // picture.
    runFrame(0.5);
    EXPECT_NEAR(requestedFrameCount, 48000, 10);
    clip.destroy();
    const int frameCountAtDestruction = requestedFrameCount;
    renderSamples(0.5);
    EXPECT_EQ(requestedFrameCount, frameCountAtDestruction);
}

TEST_F(AudioSourceTest, aSourceIsHeardFromItsPositionInTheScene) {
    SceneObject& modelCamera = SceneObject::make("model camera");
    modelCamera.add<AudioListener>();
    modelCamera.transform().localPosition({0, 0, -1000});
    SceneObject& camera = SceneObject::make("Main Camera");
    camera.add<AudioListener>();
    source.clip(makeConstantClip(99));
    source.play();
    source.object().transform().localPosition({50, 0, 0});
    EXPECT_FLOAT_EQ(sampleAt(renderSamples(0.1), 0.05, StereoChannel::left), 0.5f)
        << "a source without a roll-off must be equally loud on both sides";

    source.fadesWithDistance(10, 110);
    const auto currentLevel = [this](StereoChannel channel) {
        renderSamples(0.01);
        return sampleAt(renderSamples(0.01), 0.005, channel);
    };
    EXPECT_NEAR(currentLevel(StereoChannel::right), 0.3f, 0.001f);
    EXPECT_LT(currentLevel(StereoChannel::left), 0.15f);
    camera.transform().localEuler({0, 180, 0});
    EXPECT_NEAR(currentLevel(StereoChannel::left), 0.3f, 0.001f);
    source.object().transform().localPosition({0, 9, 0});
    EXPECT_NEAR(currentLevel(StereoChannel::left), 0.5f, 0.001f);
    EXPECT_NEAR(currentLevel(StereoChannel::right), 0.5f, 0.001f);
    source.object().transform().localPosition({0, 0, 110});
    EXPECT_EQ(currentLevel(StereoChannel::left), 0);
}

TEST_F(AudioSourceTest, manyLoudSoundsTogetherAreMadeQuieter) {
    AudioClip& clip = AudioClip::make("tone", 48000, 1, 48000);
    clip.samples(sineWave(48000, 1, 48000, 440));
    for (int i = 0; i < 1000; ++i) {
        auto& loudSource = SceneObject::make("one").add<AudioSource>();
        loudSource.clip(clip);
        loudSource.play();
    }
    const auto mix = renderSamples(0.5);
    EXPECT_LE(peakLevel(mix), 1);
    // If the mix were simply clipped, most of its samples would lie at the limit.
    const auto samplesNearLimit =
        std::ranges::count_if(mix, [](float sample) { return std::abs(sample) > 0.99f; });
    EXPECT_LT(static_cast<double>(samplesNearLimit) / static_cast<double>(mix.size()), 0.15);
    runFrame(1);
    source.clip(makeConstantClip(1));
    source.play();
    renderSamples(0.01);
    renderSamples(3);
    source.play();
    EXPECT_NEAR(sampleAt(renderSamples(0.1), 0.05), 0.5f, 0.01f)
        << "a single sound doesn't get its full volume back after the loud ones";
}

TEST_F(AudioSourceTest, theAudioOutputIsRecordedToAWavFile) {
    const TemporaryFolder folder;
    const std::string path = folder / "mix.wav";
    output.startRecording(path);
    source.clip(makeConstantClip(0.5));
    source.play();
    for (int i = 0; i < 10; ++i) runFrame(0.1);
    output.stopRecording();
    const AudioClip& recordedClip = AudioClip::fromBytes("written", files::read(path));
    EXPECT_EQ(recordedClip.frames(), AudioOutput::sampleRate);
    const std::vector<float> mix = recordedClip.samples();
    EXPECT_NEAR(sampleAt(mix, 0.45), 0.5f, 0.001f);
    EXPECT_EQ(sampleAt(mix, 0.55), 0);
}

TEST_F(AudioSourceTest, aSoundFileCanReplaceTheMicrophone) {
    EXPECT_TRUE(microphone::devices().empty());
    EXPECT_EQ(microphone::record("none", 1, 8000), nullptr);
    microphone::stop("none");

    const TemporaryFolder folder;
    const std::string path = folder / "speech.wav";
    output.startRecording(path);
    source.clip(makeConstantClip(1, 0.25f));
    source.play();
    renderSamples(1);
    output.stopRecording();

    microphone::useFileAsMicrophone(path);
    ASSERT_EQ(microphone::devices(), std::vector<std::string>{"speech"});
    AudioClip& clip = *microphone::record("speech", 30, 8000);
    EXPECT_EQ(clip.frames(), 240000);
    EXPECT_EQ(clip.channels(), 1);
    runFrame(0.5);
    EXPECT_NEAR(clip.samples()[3900], 0.25f, 0.01f);
    EXPECT_EQ(clip.samples()[4100], 0);
    const auto clipHandle = Handle(clip);
    clip.destroy();
    runFrame(0.5);
    EXPECT_FALSE(clipHandle);
    microphone::stop("speech");
    microphone::useFileAsMicrophone("");
}

}  // namespace
}  // namespace engine
