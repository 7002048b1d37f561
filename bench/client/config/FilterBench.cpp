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
std::vector<std::string> words(bool isChinese) {
    std::mt19937 random(1);
    std::vector<std::string> list;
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
        list.push_back(word);
    }
    return list;
}

const char* line(bool isChinese) {
    return isChinese ? "今晚我们在旧城门口见面吧，记得带上灯笼和你最好的英雄，别迟到了！"
                     : "tonight we meet at the old gate, bring lanterns and your best heroes please";
}

void setLanguageLabel(benchmark::State& state) {
    state.SetLabel(state.range(0) != 0 ? "Chinese" : "English");
}

void maskChatLine(benchmark::State& state) {
    setLanguageLabel(state);
    FilterMsg filter;
    filter.CreateRegExpStr(words(state.range(0) != 0));
    const std::string text = line(state.range(0) != 0);
    for (auto _ : state) benchmark::DoNotOptimize(filter.GetFilterStr(text));
}
BENCHMARK(maskChatLine)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void maskWithOneRegex(benchmark::State& state) {
    setLanguageLabel(state);
    std::string joined;
    for (const std::string& word : words(state.range(0) != 0)) joined += (joined.empty() ? "" : "|") + word;
    const engine::Regex expression(joined);
    const std::string text = line(state.range(0) != 0);
    for (auto _ : state) benchmark::DoNotOptimize(expression.replaceAll(text, "*"));
}
BENCHMARK(maskWithOneRegex)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void readWordList(benchmark::State& state) {
    setLanguageLabel(state);
    const std::vector<std::string> list = words(state.range(0) != 0);
    for (auto _ : state) {
        FilterMsg filter;
        filter.CreateRegExpStr(list);
        benchmark::DoNotOptimize(filter.Validate("x"));
    }
}
BENCHMARK(readWordList)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace client
