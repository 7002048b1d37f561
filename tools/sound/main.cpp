#include "engine/app/Files.h"
#include "tools/sound/OggFile.h"
#include "tools/sound/Score.h"

#include <cstdio>

int main(int count, char** arguments) {
    if (count != 4) {
        std::fputs(
            "usage: playscore INSTRUMENTS SCORE FILE.ogg\n"
            "Plays the notes in SCORE with the instruments that INSTRUMENTS describes, and writes the\n"
            "sound to FILE.ogg. sample/art/instruments.txt explains both.\n",
            stderr);
        return 2;
    }
    try {
        const auto instruments = readInstruments(engine::files::readText(arguments[1]));
        const std::vector<float> samples = renderScore(engine::files::readText(arguments[2]), instruments);
        engine::files::write(arguments[3], encodeOgg(samples, 2, sampleRate));
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "playscore: %s: %s\n", arguments[2], error.what());
        return 1;
    }
}
