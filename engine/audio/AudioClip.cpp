#include "engine/audio/AudioClip.h"

#include "engine/audio/Sound.h"

#include <utility>

namespace engine {
AudioClip& AudioClip::make(std::string name, std::int32_t frames, std::int32_t channels, std::int32_t rate) {
    const auto sound = std::make_shared<Sound>(SoundFormat{frames, channels, rate});
    return keep(std::make_unique<AudioClip>(std::move(name), sound));
}

AudioClip& AudioClip::fed(std::string name, std::int32_t channels, std::int32_t rate, SampleCallback feed) {
    const auto sound = std::make_shared<Sound>(SoundFormat{0, channels, rate}, std::move(feed));
    return keep(std::make_unique<AudioClip>(std::move(name), sound));
}

AudioClip& AudioClip::fromBytes(std::string name, std::string bytes) {
    return keep(std::make_unique<AudioClip>(std::move(name), Sound::fromBytes(std::move(bytes))));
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
std::int32_t AudioClip::rate() const {
    return sound->format.rate;
}
float AudioClip::length() const {
    return static_cast<float>(frames()) / static_cast<float>(rate());
}

void AudioClip::samples(std::span<const float> samples, std::int32_t firstFrame) {
    sound->write(firstFrame, samples);
}
std::vector<float> AudioClip::samples() const {
    return sound->all();
}

void AudioClip::onDestroyed() {
    sound->removeCallback();
}

}  // namespace engine
