#pragma once

#include <array>
#include <cstddef>
#include <vector>

/// The echo of a hall of wood and stone: each sound comes back a thousand times, later and duller.
class Reverb {
public:
    Reverb();

    /// Takes the next sample that is played in the hall. Returns the echo that the left and the right ear
    /// hear then.
    std::array<float, 2> nextEcho(float drySample);

private:
    /// A wall or a corner, which returns each sample some time later.
    struct DelayLine {
        std::vector<float> delayedSamples;
        std::size_t position = 0;
        float lowPassOutput = 0;

        float next(float inputSample, float feedback);
    };
    struct DelayLines {
        std::array<DelayLine, 8> walls;
        std::array<DelayLine, 4> corners;
    };

    std::array<DelayLines, 2> delayLinesPerEar;
};
