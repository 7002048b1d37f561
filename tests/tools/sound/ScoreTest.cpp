#include "engine/core/Error.h"
#include "tools/sound/Score.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

const auto instruments = readInstruments(R"(
pipe    # sounds as long as its note
attack 0.01
tones 1:1:0
gong
tones 1:1:3
)");

float peakLevel(const std::vector<float>& samples, double second, int channel) {
    float peak = 0;
    const auto firstSample = static_cast<std::size_t>(second * sampleRate);
    for (std::size_t i = firstSample; i < firstSample + sampleRate / 20; ++i)
        peak = std::max(peak, std::abs(samples.at(i * 2 + channel)));
    return peak;
}

TEST(Score, notesArePlayedAtTheTimesInTheSheetMusic) {
    const auto samples =
        renderScore("tempo 120\nroom 0\nloudness -20\npipe 1 -1 1 1  A4 - . | a4", instruments);
    EXPECT_EQ(peakLevel(samples, 0.4, 0), 0);
    EXPECT_GT(peakLevel(samples, 0.6, 0), 0.1f);
    EXPECT_GT(peakLevel(samples, 1.3, 0), 0.1f) << "the note should last two steps";
    EXPECT_LT(peakLevel(samples, 1.7, 0), 0.001f);
    EXPECT_NEAR(peakLevel(samples, 2.1, 0) / peakLevel(samples, 0.6, 0), 0.5f, 0.02f)
        << "a note with a small letter should be softer";
    EXPECT_LT(peakLevel(samples, 0.6, 1), 0.001f) << "the right channel should be silent";
}

TEST(Score, notesThatLastLongerThanTheLoopContinueAtItsStart) {
    const auto samples = renderScore("tempo 60\nroom 0.3\nloops\ngong 1 0 0 1  . . . D3", instruments);
    ASSERT_EQ(samples.size(), 4u * sampleRate * 2);
    EXPECT_GT(peakLevel(samples, 0.01, 0), 0.02f);
    EXPECT_NEAR(samples.front(), samples[samples.size() - 2], 0.02f);
}

TEST(Score, errorsInSheetMusicReportTheFaultyLine) {
    for (const char* line :
         {"pipe 1 0 0 1 H4", "pipe 1 0 0 1 A", "pipe 1 0 0", "tuba 1 0 0 1 A4", "tempo fast"}) {
        try {
            renderScore(line, instruments);
            ADD_FAILURE() << line;
        } catch (const engine::FormatError& error) {
            EXPECT_TRUE(std::string_view(error.what()).starts_with(line)) << error.what();
        }
    }
    EXPECT_THROW(renderScore("# nothing\n", instruments), engine::FormatError);
}

}  // namespace
