#include "tools/sound/Reverb.h"

Reverb::Reverb() {
    // In samples, for the left ear. The delays have no common factor, or the echo would hum.
    constexpr std::array<std::size_t, 8> wallDelays{1213, 1289, 1391, 1481, 1553, 1627, 1697, 1759};
    constexpr std::array<std::size_t, 4> cornerDelays{607, 479, 373, 241};
    for (std::size_t ear = 0; ear < delayLinesPerEar.size(); ++ear) {
        const std::size_t extraDelay = ear * 25;
        for (std::size_t i = 0; i < wallDelays.size(); ++i)
            delayLinesPerEar[ear].walls[i].delayedSamples.resize(wallDelays[i] + extraDelay);
        for (std::size_t i = 0; i < cornerDelays.size(); ++i)
            delayLinesPerEar[ear].corners[i].delayedSamples.resize(cornerDelays[i] + extraDelay);
    }
}

float Reverb::DelayLine::next(float inputSample, float feedback) {
    const float outputSample = delayedSamples[position];
    lowPassOutput += (outputSample - lowPassOutput) * 0.6f;  // high tones fade first
    delayedSamples[position] = inputSample + lowPassOutput * feedback;
    position = (position + 1) % delayedSamples.size();
    return outputSample;
}

std::array<float, 2> Reverb::nextEcho(float drySample) {
    std::array<float, 2> echo{};
    for (std::size_t ear = 0; ear < delayLinesPerEar.size(); ++ear) {
        float sum = 0;
        for (DelayLine& wall : delayLinesPerEar[ear].walls) sum += wall.next(drySample, 0.84f);
        // Each corner repeats the echo several times, so that it sounds dense.
        for (DelayLine& corner : delayLinesPerEar[ear].corners) {
            const float outputSample = corner.delayedSamples[corner.position];
            corner.delayedSamples[corner.position] = sum + outputSample * 0.5f;
            corner.position = (corner.position + 1) % corner.delayedSamples.size();
            sum = outputSample - sum * 0.5f;
        }
        echo[ear] = sum * 0.08f;
    }
    return echo;
}
