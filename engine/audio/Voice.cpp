#include "engine/audio/Voice.h"

#include "engine/core/Log.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {
namespace {

constexpr std::uint64_t oneFrame = std::uint64_t{1} << 32;

/// The value between `from` and `to`, on a smooth curve that also depends on the samples before and after
/// them. `fraction` is 0 at `from` and 1 at `to`.
float interpolateSample(float previousSample, float from, float to, float nextSample, float fraction) {
    const float linear = (to - previousSample) * 0.5f;
    const float quadratic = previousSample - 2.5f * from + 2 * to - 0.5f * nextSample;
    const float cubic = 0.5f * (nextSample - previousSample) + 1.5f * (from - to);
    return ((cubic * fraction + quadratic) * fraction + linear) * fraction + from;
}

}  // namespace

Voice::Voice(std::shared_ptr<Sound> sound, double delaySeconds)
    : sound(std::move(sound)),
      remainingDelay(
          static_cast<std::uint64_t>(std::llround(std::clamp(delaySeconds, 0.0, 1e9) * sampleRate))),
      window(static_cast<std::size_t>(this->sound->format.channels)) {}

void Voice::load() {
    const std::lock_guard lock(loadingMutex);
    if (ownIsLoaded) return;
    // A sound that can't be decoded plays as silence.
    runGuarded("decoding a sound", [this] { file = sound->load(); });
    ownIsLoaded = true;
}

Voice::FramePosition Voice::stepPerMixFrame(const VoiceSettings& voiceSettings) const {
    constexpr double maxStep = 64;
    const double step = static_cast<double>(voiceSettings.pitch) * sound->format.sampleRate / sampleRate;
    return static_cast<FramePosition>(std::clamp(std::isfinite(step) ? step : 1, 0.0, maxStep) * oneFrame);
}

std::size_t Voice::subtractDelay(std::size_t frames) {
    const std::uint64_t waitedFrames = std::min<std::uint64_t>(frames, remainingDelay);
    remainingDelay -= waitedFrames;
    return frames - waitedFrames;
}

bool Voice::isAudible(const VoiceSettings& voiceSettings) const {
    const bool wasAudible = gains[0] > 0 || gains[1] > 0;
    return !hasEnded &&
           (wasAudible || (!voiceSettings.isPaused && (voiceSettings.left > 0 || voiceSettings.right > 0)));
}

void Voice::addSamplesTo(std::span<float> mix, const VoiceSettings& voiceSettings) {
    // When a voice is paused, it fades out during the next call of this function. Further calls do nothing.
    if (hasEnded || (voiceSettings.isPaused && gains == std::array<float, 2>{})) return;
    mix = mix.last(subtractDelay(mix.size() / 2) * 2);
    if (mix.empty()) return;

    const std::array<float, 2> targetGains{voiceSettings.isPaused ? 0 : voiceSettings.left,
                                           voiceSettings.isPaused ? 0 : voiceSettings.right};
    // A new sound doesn't fade in, or the beginning of a drumbeat would be too quiet.
    if (!std::exchange(hasBegun, true)) gains = targetGains;

    const FramePosition step = stepPerMixFrame(voiceSettings);
    const std::size_t frames = mix.size() / 2;
    fillWindow(((windowPosition + step * (frames - 1)) >> 32) + 3, voiceSettings.isLooping);
    const auto frameCount = static_cast<float>(frames);
    const std::array<float, 2> gainStep{(targetGains[0] - gains[0]) / frameCount,
                                        (targetGains[1] - gains[1]) / frameCount};
    if (sound->format.channels == 1)
        addInterpolatedSamples<1>(mix, step, gains, gainStep);
    else
        addInterpolatedSamples<2>(mix, step, gains, gainStep);
    gains = targetGains;
    windowPosition += step * frames;
    endIfFinished(voiceSettings.isLooping);
    dropPlayedFrames();
}

