#pragma once

#include <array>
#include <cstddef>
#include <vector>

/// The echo of a hall of wood and stone: each sound comes back a thousand times, later and duller.
class Room {
public:
    Room();

    /// Takes the next sample that is played in the hall. Returns the echo that the left and the right ear
    /// hear then.
    std::array<float, 2> answer(float played);

private:
    /// A wall, which returns each sample some time later.
    struct DelayLine {
        std::vector<float> held;
        std::size_t place = 0;
        float lowPassOutput = 0;

        float next(float played, float strength);
    };
    struct DelayLines {
        std::array<DelayLine, 8> walls;
        std::array<DelayLine, 4> corners;
    };

    std::array<DelayLines, 2> delayLinesPerEar;
};
