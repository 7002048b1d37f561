#include "engine/audio/Voice.h"

#include "engine/core/Log.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {
namespace {

constexpr std::uint64_t one = std::uint64_t{1} << 32;

/// The value between `from` and `to`, on a smooth curve that also depends on the samples before and after
/// them. `share` is 0 at `from` and 1 at `to`.
float interpolateSample(float before, float from, float to, float after, float share) {
    const float linear = (to - before) * 0.5f;
    const float quadratic = before - 2.5f * from + 2 * to - 0.5f * after;
    const float cubic = 0.5f * (after - before) + 1.5f * (from - to);
    return ((cubic * share + quadratic) * share + linear) * share + from;
}

}  // namespace

Voice::Voice(std::shared_ptr<Sound> sound, double delaySeconds)
    : sound(std::move(sound)),
      delay(static_cast<std::uint64_t>(std::llround(std::clamp(delaySeconds, 0.0, 1e9) * rate))),
      window(static_cast<std::size_t>(this->sound->format.channels)) {}

void Voice::load() {
    const std::lock_guard lock(loading);
    if (loaded) return;
    // A sound that can't be decoded plays as silence.
    guarded("decoding a sound", [this] { file = sound->load(); });
    loaded = true;
}

Voice::Place Voice::stepPerMixFrame(const VoiceSettings& voiceSettings) const {
    constexpr double maxStep = 64;
    const double step = static_cast<double>(voiceSettings.pitch) * sound->format.rate / rate;
    return static_cast<Place>(std::clamp(std::isfinite(step) ? step : 1, 0.0, maxStep) * one);
}

std::size_t Voice::wait(std::size_t frames) {
    const std::uint64_t waited = std::min<std::uint64_t>(frames, delay);
    delay -= waited;
    return frames - waited;
}

bool Voice::isAudible(const VoiceSettings& voiceSettings) const {
    const bool wasAudible = gains[0] > 0 || gains[1] > 0;
    return !over &&
           (wasAudible || (!voiceSettings.isPaused && (voiceSettings.left > 0 || voiceSettings.right > 0)));
}

void Voice::addSamplesTo(std::span<float> mix, const VoiceSettings& voiceSettings) {
    // When a voice is paused, it fades out during the next call of this function. Further calls do nothing.
    if (over || (voiceSettings.isPaused && gains == std::array<float, 2>{})) return;
    mix = mix.last(wait(mix.size() / 2) * 2);
    if (mix.empty()) return;

    const std::array<float, 2> target{voiceSettings.isPaused ? 0 : voiceSettings.left,
                                      voiceSettings.isPaused ? 0 : voiceSettings.right};
    // A new sound doesn't fade in, or the beginning of a drumbeat would be too quiet.
    if (!std::exchange(hasBegun, true)) gains = target;

    const Place step = stepPerMixFrame(voiceSettings);
    const std::size_t frames = mix.size() / 2;
    fill(((place + step * (frames - 1)) >> 32) + 3, voiceSettings.isLooping);
    const auto length = static_cast<float>(frames);
    const std::array<float, 2> change{(target[0] - gains[0]) / length, (target[1] - gains[1]) / length};
    if (sound->format.channels == 1)
        addInterpolatedSamples<1>(mix, step, gains, change);
    else
        addInterpolatedSamples<2>(mix, step, gains, change);
    gains = target;
    place += step * frames;
    endIfFinished(voiceSettings.isLooping);
    dropPlayedFrames();
}

