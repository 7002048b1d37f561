#include "tools/sound/Room.h"

Room::Room() {
    // In samples, for the left ear. The delays have no common factor, or the echo would hum.
    constexpr std::array<std::size_t, 8> wallDelays{1213, 1289, 1391, 1481, 1553, 1627, 1697, 1759};
    constexpr std::array<std::size_t, 4> cornerDelays{607, 479, 373, 241};
    for (std::size_t side = 0; side < delayLinesPerEar.size(); ++side) {
        const std::size_t apart = side * 25;
        for (std::size_t i = 0; i < wallDelays.size(); ++i)
            delayLinesPerEar[side].walls[i].held.resize(wallDelays[i] + apart);
        for (std::size_t i = 0; i < cornerDelays.size(); ++i)
            delayLinesPerEar[side].corners[i].held.resize(cornerDelays[i] + apart);
    }
}

float Room::DelayLine::next(float played, float strength) {
    const float heard = held[place];
    lowPassOutput += (heard - lowPassOutput) * 0.6f;  // high tones fade first
    held[place] = played + lowPassOutput * strength;
    place = (place + 1) % held.size();
    return heard;
}

std::array<float, 2> Room::answer(float played) {
    std::array<float, 2> heard{};
    for (std::size_t side = 0; side < delayLinesPerEar.size(); ++side) {
        float sum = 0;
        for (DelayLine& wall : delayLinesPerEar[side].walls) sum += wall.next(played, 0.84f);
        // Each corner repeats the echo several times, so that it sounds dense.
        for (DelayLine& corner : delayLinesPerEar[side].corners) {
            const float old = corner.held[corner.place];
            corner.held[corner.place] = sum + old * 0.5f;
            corner.place = (corner.place + 1) % corner.held.size();
            sum = old - sum * 0.5f;
        }
        heard[side] = sum * 0.08f;
    }
    return heard;
}
