#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

/// The sample rate of all sounds that are made here. It is the same as in the engine's mixer, so that nothing
/// has to be converted.
constexpr std::int32_t sampleRate = 48000;

struct Note {
    float startFrequency = 440;  ///< the pitch in hertz
    float endFrequency = 440;    ///< the pitch changes evenly to this one
    double seconds = 1;          ///< how long the note is held
    float strength = 1;          ///< loudness from 0 to 1
    std::uint32_t seed = 0;      ///< for random numbers, so that no two notes sound quite alike
};

/// The sound of an instrument: a sum of pure tones and a little noise. sample/art/instruments.txt explains
/// the members.
struct Instrument {
    struct SoundLayer {
        float frequencyRatio = 1;
        float level = 1;
        float decaySeconds = 0;
    };

    float attack = 0.003f;
    float release = 0.05f;
    float vibrato = 0;
    float chorus = 0;
    float pitchDrop = 0;
    std::vector<SoundLayer> tones;
    std::vector<SoundLayer> noises;

    std::vector<float> play(const Note& note) const;

private:
    std::vector<float> computeEnvelope(const SoundLayer& layer, const Note& note,
                                       std::size_t frameCount) const;
    std::vector<double> computePitchCurve(const Note& note, std::size_t frameCount,
                                          double vibratoPhase) const;
};

std::map<std::string, Instrument, std::less<>> readInstruments(std::string_view text);
