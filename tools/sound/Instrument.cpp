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
constexpr std::size_t pitchBlockSize = 32;

/// Computes a sine wave, one sample after the other.
class SineWave {
public:
    explicit SineWave(double phase) : x(std::cos(phase)), y(std::sin(phase)) {}

    void setPhaseStep(double phaseStep) {
        stepCosine = std::cos(phaseStep);
        stepSine = std::sin(phaseStep);
    }
    double next() {
        const double previousX = x;
        x = x * stepCosine - y * stepSine;
        y = previousX * stepSine + y * stepCosine;
        return y;
    }

private:
    double x, y;
    double stepCosine = 1, stepSine = 0;
};

Instrument::SoundLayer readSoundLayer(std::string_view word) {
    const auto numbers = split(word, ":");
    if (numbers.size() != 3) throw engine::FormatError("\"{}\" isn't RATIO:LEVEL:SECONDS", word);
    return {readNumber<float>(numbers[0]), readNumber<float>(numbers[1]), readNumber<float>(numbers[2])};
}

}  // namespace

/// The loudness of one layer of the sound in each frame. If the layer has a duration of its own, it falls to
/// a thousandth in that time. Otherwise it ends with the note. The loudness changes smoothly at both ends, or
/// there would be a click.
std::vector<float> Instrument::computeEnvelope(const SoundLayer& layer, const Note& note,
                                               std::size_t frameCount) const {
    std::vector<float> levels(frameCount);
    const bool decays = layer.decaySeconds > 0;
    const double decayFactor = decays ? std::pow(0.001, 1 / (layer.decaySeconds * sampleRate)) : 1;
    double level = layer.level * note.strength;
    for (std::size_t i = 0; i < frameCount; ++i) {
        const double second = static_cast<double>(i) / sampleRate;
        double fadeFactor = second < attack ? 0.5 - 0.5 * std::cos(std::numbers::pi * second / attack) : 1;
        if (!decays && second > note.seconds)
            fadeFactor *= second < note.seconds + release
                              ? 0.5 + 0.5 * std::cos(std::numbers::pi * (second - note.seconds) / release)
                              : 0;
        levels[i] = static_cast<float>(level * fadeFactor);
        level *= decayFactor;
    }
    return levels;
}

/// The pitch in each block of frames, relative to the pitch at the beginning of the note.
std::vector<double> Instrument::computePitchCurve(const Note& note, std::size_t frameCount,
                                                  double vibratoPhase) const {
    std::vector<double> pitches;
    const double glideOctaves = std::log2(note.endFrequency / note.startFrequency);
    for (std::size_t i = 0; i < frameCount; i += pitchBlockSize) {
        const double second = static_cast<double>(i) / sampleRate;
        const double vibratoDepth = vibrato / 1200 * std::min(second / 0.6, 1.0);  // the vibrato grows slowly
        pitches.push_back(std::exp2(glideOctaves * std::min(second / note.seconds, 1.0) +
                                    vibratoDepth * std::sin(twoPi * 5.2 * second + vibratoPhase) +
                                    pitchDrop / 12 * std::exp(-second / 0.03)));
    }
    return pitches;
}

std::vector<float> Instrument::play(const Note& note) const {
    double totalSeconds = 0;
    for (const auto* layers : {&tones, &noises})
        for (const SoundLayer& layer : *layers)
            totalSeconds = std::max(
                totalSeconds, layer.decaySeconds > 0 ? double{layer.decaySeconds} : note.seconds + release);
    std::vector<float> samples(static_cast<std::size_t>(totalSeconds * sampleRate));

    std::mt19937 random(note.seed);
    const auto randomBetween = [&random](double from, double to) {
        return from + (to - from) * static_cast<double>(random()) / static_cast<double>(random.max());
    };
    const std::vector<double> pitchCurve = computePitchCurve(note, samples.size(), randomBetween(0, twoPi));

    std::vector<double> voiceDetunings{0};
    if (chorus > 0) voiceDetunings = {-chorus, 0, chorus * 0.8};
    for (const SoundLayer& tone : tones) {
        const std::vector<float> envelope = computeEnvelope(tone, note, samples.size());
        // Soft notes have fewer high tones.
        const double brightness = std::pow(note.strength, std::max(tone.frequencyRatio - 1, 0.0f) * 0.3);
        const double voiceLevel = brightness / static_cast<double>(voiceDetunings.size());
        for (const double detuneCents : voiceDetunings) {
            const double phaseStep = twoPi * note.startFrequency * tone.frequencyRatio *
                                     std::exp2(detuneCents / 1200) / sampleRate;
            SineWave wave(voiceDetunings.size() > 1 ? randomBetween(0, twoPi) : 0);
            for (std::size_t i = 0; i < samples.size(); ++i) {
                if (i % pitchBlockSize == 0)
                    wave.setPhaseStep(std::min(phaseStep * pitchCurve[i / pitchBlockSize], std::numbers::pi));
                samples[i] += static_cast<float>(wave.next() * envelope[i] * voiceLevel);
            }
        }
    }
    for (const SoundLayer& noise : noises) {
        const std::vector<float> envelope = computeEnvelope(noise, note, samples.size());
        double low = 0, band = 0, filterCoefficient = 0;  // variables of a band-pass filter
        for (std::size_t i = 0; i < samples.size(); ++i) {
            if (i % pitchBlockSize == 0) {
                const double centre =
                    std::min(note.startFrequency * noise.frequencyRatio * pitchCurve[i / pitchBlockSize],
                             sampleRate / 7.0);
                filterCoefficient = 2 * std::sin(std::numbers::pi * centre / sampleRate);
            }
            low += filterCoefficient * band;
            band += filterCoefficient * (randomBetween(-1, 1) - low - band * 0.7);
            samples[i] += static_cast<float>(band * envelope[i]);
        }
    }
    return samples;
}

std::map<std::string, Instrument, std::less<>> readInstruments(std::string_view text) {
    std::map<std::string, Instrument, std::less<>> instruments;
    Instrument* currentInstrument = nullptr;
    for (std::string_view line : split(text, "\n")) {
        line = engine::text::trim(line.substr(0, line.find('#')));
        if (line.empty()) continue;
        const auto words = split(line, " ");
        const std::string_view keyword = words[0];
        const auto readLayers = [&words](std::vector<Instrument::SoundLayer>& list) {
            for (std::size_t i = 1; i < words.size(); ++i)
                if (!words[i].empty()) list.push_back(readSoundLayer(words[i]));
        };
        if (words.size() == 1) {
            currentInstrument = &instruments[std::string(keyword)];
            continue;
        }
        if (!currentInstrument) throw engine::FormatError("\"{}\" belongs to no instrument", line);
        const std::map<std::string_view, float Instrument::*> numericSettings{
            {"attack", &Instrument::attack},
            {"release", &Instrument::release},
            {"vibrato", &Instrument::vibrato},
            {"chorus", &Instrument::chorus},
            {"drop", &Instrument::pitchDrop}};
        if (const auto setting = numericSettings.find(keyword); setting != numericSettings.end())
            currentInstrument->*setting->second = readNumber<float>(words.back());
        else if (keyword == "tones")
            readLayers(currentInstrument->tones);
        else if (keyword == "noises")
            readLayers(currentInstrument->noises);
        else
            throw engine::FormatError("an instrument has no \"{}\"", keyword);
    }
    return instruments;
}
