#pragma once

#include "engine/app/Clock.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioOutput.h"
#include "engine/scene/Frame.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace engine {

/// Stops the clock. Fixtures derive from this, so that the clock stops before anything creates the
/// AudioOutput, which reads it.
struct StoppedClock {
    StoppedClock() { Clock::getInstance().freeze(); }
};

inline std::vector<float> sineWave(std::int32_t frames, std::int32_t channels, std::int32_t sampleRate,
                                   float frequency) {
    std::vector<float> samples;
    for (std::int32_t frame = 0; frame < frames; ++frame) {
        const double phase = 2 * std::numbers::pi * frequency * frame / sampleRate;
        samples.insert(samples.end(), static_cast<std::size_t>(channels),
                       static_cast<float>(std::sin(phase)) * 0.5f);
    }
    return samples;
}

/// A clip whose samples all have this level. So every sample of the output shows how loud the clip is played.
inline AudioClip& makeConstantClip(double seconds, float level = 0.5f,
                                   std::int32_t sampleRate = AudioOutput::sampleRate) {
    const auto frames = static_cast<std::int32_t>(seconds * sampleRate);
    AudioClip& clip = AudioClip::make("steady", frames, 1, sampleRate);
    clip.samples(std::vector<float>(static_cast<std::size_t>(frames), level));
    return clip;
}

enum class StereoChannel { left, right };

/// The sample of the mix at this time, for one channel.
inline float sampleAt(const std::vector<float>& mix, double seconds,
                      StereoChannel channel = StereoChannel::left) {
    const auto frame = static_cast<std::size_t>(std::llround(seconds * AudioOutput::sampleRate));
    return mix.at(frame * 2 + (channel == StereoChannel::right ? 1 : 0));
}
inline float peakLevel(const std::vector<float>& mix) {
    float peak = 0;
    for (const float sample : mix) peak = std::max(peak, std::abs(sample));
    return peak;
}

inline void runFrame(double seconds) {
    Clock::getInstance().advance(seconds);
    Frame::getInstance().run();
}

}  // namespace engine
