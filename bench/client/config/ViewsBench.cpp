#include "bench/client/RunningScripts.h"
#include "client/config/views/ConfigRow.h"

#include <benchmark/benchmark.h>
#include <lua.hpp>

#include <string>
#include <unordered_map>
#include <vector>

namespace client {
namespace {

constexpr std::int32_t valueCount = 10'000;  // about as many as the game reads in some hours of play
constexpr std::int32_t columnCount = 40;

/// Starts scripts with a table of numbers, and with a function that reads it, like the one in the game's
/// scripts.
lua_State* startTableScripts() {
    static lua_State* const L = runScripts(R"(
        local row = {}
        for column = 0, 39 do row["column" .. column] = column end
        local rows = setmetatable({}, {__index = function() return row end})
        local tables = {numbers = rows}
        function getConfigInLuaInt(name, ...)
            local value = tables[name]
            for i = 1, select("#", ...) do
                if type(value) ~= "table" then return 0 end
                value = value[select(i, ...)]
            end
            return value or 0
        end
    )");
    return L;
}

std::int32_t readWithLuaApi(lua_State* L, std::int32_t row, const char* column) {
    lua_getglobal(L, "getConfigInLuaInt");
    lua_pushstring(L, "numbers");
    lua_pushinteger(L, row);
    lua_pushstring(L, column);
    if (lua_pcall(L, 3, 1, 0) != 0) throw std::runtime_error(lua_tostring(L, -1));
    const auto value = static_cast<std::int32_t>(lua_tointeger(L, -1));
    lua_pop(L, 1);
    return value;
}

void readCachedValue(benchmark::State& state) {
    startTableScripts();
    for (std::int32_t i = 0; i < 1000; ++i) LuaConfigUtil::getConfigInt({"numbers", -i, "column7"});
    std::int32_t row = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(LuaConfigUtil::getConfigInt({"numbers", -row, "column7"}));
        row = (row + 1) % 1000;
    }
}
BENCHMARK(readCachedValue);

void findInPlainMap(benchmark::State& state) {
    std::unordered_map<std::string, std::int32_t> valuesByKey;
    std::vector<std::string> keys;
    for (std::int32_t i = 0; i < 1000; ++i)
        valuesByKey[keys.emplace_back("numbers " + std::to_string(i) + " column7")] = i;
    std::size_t row = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(valuesByKey.find(keys[row])->second);
        row = (row + 1) % 1000;
    }
}
BENCHMARK(findInPlainMap);

void readUncachedValue(benchmark::State& state) {
    startTableScripts();
    static std::int32_t row = 0;
    for (auto _ : state) benchmark::DoNotOptimize(LuaConfigUtil::getConfigInt({"numbers", ++row, "column7"}));
}
BENCHMARK(readUncachedValue)->Iterations(valueCount);

void readUncachedValueWithLuaApi(benchmark::State& state) {
    lua_State* L = startTableScripts();
    std::int32_t row = 0;
    for (auto _ : state) benchmark::DoNotOptimize(readWithLuaApi(L, ++row, "column7"));
}
BENCHMARK(readUncachedValueWithLuaApi)->Iterations(valueCount);

const std::vector<std::string>& columnNames() {
    static const std::vector<std::string> names = [] {
        std::vector<std::string> numberedNames;
        for (std::int32_t i = 0; i < columnCount; ++i) numberedNames.push_back("column" + std::to_string(i));
        return numberedNames;
    }();
    return names;
}

class RowOf40Columns : public engine::Shared, protected ConfigRow {
public:
    explicit RowOf40Columns(std::int32_t id) : ConfigRow("numbers", id) {
        columns.reserve(columnCount);
        for (const std::string& name : columnNames()) columns.push_back({this, name.c_str()});
    }
    std::vector<Column<std::int32_t>> columns;
};

void readRowOf40Columns(benchmark::State& state) {
    startTableScripts();
    static std::int32_t row = 1'000'000;
    for (auto _ : state) {
        const auto tableRow = engine::make<RowOf40Columns>(++row);
        for (const auto& column : tableRow->columns) benchmark::DoNotOptimize(column());
    }
}
BENCHMARK(readRowOf40Columns)->Iterations(valueCount / columnCount);

void read40ColumnsWithLuaApi(benchmark::State& state) {
    lua_State* L = startTableScripts();
    std::int32_t row = 0;
    for (auto _ : state) {
        ++row;
        for (const std::string& name : columnNames())
            benchmark::DoNotOptimize(readWithLuaApi(L, row, name.c_str()));
    }
}
BENCHMARK(read40ColumnsWithLuaApi)->Iterations(valueCount / columnCount);

}  // namespace
}  // namespace client
