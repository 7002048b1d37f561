#pragma once

#include <array>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace client {

/// One step of a path into a table: a name, or a number. A name is borrowed.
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

/// The way to a value: table, row, column, place in a list from 1 on, field or place in there, and so on.
class ConfigPath {
public:
    template <class... Steps>
    requires(std::convertible_to<Steps, ConfigStep>&&...) ConfigPath(const Steps&... steps)
        : steps{steps...}, count(sizeof...(steps)) {}

    ConfigPath operator/(const ConfigStep& next) const;
    /// The row that it leads into.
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
/// The scripts are asked once for each value, through five functions of theirs; then the answer stays as it
/// is for the whole process, also when they change the table. What can't be read throws and is asked again
/// the next time: there are no scripts yet, one fails, the value is of another kind. Whoever reads a whole
/// row describes it by a ConfigRow. Main thread only.
class LuaConfigUtil {
public:
    /// Rounded to the nearest, a half to the even one.
    static std::int32_t getConfigInt(const ConfigPath& path);
    static std::int64_t getConfigLong(const ConfigPath& path);
    static float getConfigFloat(const ConfigPath& path);
    /// No text is an empty one. It stays where it is.
    static const std::string& getConfigString(const ConfigPath& path);
    /// How many elements the list has.
    static std::int32_t getConfigLen(const ConfigPath& path);
    /// How many rows the table has.
    static std::int32_t getConfigLength(const std::string& table);

    /// Whether there is such a row or value. False, too, before the scripts can tell.
    static bool hasConfig(const ConfigPath& path) { return findConfig(path).value_or(false); }
    /// The same for whoever remembers the answer: none before the scripts can tell.
    static std::optional<bool> findConfig(const ConfigPath& path);
};

}  // namespace client
