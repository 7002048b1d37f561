#include "tools/sound/Score.h"

#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "engine/core/Text.h"
#include "tools/sound/Reverb.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <numbers>

namespace {

using engine::FormatError;
using engine::readNumber;

std::vector<std::string_view> splitWords(std::string_view line) {
    std::vector<std::string_view> words;
    for (const std::string_view word : engine::text::split(line, " "))
        if (!word.empty() && word != "|") words.push_back(word);
    return words;
}

/// The pitch of a note like "Bb3" or "f#4", in hertz.
float frequencyOf(std::string_view name) {
    constexpr std::string_view letters = "C D EF G A B";
    const std::size_t semitonesAboveC =
        name.empty() ? std::string_view::npos : letters.find(static_cast<char>(std::toupper(name[0])));
    if (semitonesAboveC == std::string_view::npos || name[0] == ' ')
        throw FormatError("there is no note \"{}\"", name);
    std::string_view remainingName = name.substr(1);
    int semitones = static_cast<int>(semitonesAboveC) - 9;
    if (remainingName.starts_with('b')) --semitones;
    if (remainingName.starts_with('#')) ++semitones;
    if (remainingName.starts_with('b') || remainingName.starts_with('#')) remainingName.remove_prefix(1);
    semitones += 12 * (readNumber<std::int32_t>(remainingName) - 4);
    return 440 * std::exp2(static_cast<float>(semitones) / 12);
}

struct ScorePlayer {
    double beatSeconds = 1;
    double echoLevel = 0.2;
    double loudness = -20;
    bool loops = false;

    std::vector<float> leftSamples, rightSamples;
    double endBeat = 0;  ///< the end of the last note or rest, in beats
    std::uint32_t noteCount = 0;

    void playLine(const Instrument& instrument, const std::vector<std::string_view>& words);
    void addSamples(const std::vector<float>& samples, double startSecond, double level, double panning);
    std::vector<float> finish();
};

/// Plays the notes of one line: INSTRUMENT LEVEL SIDE START STEP NOTES...
void ScorePlayer::playLine(const Instrument& instrument, const std::vector<std::string_view>& words) {
    if (words.size() < 6) throw FormatError("a line has an instrument, level, side, start, step and notes");
    const auto level = readNumber<double>(words[1]);
    const auto panning = readNumber<double>(words[2]);
    const auto startBeat = readNumber<double>(words[3]);
    const auto beatsPerStep = readNumber<double>(words[4]);
    for (std::size_t i = 5; i < words.size(); ++i) {
        if (words[i] == "." || words[i] == "-") continue;
        std::size_t steps = 1;
        while (i + steps < words.size() && words[i + steps] == "-") ++steps;
        for (const std::string_view name : engine::text::split(words[i], "+")) {
            const std::size_t glideSign = name.find('>');
            Note note;
            note.startFrequency = frequencyOf(name.substr(0, glideSign));
            note.endFrequency =
                glideSign == name.npos ? note.startFrequency : frequencyOf(name.substr(glideSign + 1));
            note.seconds = static_cast<double>(steps) * beatsPerStep * beatSeconds;
            note.strength = std::islower(name[0]) ? 0.5f : 1;
            note.seed = ++noteCount;
            // In music that loops, notes begin a little late, as if a musician played them.
            const double delaySeconds = loops ? 0.0015 * (noteCount * 7 % 5) : 0;
            addSamples(instrument.play(note),
                       (startBeat + static_cast<double>(i - 5) * beatsPerStep) * beatSeconds + delaySeconds,
                       level, panning);
        }
    }
    endBeat = std::max(endBeat, startBeat + static_cast<double>(words.size() - 5) * beatsPerStep);
}

void ScorePlayer::addSamples(const std::vector<float>& samples, double startSecond, double level,
                             double panning) {
    const auto startFrame = static_cast<std::size_t>(startSecond * sampleRate);
    if (leftSamples.size() < startFrame + samples.size()) {
        leftSamples.resize(startFrame + samples.size());
        rightSamples.resize(startFrame + samples.size());
    }
    const double angle = (panning + 1) * std::numbers::pi / 4;
    const auto leftLevel = static_cast<float>(std::cos(angle) * level);
    const auto rightLevel = static_cast<float>(std::sin(angle) * level);
    for (std::size_t i = 0; i < samples.size(); ++i) {
        leftSamples[startFrame + i] += samples[i] * leftLevel;
        rightSamples[startFrame + i] += samples[i] * rightLevel;
    }
}

/// The loudness of the loudest 0.4 seconds, in dB.
double loudnessOf(const std::vector<float>& samples) {
    constexpr std::size_t windowSize = sampleRate * 2 / 5 * 2;
    double loudest = 1e-12;
    for (std::size_t start = 0; start < samples.size(); start += windowSize / 4) {
        double sum = 0;
        for (std::size_t i = start; i < std::min(start + windowSize, samples.size()); ++i)
            sum += double{samples[i]} * samples[i];
        loudest = std::max(loudest, sum / windowSize);
    }
    return 10 * std::log10(loudest);
}

std::vector<float> ScorePlayer::finish() {
    std::size_t frameCount = leftSamples.size();
    if (loops) {
        // Notes that still sound after the end are added to the beginning, because the music starts again
        // there.
        frameCount = static_cast<std::size_t>(std::llround(endBeat * beatSeconds * sampleRate));
        for (std::vector<float>* channel : {&leftSamples, &rightSamples}) {
            for (std::size_t i = frameCount; i < channel->size(); ++i)
                (*channel)[i % frameCount] += (*channel)[i];
            channel->resize(frameCount);
        }
    } else if (echoLevel > 0) {
        frameCount += sampleRate * 3 / 2;
        leftSamples.resize(frameCount);
        rightSamples.resize(frameCount);
    }
    std::vector<float> mixedSamples(frameCount * 2);
    Reverb reverb;
    // Music that loops is sent through the hall twice, so that its beginning also has the echo of its end.
    for (int pass = loops ? 0 : 1; pass < 2; ++pass)
        for (std::size_t i = 0; i < frameCount; ++i) {
            const auto echo = reverb.nextEcho((leftSamples[i] + rightSamples[i]) / 2);
            mixedSamples[2 * i] = leftSamples[i] + echo[0] * static_cast<float>(echoLevel);
            mixedSamples[2 * i + 1] = rightSamples[i] + echo[1] * static_cast<float>(echoLevel);
        }

    float peak = 1e-6f;
    for (const float sample : mixedSamples) peak = std::max(peak, std::abs(sample));
    const auto gain =
        std::min(static_cast<float>(std::pow(10, (loudness - loudnessOf(mixedSamples)) / 20)), 0.89f / peak);
    for (float& sample : mixedSamples) sample *= gain;
    if (loops) return mixedSamples;

    // Cuts off the silence at the end, and fades out the last 20 ms.
    constexpr float maxSilentLevel = 0.0005f;
    while (mixedSamples.size() > 2 && std::abs(mixedSamples.back()) < maxSilentLevel &&
           std::abs(mixedSamples[mixedSamples.size() - 2]) < maxSilentLevel)
        mixedSamples.resize(mixedSamples.size() - 2);
    const std::size_t fadeLength = std::min<std::size_t>(mixedSamples.size(), sampleRate / 50 * 2);
    for (std::size_t i = 0; i < fadeLength; ++i)
        mixedSamples[mixedSamples.size() - 1 - i] *=
            static_cast<float>(i / 2) / static_cast<float>(fadeLength / 2);
    return mixedSamples;
}

}  // namespace

std::vector<float> renderScore(std::string_view score,
                               const std::map<std::string, Instrument, std::less<>>& instruments) {
    ScorePlayer player;
    for (std::string_view line : engine::text::split(score, "\n")) {
        // Only a "#" in front of a blank begins a comment. Within a word, it is a sharp, as in "f#4".
        if (const std::size_t commentStart = line.find("# ");
            commentStart != line.npos && (commentStart == 0 || line[commentStart - 1] == ' '))
            line = line.substr(0, commentStart);
        const auto words = splitWords(engine::text::trim(line));
        if (words.empty()) continue;
        const auto readValue = [&words] {
            if (words.size() != 2) throw FormatError("\"{}\" needs one number", words[0]);
            return readNumber<double>(words[1]);
        };
        try {
            if (words[0] == "tempo")
                player.beatSeconds = 60 / readValue();
            else if (words[0] == "room")
                player.echoLevel = readValue();
            else if (words[0] == "loudness")
                player.loudness = readValue();
            else if (words[0] == "loops")
                player.loops = true;
            else if (const auto instrument = instruments.find(words[0]); instrument != instruments.end())
                player.playLine(instrument->second, words);
            else
                throw FormatError("there is no instrument \"{}\"", words[0]);
        } catch (const engine::Error& error) {
            throw FormatError("{}: {}", line, error.what());
        }
    }
    if (player.leftSamples.empty()) throw FormatError("there are no notes");
    return player.finish();
}
