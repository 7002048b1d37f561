#include "client/media/AudioClipCompressor.h"

#include "client/media/MuLawCodec.h"
#include "engine/audio/AudioClip.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace client {
namespace {

constexpr float maxSampleValue = 32767;

std::int16_t to16BitSample(float sample) {
    const auto value = static_cast<std::int16_t>(std::clamp(sample, -1.0f, 1.0f) * maxSampleValue);
    // Very faint noise becomes one constant value, which gzip compresses to a few bytes.
    const bool isFaint = value != 0 && std::abs(value) <= 5;
    return isFaint ? std::int16_t{1} : value;
}

}  // namespace

std::string AudioClipCompressor::CompressAudioClip(const engine::AudioClip& clip) {
    const std::vector<float> floatSamples = clip.samples();
    std::vector<std::int16_t> samples(floatSamples.size());
    std::ranges::transform(floatSamples, samples.begin(), to16BitSample);
    return zip(MuLawCodec::Encode(samples));
}

engine::AudioClip* AudioClipCompressor::DecompressAudioClip(std::string_view data) {
    const std::vector<std::int16_t> samples = MuLawCodec::Decode(unzip(data));
    if (samples.empty()) return nullptr;
    std::vector<float> floatSamples(samples.size());
    std::ranges::transform(samples, floatSamples.begin(),
                           [](std::int16_t sample) { return sample / maxSampleValue; });
    auto& clip =
        engine::AudioClip::make("clip", static_cast<std::int32_t>(floatSamples.size()), 1, samplesPerSecond);
    clip.samples(floatSamples);
    return &clip;
}

}  // namespace client
