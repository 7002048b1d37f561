#include "engine/audio/AudioClip.h"

#include "engine/audio/Sound.h"

#include <utility>

namespace engine {
AudioClip& AudioClip::make(std::string name, std::int32_t frames, std::int32_t channels,
                           std::int32_t sampleRate) {
    const auto sound = std::make_shared<Sound>(SoundFormat{frames, channels, sampleRate});
    return giveToEngine(std::make_unique<AudioClip>(std::move(name), sound));
}

AudioClip& AudioClip::makeFromCallback(std::string name, std::int32_t channels, std::int32_t sampleRate,
                                       SampleCallback sampleCallback) {
    const auto sound =
        std::make_shared<Sound>(SoundFormat{0, channels, sampleRate}, std::move(sampleCallback));
    return giveToEngine(std::make_unique<AudioClip>(std::move(name), sound));
}

AudioClip& AudioClip::fromBytes(std::string name, std::string bytes) {
    return giveToEngine(std::make_unique<AudioClip>(std::move(name), Sound::fromBytes(std::move(bytes))));
}

std::unique_ptr<Asset> AudioClip::read(AssetKind::Source source) {
    return std::make_unique<AudioClip>(source.name, Sound::fromBytes(std::move(source.bytes)));
}

AudioClip::AudioClip(std::string name, std::shared_ptr<Sound> sound)
    : Asset(std::move(name)), sound(std::move(sound)) {}

std::int32_t AudioClip::frames() const {
    return sound->format.frames;
}
std::int32_t AudioClip::channels() const {
    return sound->format.channels;
}
std::int32_t AudioClip::sampleRate() const {
    return sound->format.sampleRate;
}
float AudioClip::length() const {
    return static_cast<float>(frames()) / static_cast<float>(sampleRate());
}

void AudioClip::samples(std::span<const float> samples, std::int32_t firstFrame) {
    sound->write(firstFrame, samples);
}
std::vector<float> AudioClip::samples() const {
    return sound->allSamples();
}

void AudioClip::onDestroyed() {
    sound->removeCallback();
}

}  // namespace engine
