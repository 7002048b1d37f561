#include "engine/audio/Mix.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {
void Mix::play(std::vector<Part> parts) {
    for (const Part& part : parts)
        if (!std::exchange(part.voice->isOwnedByMix, true)) voices.push_back(part.voice);
    {
        const std::lock_guard lock(mutex);
        submittedVoices.swap(parts);
        isNew = true;
    }
    parts.clear();
    std::erase_if(voices, [](const std::shared_ptr<Voice>& voice) { return voice.use_count() == 1; });
}

void Mix::takeSubmittedVoices() {
    // If the main thread holds the lock, this thread doesn't wait for it, because the sound would stutter. It
    // takes the new list before the next piece of the mix.
    const std::unique_lock lock(mutex, std::try_to_lock);
    if (!lock || !isNew) return;
    isNew = false;
    ++snapshots;
    for (const Part& part : submittedVoices) part.voice->snapshot = snapshots;
    for (Part& part : playing)
        if (part.voice->snapshot != snapshots && part.voice->isLoaded()) {
            part.voiceSettings.isPaused = true;
            ending.push_back(part);
        }
    playing.swap(submittedVoices);
}

void Mix::render(std::span<float> samples, Loading loading) {
    std::ranges::fill(samples, 0.0f);
    while (!samples.empty()) {
        const std::size_t count = std::min(samples.size(), Voice::framesPerPiece * Voice::channels);
        renderPiece(samples.first(count), loading);
        samples = samples.subspan(count);
    }
}

void Mix::renderPiece(std::span<float> samples, Loading loading) {
    takeSubmittedVoices();
    for (const Part& part : ending) part.voice->addSamplesTo(samples, part.voiceSettings);
    ending.clear();
    for (const Part& part : playing) {
        if (!part.voice->isAudible(part.voiceSettings)) {
            part.voice->skip(samples.size() / Voice::channels, part.voiceSettings);
            continue;
        }
        if (!part.voice->isLoaded() && loading == Loading::wait) part.voice->load();
        if (part.voice->isLoaded()) part.voice->addSamplesTo(samples, part.voiceSettings);
    }
    limit(samples);
}

void Mix::skip(std::int64_t frames) {
    for (; frames > 0; frames -= Voice::rate) {
        const auto count = static_cast<std::size_t>(std::min<std::int64_t>(frames, Voice::rate));
        takeSubmittedVoices();
        ending.clear();
        for (const Part& part : playing) part.voice->skip(count, part.voiceSettings);
    }
}

/// If all sounds together are too loud, the volume of the whole mix is reduced quickly and restored slowly.
/// Cutting off the peaks instead would crackle.
void Mix::limit(std::span<float> samples) {
    float peak = 0;
    for (const float sample : samples) peak = std::max(peak, std::abs(sample));
    // Each piece of the mix restores this share of the missing gain. So half of it comes back within 0.5 s.
    constexpr float recovery = 1.0f / 128;
    const float wanted = std::min(gain + (1 - gain) * recovery, peak > 1 ? 1 / peak : 1.0f);
    if (gain == 1 && wanted == 1) return;

    constexpr std::size_t fadeFrames = 64;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const float share = std::min(static_cast<float>(i / 2) / fadeFrames, 1.0f);
        samples[i] = std::clamp(samples[i] * (gain + (wanted - gain) * share), -1.0f, 1.0f);
    }
    gain = wanted > 0.999f ? 1 : wanted;
}

}  // namespace engine
