#include "engine/app/Clock.h"
#include "engine/audio/AudioOutput.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/Scenes.h"
#include "tools/sound/OggFile.h"

#include <AL/alc.h>
#include <AL/alext.h>
#include <benchmark/benchmark.h>

#include <cmath>
#include <vector>

// Each iteration mixes one second of sound. So a result of 30 ms means 3 % of a processor core.

namespace engine {
namespace {

constexpr double mixedSeconds = 1;
constexpr std::int32_t clipSampleRate = 44100;

std::vector<float> toneSamples(int toneNumber, std::int32_t frameCount, std::int32_t channelCount) {
    std::vector<float> samples;
    for (std::int32_t i = 0; i < frameCount * channelCount; ++i)
        samples.push_back(0.01f * std::sin(static_cast<float>(i * (toneNumber + 20)) * 0.001f));
    return samples;
}

class PlayingAudioSources {
public:
    explicit PlayingAudioSources(std::int64_t sourceCount) : sourceCount(static_cast<int>(sourceCount)) {
        Clock::getInstance().freeze();
    }
    ~PlayingAudioSources() {
        Scenes::getInstance().dispose();
        Asset::disposeAll();
    }

    template <class MakeClip>
    void play(const MakeClip& makeClip) const {
        for (int i = 0; i < sourceCount; ++i) {
            auto& source = SceneObject::make("speaker").add<AudioSource>();
            source.clip(makeClip(i));
            source.isLooping(true);
            source.play();
        }
    }

private:
    int sourceCount;
};

void mixSounds(benchmark::State& state) {
    const PlayingAudioSources sources(state.range(0));
    sources.play([](int i) -> AudioClip& {
        AudioClip& clip = AudioClip::make("tone", clipSampleRate, 1, clipSampleRate);
        clip.samples(toneSamples(i, clipSampleRate, 1));
        return clip;
    });
    for (auto _ : state) benchmark::DoNotOptimize(AudioOutput::getInstance().renderSamples(mixedSeconds));
}
BENCHMARK(mixSounds)->Arg(1)->Arg(64)->Arg(1000)->Unit(benchmark::kMillisecond);

/// For comparison: OpenAL mixes the same clips.
void mixSoundsInOpenAl(benchmark::State& state) {
    const auto openLoopbackDevice = reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(
        alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
    const auto renderSamples =
        reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
    ALCdevice* const device = openLoopbackDevice(nullptr);
    const std::vector<ALCint> contextAttributes{ALC_FORMAT_CHANNELS_SOFT,
                                                ALC_STEREO_SOFT,
                                                ALC_FORMAT_TYPE_SOFT,
                                                ALC_FLOAT_SOFT,
                                                ALC_FREQUENCY,
                                                AudioOutput::sampleRate,
                                                0};
    ALCcontext* const context = alcCreateContext(device, contextAttributes.data());
    alcMakeContextCurrent(context);
    for (int i = 0; i < state.range(0); ++i) {
        ALuint buffer = 0, source = 0;
        alGenBuffers(1, &buffer);
        const std::vector<float> samples = toneSamples(i, clipSampleRate, 1);
        alBufferData(buffer, AL_FORMAT_MONO_FLOAT32, samples.data(),
                     static_cast<ALsizei>(samples.size() * sizeof(float)), clipSampleRate);
        alGenSources(1, &source);
        alSourcei(source, AL_BUFFER, static_cast<ALint>(buffer));
        alSourcei(source, AL_LOOPING, AL_TRUE);
        alSourcePlay(source);
    }
    std::vector<float> mixedSamples(AudioOutput::sampleRate * 2);
    for (auto _ : state) renderSamples(device, mixedSamples.data(), AudioOutput::sampleRate);
    alcMakeContextCurrent(nullptr);
    alcDestroyContext(context);
    alcCloseDevice(device);
}
BENCHMARK(mixSoundsInOpenAl)->Arg(1)->Arg(64)->Unit(benchmark::kMillisecond);

/// Measures music, which is decoded while it plays.
void playMusic(benchmark::State& state) {
    const PlayingAudioSources sources(state.range(0));
    const std::string oggBytes = encodeOgg(toneSamples(0, clipSampleRate * 30, 2), 2, clipSampleRate);
    sources.play(
        [&oggBytes](int /*number*/) -> AudioClip& { return AudioClip::fromBytes("music", oggBytes); });
    for (auto _ : state) benchmark::DoNotOptimize(AudioOutput::getInstance().renderSamples(mixedSeconds));
}
BENCHMARK(playMusic)->Arg(1)->Unit(benchmark::kMillisecond);

/// Measures the time from the compressed bytes of a short sound, like a button's click, to its first samples.
void startSound(benchmark::State& state) {
    const PlayingAudioSources sources(1);
    const std::string oggBytes = encodeOgg(toneSamples(0, clipSampleRate / 4, 1), 1, clipSampleRate);
    auto& source = SceneObject::make("speaker").add<AudioSource>();
    for (auto _ : state) {
        AudioClip& clip = AudioClip::fromBytes("click", oggBytes);
        source.clip(clip);
        source.play();
        benchmark::DoNotOptimize(AudioOutput::getInstance().renderSamples(0.01));
        clip.destroy();
        Asset::freeDestroyed();
    }
}
BENCHMARK(startSound)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine
