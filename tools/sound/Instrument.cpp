#include "tools/sound/Instrument.h"

#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace {

using engine::readNumber;
using engine::text::split;

constexpr double twoPi = 2 * std::numbers::pi;

/// The pitch changes slowly, so it is computed only once for this many samples.
constexpr std::size_t block = 32;

/// Computes a sine wave, one sample after the other.
class SineWave {
public:
    explicit SineWave(double turn) : x(std::cos(turn)), y(std::sin(turn)) {}

    void step(double turn) {
        stepCosine = std::cos(turn);
        stepSine = std::sin(turn);
    }
    double next() {
        const double before = x;
        x = x * stepCosine - y * stepSine;
        y = before * stepSine + y * stepCosine;
        return y;
    }

private:
    double x, y;
    double stepCosine = 1, stepSine = 0;
};

Instrument::Part readSoundLayer(std::string_view word) {
    const auto numbers = split(word, ":");
    if (numbers.size() != 3) throw engine::FormatError("\"{}\" isn't RATIO:LEVEL:SECONDS", word);
    return {readNumber<float>(numbers[0]), readNumber<float>(numbers[1]), readNumber<float>(numbers[2])};
}

}  // namespace

/// The loudness of one part of the sound in each frame. If the part has a duration of its own, it falls to a
/// thousandth in that time. Otherwise it ends with the note. The loudness changes smoothly at both ends, or
/// there would be a click.
std::vector<float> Instrument::levels(const Part& part, const Note& note, std::size_t frames) const {
    std::vector<float> levels(frames);
    const bool rings = part.seconds > 0;
    const double fall = rings ? std::pow(0.001, 1 / (part.seconds * rate)) : 1;
    double level = part.level * note.strength;
    for (std::size_t i = 0; i < frames; ++i) {
        const double second = static_cast<double>(i) / rate;
        double share = second < attack ? 0.5 - 0.5 * std::cos(std::numbers::pi * second / attack) : 1;
        if (!rings && second > note.seconds)
            share *= second < note.seconds + release
                         ? 0.5 + 0.5 * std::cos(std::numbers::pi * (second - note.seconds) / release)
                         : 0;
        levels[i] = static_cast<float>(level * share);
        level *= fall;
    }
    return levels;
}

/// The pitch in each block of frames, relative to the pitch at the beginning of the note.
std::vector<double> Instrument::pitches(const Note& note, std::size_t frames, double vibratoPhase) const {
    std::vector<double> pitches;
    const double glide = std::log2(note.to / note.from);
    for (std::size_t i = 0; i < frames; i += block) {
        const double second = static_cast<double>(i) / rate;
        const double depth = vibrato / 1200 * std::min(second / 0.6, 1.0);  // the vibrato grows slowly
        pitches.push_back(std::exp2(glide * std::min(second / note.seconds, 1.0) +
                                    depth * std::sin(twoPi * 5.2 * second + vibratoPhase) +
                                    drop / 12 * std::exp(-second / 0.03)));
    }
    return pitches;
}

std::vector<float> Instrument::play(const Note& note) const {
    double length = 0;
    for (const auto* parts : {&tones, &noises})
        for (const Part& part : *parts)
            length = std::max(length, part.seconds > 0 ? double{part.seconds} : note.seconds + release);
    std::vector<float> samples(static_cast<std::size_t>(length * rate));

    std::mt19937 random(note.seed);
    const auto between = [&random](double from, double to) {
        return from + (to - from) * static_cast<double>(random()) / static_cast<double>(random.max());
    };
    const std::vector<double> pitch = pitches(note, samples.size(), between(0, twoPi));

    std::vector<double> players{0};
    if (chorus > 0) players = {-chorus, 0, chorus * 0.8};
    for (const Part& tone : tones) {
        const std::vector<float> level = levels(tone, note, samples.size());
        // Soft notes have fewer high tones.
        const double brightness = std::pow(note.strength, std::max(tone.ratio - 1, 0.0f) * 0.3);
        const double share = brightness / static_cast<double>(players.size());
        for (const double detuneCents : players) {
            const double step = twoPi * note.from * tone.ratio * std::exp2(detuneCents / 1200) / rate;
            SineWave wave(players.size() > 1 ? between(0, twoPi) : 0);
            for (std::size_t i = 0; i < samples.size(); ++i) {
                if (i % block == 0) wave.step(std::min(step * pitch[i / block], std::numbers::pi));
                samples[i] += static_cast<float>(wave.next() * level[i] * share);
            }
        }
    }
    for (const Part& noise : noises) {
        const std::vector<float> level = levels(noise, note, samples.size());
        double low = 0, band = 0, reach = 0;  // variables of a band-pass filter
        for (std::size_t i = 0; i < samples.size(); ++i) {
            if (i % block == 0) {
                const double centre = std::min(note.from * noise.ratio * pitch[i / block], rate / 7.0);
                reach = 2 * std::sin(std::numbers::pi * centre / rate);
            }
            low += reach * band;
            band += reach * (between(-1, 1) - low - band * 0.7);
            samples[i] += static_cast<float>(band * level[i]);
        }
    }
    return samples;
}

std::map<std::string, Instrument, std::less<>> readInstruments(std::string_view text) {
    std::map<std::string, Instrument, std::less<>> instruments;
    Instrument* last = nullptr;
    for (std::string_view line : split(text, "\n")) {
        line = engine::text::trim(line.substr(0, line.find('#')));
        if (line.empty()) continue;
        const auto words = split(line, " ");
        const std::string_view first = words[0];
        const auto parts = [&words](std::vector<Instrument::Part>& list) {
            for (std::size_t i = 1; i < words.size(); ++i)
                if (!words[i].empty()) list.push_back(readSoundLayer(words[i]));
        };
        if (words.size() == 1) {
            last = &instruments[std::string(first)];
            continue;
        }
        if (!last) throw engine::FormatError("\"{}\" belongs to no instrument", line);
        const std::map<std::string_view, float Instrument::*> numbers{{"attack", &Instrument::attack},
                                                                      {"release", &Instrument::release},
                                                                      {"vibrato", &Instrument::vibrato},
                                                                      {"chorus", &Instrument::chorus},
                                                                      {"drop", &Instrument::drop}};
        if (const auto number = numbers.find(first); number != numbers.end())
            last->*number->second = readNumber<float>(words.back());
        else if (first == "tones")
            parts(last->tones);
        else if (first == "noises")
            parts(last->noises);
        else
            throw engine::FormatError("an instrument has no \"{}\"", first);
    }
    return instruments;
}
