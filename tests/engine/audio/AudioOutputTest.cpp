#include "engine/app/Files.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Microphone.h"
#include "engine/core/Background.h"
#include "engine/scene/Scenes.h"
#include "tests/engine/app/TemporaryFolder.h"
#include "tests/engine/audio/Tones.h"
#include "tools/sound/OggFile.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <functional>
#include <thread>

namespace engine {
namespace {

/// Plays sounds to a device of SDL that writes them into a file. The device has its own thread, so these
/// tests run in real time.
class AudioOutputTest : public testing::Test {
protected:
    AudioOutputTest() {
        setenv("SDL_AUDIODRIVER", "disk", 1);
        setenv("SDL_DISKAUDIOFILE", outputPath.c_str(), 1);
        SDL_Init(SDL_INIT_EVENTS);
        source.clip(makeConstantClip(60));
        source.isLooping(true);
    }
    ~AudioOutputTest() override {
        output.close();
        background::stop();
        Scenes::getInstance().dispose();
        Asset::disposeAll();
        SDL_Quit();
    }

    /// Runs frames until `condition` is true. Returns false if that doesn't happen within a minute.
    static bool runUntil(const std::function<bool()>& condition) {
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        while (!condition() && std::chrono::steady_clock::now() < deadline) {
            Frame::getInstance().run();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        return condition();
    }
    bool hasPlayedSound() const {
        return files::exists(outputPath) &&
               files::read(outputPath).find_first_not_of('\0') != std::string::npos;
    }

    const TemporaryFolder folder;  // each test needs its own folder, since several run at the same time
    const std::string outputPath = folder / "played.raw";
    AudioOutput& output = AudioOutput::getInstance();
    AudioSource& source = SceneObject::make("speaker").add<AudioSource>();
};

TEST_F(AudioOutputTest, playbackContinuesAfterTheAudioDeviceWasLost) {
    source.play();
    output.open();
    ASSERT_TRUE(runUntil([this] { return hasPlayedSound(); }));

    files::remove(outputPath);
    SDL_Event deviceRemovedEvent{};
    deviceRemovedEvent.type = SDL_AUDIODEVICEREMOVED;
    for (deviceRemovedEvent.adevice.which = 1; deviceRemovedEvent.adevice.which < 9;
         ++deviceRemovedEvent.adevice.which)
        SDL_PushEvent(&deviceRemovedEvent);
    EXPECT_TRUE(runUntil([this] { return hasPlayedSound(); }));
    EXPECT_TRUE(source.isPlaying());

    source.isLooping(false);
    source.clip(makeConstantClip(0.1));
    source.play();
    EXPECT_TRUE(runUntil([this] { return !source.isPlaying(); }));
}

TEST_F(AudioOutputTest, playbackContinuesWhileOtherClipsAndSourcesAreDestroyed) {
    source.play();
    output.open();
    ASSERT_TRUE(runUntil([this] { return hasPlayedSound(); }));
    const std::string file = encodeOgg(sineWave(20000, 1, 44100, 440), 1, 44100);
    for (int round = 0; round < 30; ++round) {
        std::vector<Handle<AudioClip>> clips{
            AudioClip::fromBytes("ogg", file), makeConstantClip(1),
            AudioClip::makeFromCallback("fed", 2, 8000,
                                        [](std::span<float> samples) { std::ranges::fill(samples, 0.1f); })};
        std::vector<Handle<SceneObject>> speakers;
        for (std::size_t i = 0; i < 60; ++i) {
            auto& extraSource = SceneObject::make("one").add<AudioSource>();
            extraSource.clip(clips[i % clips.size()]);
            extraSource.play();
            speakers.emplace_back(extraSource.object());
        }
        Frame::getInstance().run();
        clips[1]->samples(std::vector<float>(48000, 0.2f));
        for (const Handle<AudioClip>& clip : clips) clip->destroy();
        Frame::getInstance().run();
        for (const Handle<SceneObject>& speaker : speakers) speaker->destroy();
    }
    EXPECT_TRUE(source.isPlaying());
}

TEST_F(AudioOutputTest, aMicrophoneRecordsIntoAnAudioClip) {
    const std::string speechPath = folder / "spoken.raw";
    const std::vector<float> speech(4000, 0.25f);
    files::write(speechPath, {reinterpret_cast<const char*>(speech.data()), speech.size() * sizeof(float)});
    setenv("SDL_DISKAUDIOFILEIN", speechPath.c_str(), 1);
    output.open();
    const auto devices = microphone::devices();
    ASSERT_FALSE(devices.empty());
    const AudioClip* clip = microphone::record(devices[0], 1, 8000);
    ASSERT_TRUE(clip);
    EXPECT_TRUE(runUntil([clip] { return clip->samples()[3000] == 0.25f; }));
    microphone::stop(devices[0]);
    EXPECT_EQ(clip->samples()[0], 0.25f);
    EXPECT_EQ(clip->samples()[7999], 0);
}

TEST_F(AudioOutputTest, soundsFinishPlayingWithoutAnAudioDevice) {
    setenv("SDL_AUDIODRIVER", "there is none", 1);
    output.open();
    source.isLooping(false);
    source.clip(makeConstantClip(0.1));
    source.play();
    EXPECT_TRUE(runUntil([this] { return !source.isPlaying(); }));
}

}  // namespace
}  // namespace engine
