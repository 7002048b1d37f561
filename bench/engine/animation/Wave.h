#pragma once

#include "engine/animation/AnimationClip.h"

#include <cmath>

namespace engine {

constexpr float waveSeconds = 2;

/// Animates a value as one sine wave of `waveSeconds`. The seed chooses the point at which the wave begins.
template <class T>
Track<T> sineWaveTrack(int seed, const T& amplitude) {
    Track<T> track;
    for (int i = 0; i <= 8; ++i) {
        const float angle = static_cast<float>(i) / 8 * 6.2832f + static_cast<float>(seed);
        track.keys.push_back({static_cast<float>(i) / 8 * waveSeconds, amplitude * std::sin(angle),
                              amplitude * (std::cos(angle) * 3.1416f)});
    }
    return track;
}

}  // namespace engine
