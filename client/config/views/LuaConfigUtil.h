#pragma once

#include <array>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace client {

/// One step of a path into a table: a name, or a number. A name isn't copied and must outlive the step.
class ConfigStep {
public:
    enum class Kind { int32, int64, text };

    ConfigStep() = default;
    ConfigStep(std::int32_t number) : number(number) {}
    ConfigStep(std::int64_t number) : kind(Kind::int64), number(number) {}
    ConfigStep(std::string_view text) : kind(Kind::text), text(text) {}
    ConfigStep(const std::string& text) : ConfigStep(std::string_view(text)) {}
    ConfigStep(const char* text) : ConfigStep(std::string_view(text)) {}

    Kind kind = Kind::int32;
    std::int64_t number = 0;
    std::string_view text;
};

/// The path to a value: table, row, column, then positions in lists (from 1 on) or names of fields.
class ConfigPath {
public:
    template <class... Steps>
    requires(std::convertible_to<Steps, ConfigStep>&&...) ConfigPath(const Steps&... steps)
        : steps{steps...}, count(sizeof...(steps)) {}

    ConfigPath operator/(const ConfigStep& next) const;
    /// The path of the row that has the value.
    ConfigPath row() const { return {steps[0], steps[1]}; }
    std::string rowId() const;

    const ConfigStep* begin() const { return steps.data(); }
    const ConfigStep* end() const { return steps.data() + count; }
    /// As people read it: "tb_skill 1001 name".
    std::string printed() const;

private:
    std::array<ConfigStep, 6> steps;
    std::size_t count;
};

/// Reads the tables that live in the scripts, value by value:
///
///     LuaConfigUtil::getConfigInt({"common", "never_remove_win", "arr", 3})
///
/// Each value is requested from the scripts once, through five functions that they define. The answer is kept
/// until the process ends, even if the scripts change the table. A read throws when the scripts aren't
/// loaded, fail, or return another type; the next call then asks again. For whole rows, see ConfigRow. Main
/// thread only.
class LuaConfigUtil {
public:
    /// Rounded to the nearest whole number, a half to the even one.
    static std::int32_t getConfigInt(const ConfigPath& path);
    static std::int64_t getConfigLong(const ConfigPath& path);
    static float getConfigFloat(const ConfigPath& path);
    /// Empty when the value is nil. The reference stays valid.
    static const std::string& getConfigString(const ConfigPath& path);
    /// How many elements the list has.
    static std::int32_t getConfigLen(const ConfigPath& path);
    /// How many rows the table has.
    static std::int32_t getConfigLength(const std::string& table);

    /// Whether there is such a row or value. Also false while the scripts can't answer yet.
    static bool hasConfig(const ConfigPath& path) { return findConfig(path).value_or(false); }
    /// The same for callers that keep the answer: none while the scripts can't answer yet.
    static std::optional<bool> findConfig(const ConfigPath& path);
};

}  // namespace client
