#include "bench/client/RunningScripts.h"
#include "client/data/MonsterData.h"
#include "tests/client/config/TableScripts.h"

#include <string>
#include <vector>

namespace client {
namespace {

constexpr std::size_t recordCount = 10'000;
constexpr std::int64_t monsterKindCount = 500;  // as many as a large game has

void startScriptsWithTables() {
    [[maybe_unused]] static lua_State* const L = runScripts(std::string(tableReadingScript) + R"(
        local monsters = {}
        for id = 1, 500 do
            monsters[id] = {
                name = "A monster with number " .. id, default_model = "monster_" .. id, model_prefab = "monster_" .. id,
                model_folder = "monster", scale = 1.5, nameHight = 2, spd = 300, career = 3, camp = 4, volume = 1,
                sky_hit = 1, repelled = 1, boss = 0, monster_type = 2, show_flash = 1, flashColor = {255, 0, 0, 255},
                flashWidth = 0.4,
            }
        end
        tables.tb_monster = monsters
    )");
}

/// Reads all values that an actor reads from its record.
template <class Data>
double sumAllValues(const Data& data) {
    return static_cast<double>(data.nickname().size() + data.modelFolder().size() + data.srcCid().size() +
                               data.modelName().size()) +
           data.scale().x + data.nameHight() + data.actSpeed() + data.flyHurtType() + data.attrType() +
           data.volume() + data.sky_hit() + data.repelled() + data.isBoss() + data.monsterType() +
           data.showFlash() + data.flashColor().r + data.flashWidth();
}

/// For comparison: the same values in a plain struct. It is derived from AnData like MonsterData, so that
/// both can be compared in size.
class PlainMonsterData : public AnData {
public:
    struct Row {
        std::string nickname, modelFolder, modelSrc, modelName;
        engine::Vector3 scale;
        float nameHight, flashWidth;
        double actSpeed;
        std::int32_t flyHurtType, attrType, volume, sky_hit, monsterType;
        bool repelled, isBoss, showFlash;
        engine::Colour flashColor;
    };
    explicit PlainMonsterData(const Row& row) : row(row) {}

    Row row;
};

double sumAllValues(const PlainMonsterData& data) {
    const PlainMonsterData::Row& row = data.row;
    return static_cast<double>(row.nickname.size() + row.modelFolder.size() + row.modelSrc.size() +
                               row.modelName.size()) +
           row.scale.x + row.nameHight + row.actSpeed + row.flyHurtType + row.attrType + row.volume +
           row.sky_hit + row.repelled + row.isBoss + row.monsterType + row.showFlash + row.flashColor.r +
           row.flashWidth;
}

std::vector<std::shared_ptr<MonsterData>> makeMonsterRecords() {
    std::vector<std::shared_ptr<MonsterData>> records;
    for (std::size_t i = 0; i < recordCount; ++i) {
        records.push_back(engine::make<MonsterData>());
        records.back()->objId = 1 + static_cast<std::int64_t>(i) % monsterKindCount;
        records.back()->spd = 0;
        benchmark::DoNotOptimize(sumAllValues(*records.back()));
    }
    return records;
}

std::vector<std::shared_ptr<PlainMonsterData>> makePlainMonsterRecords() {
    static const std::vector<PlainMonsterData::Row> rows = [] {
        std::vector<PlainMonsterData::Row> monsterRows;
        for (std::int64_t id = 1; id <= monsterKindCount; ++id)
            monsterRows.push_back({"A monster with number " + std::to_string(id),
                                   "monster/",
                                   "monster_" + std::to_string(id),
                                   "monster_" + std::to_string(id),
                                   engine::Vector3(1.5f),
                                   2,
                                   0.4f,
                                   300,
                                   8,
                                   4,
                                   1,
                                   1,
                                   2,
                                   false,
                                   false,
                                   true,
                                   {1, 0, 0, 1}});
        return monsterRows;
    }();
    std::vector<std::shared_ptr<PlainMonsterData>> records;
    for (std::size_t i = 0; i < recordCount; ++i) {
        records.push_back(engine::make<PlainMonsterData>(rows[i % monsterKindCount]));
        benchmark::DoNotOptimize(sumAllValues(*records.back()));
    }
    return records;
}

template <auto makeRecords>
void makeAndReadRecords(benchmark::State& state) {
    startScriptsWithTables();
    makeRecords();  // the first call reads the rows from the scripts, which isn't measured
    const std::size_t usedBytesBefore = mallinfo2().uordblks;
    const auto records = makeRecords();
    state.counters["bytesEach"] = static_cast<double>(mallinfo2().uordblks - usedBytesBefore) / recordCount;
    for (auto _ : state) benchmark::DoNotOptimize(makeRecords());
}
BENCHMARK(makeAndReadRecords<makeMonsterRecords>)->Unit(benchmark::kMicrosecond);
BENCHMARK(makeAndReadRecords<makePlainMonsterRecords>)->Unit(benchmark::kMicrosecond);

template <auto makeRecords>
void readRecordsAgain(benchmark::State& state) {
    startScriptsWithTables();
    const auto records = makeRecords();
    for (auto _ : state) {
        double sum = 0;
        for (const auto& record : records) sum += sumAllValues(*record);
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(readRecordsAgain<makeMonsterRecords>)->Unit(benchmark::kMicrosecond);
BENCHMARK(readRecordsAgain<makePlainMonsterRecords>)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace client