/// If a sound has more than two channels, only the first two are heard.
template <std::size_t heardChannels>
void Voice::addInterpolatedSamples(std::span<float> mix, FramePosition step, std::array<float, 2> startGains,
                                   std::array<float, 2> gainStep) {
    const std::size_t channelCount =
        heardChannels == 1 ? 1 : static_cast<std::size_t>(sound->format.channels);
    const std::size_t frames = mix.size() / channels;
    const float* samples = window.data() + (windowPosition >> 32) * channelCount;
    std::size_t stride = channelCount;

    // The samples are interpolated, unless the frames of the sound and of the mix are at the same times.
    std::array<float, framesPerPiece * heardChannels> interpolatedSamples;
    if (step != oneFrame || static_cast<std::uint32_t>(windowPosition) != 0) {
        FramePosition samplePosition = windowPosition;
        for (std::size_t i = 0; i < frames; ++i) {
            const float* const neighbours = window.data() + ((samplePosition >> 32) - 1) * channelCount;
            const float fraction = static_cast<float>(static_cast<std::uint32_t>(samplePosition)) * 0x1p-32f;
            for (std::size_t channel = 0; channel < heardChannels; ++channel)
                interpolatedSamples[i * heardChannels + channel] = interpolateSample(
                    neighbours[channel], neighbours[channelCount + channel],
                    neighbours[2 * channelCount + channel], neighbours[3 * channelCount + channel], fraction);
            samplePosition += step;
        }
        samples = interpolatedSamples.data();
        stride = heardChannels;
    }
    for (std::size_t i = 0; i < frames; ++i) {
        const auto frameIndex = static_cast<float>(i);
        mix[2 * i] += samples[i * stride] * (startGains[0] + gainStep[0] * frameIndex);
        mix[2 * i + 1] +=
            samples[i * stride + heardChannels - 1] * (startGains[1] + gainStep[1] * frameIndex);
    }
}

void Voice::skip(std::size_t frames, const VoiceSettings& voiceSettings) {
    if (hasEnded || voiceSettings.isPaused) return;
    frames = subtractDelay(frames);
    if (frames == 0) return;
    hasBegun = true;
    gains = {};
    windowPosition += stepPerMixFrame(voiceSettings) * frames;
    if (sound->usesCallback()) {
        fillWindow(windowPosition >> 32, false);
    } else {
        const std::size_t windowFrames = window.size() / static_cast<std::size_t>(sound->format.channels);
        const std::uint64_t firstNeededFrame = (windowPosition >> 32) - 1;
        if (firstNeededFrame > windowFrames) {
            const std::uint64_t missingFrames = firstNeededFrame - windowFrames;
            const auto length = static_cast<std::uint64_t>(sound->format.frames);
            const std::uint64_t reachedFrame = static_cast<std::uint64_t>(nextFrameIndex) + missingFrames;
            window.clear();
            silentFrames = 0;
            windowPosition -= firstNeededFrame << 32;
            nextFrameIndex = static_cast<std::int32_t>(
                voiceSettings.isLooping && length ? reachedFrame % length : std::min(reachedFrame, length));
        }
    }
    endIfFinished(voiceSettings.isLooping);
    dropPlayedFrames();
}

/// Reads frames of the sound until `window` has this many.
void Voice::fillWindow(std::size_t frames, bool isLooping) {
    const auto channelCount = static_cast<std::size_t>(sound->format.channels);
    const std::int32_t length = sound->format.frames;
    std::size_t windowFrames = window.size() / channelCount;
    if (windowFrames >= frames) return;
    window.resize(frames * channelCount);
    while (windowFrames < frames) {
        const std::span<float> missingSamples = std::span(window).subspan(windowFrames * channelCount);
        if (sound->usesCallback()) return sound->readFromCallback(missingSamples);
        if (nextFrameIndex >= length && isLooping && length > 0) nextFrameIndex = 0;
        if (nextFrameIndex >= length) {
            silentFrames += frames - windowFrames;
            std::ranges::fill(missingSamples, 0.0f);
            return;
        }
        const std::size_t count =
            std::min(frames - windowFrames, static_cast<std::size_t>(length - nextFrameIndex));
        readNextFrames(missingSamples.first(count * channelCount));
        nextFrameIndex += static_cast<std::int32_t>(count);
        windowFrames += count;
        silentFrames = 0;
    }
}

void Voice::readNextFrames(std::span<float> samples) {
    file ? file->read(nextFrameIndex, samples) : sound->read(nextFrameIndex, samples);
}

void Voice::endIfFinished(bool isLooping) {
    // A sound without any samples ends, even if it loops.
    if (sound->usesCallback() || nextFrameIndex < sound->format.frames || (isLooping && nextFrameIndex > 0))
        return;
    const std::size_t windowFrames = window.size() / static_cast<std::size_t>(sound->format.channels);
    if ((windowPosition >> 32) >= windowFrames - std::min(windowFrames, silentFrames)) hasEnded = true;
}

void Voice::dropPlayedFrames() {
    const auto channelCount = static_cast<std::size_t>(sound->format.channels);
    const std::size_t playedFrames =
        std::min<std::size_t>((windowPosition >> 32) - 1, window.size() / channelCount);
    window.erase(window.begin(), window.begin() + static_cast<std::ptrdiff_t>(playedFrames * channelCount));
    windowPosition -= FramePosition{playedFrames} << 32;
    silentFrames = std::min(silentFrames, window.size() / channelCount);
}

}  // namespace engine