/// If a sound has more than two channels, only the first two are heard.
template <std::size_t heardChannels>
void Voice::addInterpolatedSamples(std::span<float> mix, Place step, std::array<float, 2> gain,
                                   std::array<float, 2> change) {
    const std::size_t channelCount =
        heardChannels == 1 ? 1 : static_cast<std::size_t>(sound->format.channels);
    const std::size_t frames = mix.size() / channels;
    const float* samples = window.data() + (place >> 32) * channelCount;
    std::size_t stride = channelCount;

    // The samples are interpolated, unless the frames of the sound and of the mix are at the same times.
    std::array<float, framesPerPiece * heardChannels> between;
    if (step != one || static_cast<std::uint32_t>(place) != 0) {
        Place at = place;
        for (std::size_t i = 0; i < frames; ++i) {
            const float* const near = window.data() + ((at >> 32) - 1) * channelCount;
            const float share = static_cast<float>(static_cast<std::uint32_t>(at)) * 0x1p-32f;
            for (std::size_t channel = 0; channel < heardChannels; ++channel)
                between[i * heardChannels + channel] = interpolateSample(
                    near[channel], near[channelCount + channel], near[2 * channelCount + channel],
                    near[3 * channelCount + channel], share);
            at += step;
        }
        samples = between.data();
        stride = heardChannels;
    }
    for (std::size_t i = 0; i < frames; ++i) {
        const auto spread = static_cast<float>(i);
        mix[2 * i] += samples[i * stride] * (gain[0] + change[0] * spread);
        mix[2 * i + 1] += samples[i * stride + heardChannels - 1] * (gain[1] + change[1] * spread);
    }
}

void Voice::skip(std::size_t frames, const VoiceSettings& voiceSettings) {
    if (over || voiceSettings.isPaused) return;
    frames = wait(frames);
    if (frames == 0) return;
    hasBegun = true;
    gains = {};
    place += stepPerMixFrame(voiceSettings) * frames;
    if (sound->usesCallback()) {
        fill(place >> 32, false);
    } else {
        const std::size_t held = window.size() / static_cast<std::size_t>(sound->format.channels);
        const std::uint64_t first = (place >> 32) - 1;
        if (first > held) {
            const std::uint64_t missing = first - held;
            const auto length = static_cast<std::uint64_t>(sound->format.frames);
            const std::uint64_t reached = static_cast<std::uint64_t>(next) + missing;
            window.clear();
            silence = 0;
            place -= first << 32;
            next = static_cast<std::int32_t>(voiceSettings.isLooping && length ? reached % length
                                                                               : std::min(reached, length));
        }
    }
    endIfFinished(voiceSettings.isLooping);
    dropPlayedFrames();
}

/// Reads frames of the sound until `window` has this many.
void Voice::fill(std::size_t frames, bool isLooping) {
    const auto channelCount = static_cast<std::size_t>(sound->format.channels);
    const std::int32_t length = sound->format.frames;
    std::size_t held = window.size() / channelCount;
    if (held >= frames) return;
    window.resize(frames * channelCount);
    while (held < frames) {
        const std::span<float> missing = std::span(window).subspan(held * channelCount);
        if (sound->usesCallback()) return sound->readFromCallback(missing);
        if (next >= length && isLooping && length > 0) next = 0;
        if (next >= length) {
            silence += frames - held;
            std::ranges::fill(missing, 0.0f);
            return;
        }
        const std::size_t count = std::min(frames - held, static_cast<std::size_t>(length - next));
        read(missing.first(count * channelCount));
        next += static_cast<std::int32_t>(count);
        held += count;
        silence = 0;
    }
}

void Voice::read(std::span<float> samples) {
    file ? file->read(next, samples) : sound->read(next, samples);
}

void Voice::endIfFinished(bool isLooping) {
    // A sound without any samples ends, even if it loops.
    if (sound->usesCallback() || next < sound->format.frames || (isLooping && next > 0)) return;
    const std::size_t held = window.size() / static_cast<std::size_t>(sound->format.channels);
    if ((place >> 32) >= held - std::min(held, silence)) over = true;
}

void Voice::dropPlayedFrames() {
    const auto channelCount = static_cast<std::size_t>(sound->format.channels);
    const std::size_t played = std::min<std::size_t>((place >> 32) - 1, window.size() / channelCount);
    window.erase(window.begin(), window.begin() + static_cast<std::ptrdiff_t>(played * channelCount));
    place -= Place{played} << 32;
    silence = std::min(silence, window.size() / channelCount);
}

}  // namespace engine
