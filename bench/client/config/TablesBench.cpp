#include "client/config/ByteArray.h"
#include "client/config/WriteByteArray.h"
#include "client/config/tables/LangConfigData.h"
#include "engine/core/ByteReader.h"

#include <benchmark/benchmark.h>

namespace client {
namespace {

constexpr std::int32_t rowCount = 100'000;

/// The bytes of a table with texts like those of a game: most are short, some fill a window.
const std::string& tableBytes() {
    static const std::string bytes = [] {
        WriteByteArray table;
        table.writeString("lang");
        table.writeInt32(rowCount);
        for (std::int32_t i = 0; i < rowCount; ++i) {
            table.writeInt32(100'000 + i);
            table.writeString("英雄 " + std::to_string(i) + std::string(i % 10 == 0 ? 120 : i % 30, 'x'));
        }
        return table.getBytes();
    }();
    return bytes;
}

void decodeTable(benchmark::State& state) {
    for (auto _ : state) {
        const auto table = engine::make<LangConfigData>();
        ByteArray bytes(tableBytes());
        table->decodeFromByteArray(bytes);
        benchmark::DoNotOptimize(table->lanDic.size());
    }
}
BENCHMARK(decodeTable)->Unit(benchmark::kMillisecond);

struct Row {
    std::int32_t key;
    std::string text;
};

void copyBytesIntoStructs(benchmark::State& state) {
    for (auto _ : state) {
        engine::ByteReader reader(tableBytes());
        reader.readBytes(reader.read<std::uint16_t>());
        std::vector<Row> rows(reader.read<std::uint32_t>());
        for (Row& row : rows) {
            row.key = reader.read<std::int32_t>();
            row.text = reader.readBytes(reader.read<std::uint16_t>());
        }
        benchmark::DoNotOptimize(rows.data());
    }
}
BENCHMARK(copyBytesIntoStructs)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace client
