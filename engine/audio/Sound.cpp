#include "engine/audio/Sound.h"

#include "engine/core/Error.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <utility>

namespace engine {
namespace {

/// The longest sound that is decoded as a whole, in samples: 12 seconds of stereo, 4 MB. Longer ones are
/// decoded while they play: they are music or speech, of which one plays at a time.
constexpr std::int64_t maxDecodedSamples = 1 << 20;

const SoundFormat& checkedFormat(const SoundFormat& format) {
    constexpr std::int32_t maxChannels = 8;
    constexpr std::int64_t maxSamples = std::int64_t{1} << 28;  // 1 GB
    if (format.frames >= 0 && format.channels > 0 && format.channels <= maxChannels &&
        format.sampleRate > 0 && std::int64_t{format.frames} * format.channels <= maxSamples)
        return format;
    throw ArgumentError("there can't be a sound of {} frames with {} channels, {} frames a second",
                        format.frames, format.channels, format.sampleRate);
}

}  // namespace

Sound::Sound(const SoundFormat& format)
    : format(checkedFormat(format)),
      samples(static_cast<std::size_t>(format.frames) * static_cast<std::size_t>(format.channels)) {}

Sound::Sound(const SoundFormat& format, SampleCallback sampleCallback)
    : format(checkedFormat(format)), isCallbackSound(true), sampleCallback(std::move(sampleCallback)) {}

Sound::Sound(const SoundFormat& format, SoundFile::SharedBytes compressedBytes)
    : format(checkedFormat(format)), compressedBytes(std::move(compressedBytes)) {}

std::shared_ptr<Sound> Sound::fromBytes(std::string bytes) {
    const auto file = std::make_shared<const std::string>(std::move(bytes));
    return std::shared_ptr<Sound>(new Sound(SoundFile::open(file)->format(), file));
}

std::unique_ptr<SoundFile> Sound::load() {
    const std::lock_guard lock(mutex);
    if (!compressedBytes) return nullptr;
    if (std::int64_t{format.frames} * format.channels > maxDecodedSamples)
        return SoundFile::open(compressedBytes);
    decode();
    return nullptr;
}

void Sound::decode() {
    if (!compressedBytes) return;
    const auto decoder = SoundFile::open(compressedBytes);
    samples.resize(static_cast<std::size_t>(format.frames) * static_cast<std::size_t>(format.channels));
    decoder->read(0, samples);
    compressedBytes = nullptr;
}

void Sound::write(std::int32_t firstFrame, std::span<const float> newSamples) {
    const std::lock_guard lock(mutex);
    decode();
    if (firstFrame < 0 || firstFrame >= format.frames) return;
    const std::size_t firstSample =
        static_cast<std::size_t>(firstFrame) * static_cast<std::size_t>(format.channels);
    std::ranges::copy(newSamples.first(std::min(newSamples.size(), samples.size() - firstSample)),
                      samples.begin() + static_cast<std::ptrdiff_t>(firstSample));
}

void Sound::read(std::int32_t firstFrame, std::span<float> target) {
    const std::lock_guard lock(mutex);
    const std::size_t firstSample =
        static_cast<std::size_t>(firstFrame) * static_cast<std::size_t>(format.channels);
    const std::size_t count =
        firstSample < samples.size() ? std::min(target.size(), samples.size() - firstSample) : 0;
    std::copy_n(samples.data() + (count ? firstSample : 0), count, target.begin());
    std::ranges::fill(target.subspan(count), 0.0f);
}

std::vector<float> Sound::allSamples() {
    const std::lock_guard lock(mutex);
    decode();
    return samples;
}

void Sound::readFromCallback(std::span<float> target) {
    const std::lock_guard lock(mutex);
    std::ranges::fill(target, 0.0f);
    if (sampleCallback) runGuarded("sound made by code", [&] { sampleCallback(target); });
}

void Sound::removeCallback() {
    SampleCallback removedCallback;  // destroyed after the unlock, because its destructor may run any code
    const std::lock_guard lock(mutex);
    sampleCallback.swap(removedCallback);
}

}  // namespace engine
