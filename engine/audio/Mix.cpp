#include "engine/audio/Mix.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {
void Mix::submitVoices(std::vector<VoiceInput> inputs) {
    for (const VoiceInput& input : inputs)
        if (!std::exchange(input.voice->isOwnedByMix, true)) voices.push_back(input.voice);
    {
        const std::lock_guard lock(mutex);
        submittedVoices.swap(inputs);
        isNew = true;
    }
    inputs.clear();
    std::erase_if(voices, [](const std::shared_ptr<Voice>& voice) { return voice.use_count() == 1; });
}

void Mix::takeSubmittedVoices() {
    // If the main thread holds the lock, this thread doesn't wait for it, because the sound would stutter. It
    // takes the new list before the next piece of the mix.
    const std::unique_lock lock(mutex, std::try_to_lock);
    if (!lock || !isNew) return;
    isNew = false;
    ++snapshotCount;
    for (const VoiceInput& input : submittedVoices) input.voice->lastSnapshotNumber = snapshotCount;
    for (VoiceInput& input : playingVoices)
        if (input.voice->lastSnapshotNumber != snapshotCount && input.voice->isLoaded()) {
            input.voiceSettings.isPaused = true;
            endingVoices.push_back(input);
        }
    playingVoices.swap(submittedVoices);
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
    for (const VoiceInput& input : endingVoices) input.voice->addSamplesTo(samples, input.voiceSettings);
    endingVoices.clear();
    for (const VoiceInput& input : playingVoices) {
        if (!input.voice->isAudible(input.voiceSettings)) {
            input.voice->skip(samples.size() / Voice::channels, input.voiceSettings);
            continue;
        }
        if (!input.voice->isLoaded() && loading == Loading::wait) input.voice->load();
        if (input.voice->isLoaded()) input.voice->addSamplesTo(samples, input.voiceSettings);
    }
    limitVolume(samples);
}

void Mix::skip(std::int64_t frames) {
    for (; frames > 0; frames -= Voice::sampleRate) {
        const auto count = static_cast<std::size_t>(std::min<std::int64_t>(frames, Voice::sampleRate));
        takeSubmittedVoices();
        endingVoices.clear();
        for (const VoiceInput& input : playingVoices) input.voice->skip(count, input.voiceSettings);
    }
}

/// If all sounds together are too loud, the volume of the whole mix is reduced quickly and restored slowly.
/// Cutting off the peaks instead would crackle.
void Mix::limitVolume(std::span<float> samples) {
    float peak = 0;
    for (const float sample : samples) peak = std::max(peak, std::abs(sample));
    // Each piece of the mix restores this share of the missing gain. So half of it comes back within 0.5 s.
    constexpr float recovery = 1.0f / 128;
    const float targetGain = std::min(gain + (1 - gain) * recovery, peak > 1 ? 1 / peak : 1.0f);
    if (gain == 1 && targetGain == 1) return;

    constexpr std::size_t fadeFrames = 64;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const float fadeFraction = std::min(static_cast<float>(i / 2) / fadeFrames, 1.0f);
        samples[i] = std::clamp(samples[i] * (gain + (targetGain - gain) * fadeFraction), -1.0f, 1.0f);
    }
    gain = targetGain > 0.999f ? 1 : targetGain;
}

}  // namespace engine
