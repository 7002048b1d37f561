#pragma once

#include <array>
#include <cstddef>
#include <vector>

/// A hall of wood and stone: what is played in it comes back a thousand times, later and duller.
class Room {
public:
    Room();

    /// What comes back to both ears while this is played.
    std::array<float, 2> answer(float played);

private:
    /// A wall that gives back what it got some time ago.
    struct Echo {
        std::vector<float> held;
        std::size_t place = 0;
        float dull = 0;

        float next(float played, float strength);
    };
    struct Ear {
        std::array<Echo, 8> walls;
        std::array<Echo, 4> corners;
    };

    std::array<Ear, 2> ears;
};
