#include "client/config/FilterText.h"

#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include <random>
#include <string>
#include <vector>

namespace client {
namespace {

constexpr int wordCount = 20'000;

/// Random words, as short as those in real lists of forbidden words. Their letters are chosen from 26 Latin
/// letters, or from 3000 Chinese characters.
std::vector<std::string> randomWords(bool isChinese) {
    std::mt19937 random(1);
    std::vector<std::string> wordList;
    for (int i = 0; i < wordCount; ++i) {
        std::string word;
        for (unsigned length = isChinese ? 2 + random() % 3 : 4 + random() % 6; length > 0; --length)
            if (isChinese) {
                const unsigned character = 0x4E00 + random() % 3000;
                word += {static_cast<char>(0xE0 | character >> 12),
                         static_cast<char>(0x80 | (character >> 6 & 63)),
                         static_cast<char>(0x80 | (character & 63))};
            } else {
                word += static_cast<char>('a' + random() % 26);
            }
        wordList.push_back(word);
    }
    return wordList;
}

const char* chatLine(bool isChinese) {
    return isChinese ? "今晚我们在旧城门口见面吧，记得带上灯笼和你最好的英雄，别迟到了！"
                     : "tonight we meet at the old gate, bring lanterns and your best heroes please";
}

void setLanguageLabel(benchmark::State& state) {
    state.SetLabel(state.range(0) != 0 ? "Chinese" : "English");
}

void maskChatLine(benchmark::State& state) {
    setLanguageLabel(state);
    FilterMsg filter;
    filter.CreateRegExpStr(randomWords(state.range(0) != 0));
    const std::string text = chatLine(state.range(0) != 0);
    for (auto _ : state) benchmark::DoNotOptimize(filter.GetFilterStr(text));
}
BENCHMARK(maskChatLine)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void maskWithOneRegex(benchmark::State& state) {
    setLanguageLabel(state);
    std::string wordPattern;
    for (const std::string& word : randomWords(state.range(0) != 0))
        wordPattern += (wordPattern.empty() ? "" : "|") + word;
    const engine::Regex expression(wordPattern);
    const std::string text = chatLine(state.range(0) != 0);
    for (auto _ : state) benchmark::DoNotOptimize(expression.replaceAll(text, "*"));
}
BENCHMARK(maskWithOneRegex)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void readWordList(benchmark::State& state) {
    setLanguageLabel(state);
    const std::vector<std::string> forbiddenWords = randomWords(state.range(0) != 0);
    for (auto _ : state) {
        FilterMsg filter;
        filter.CreateRegExpStr(forbiddenWords);
        benchmark::DoNotOptimize(filter.Validate("x"));
    }
}
BENCHMARK(readWordList)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace client
