#pragma once

#include <array>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace client {

/// One step of a ConfigPath: a name or a number. A name isn't copied, so it must outlive this object.
class ConfigPathStep {
public:
    enum class Kind { int32, int64, text };

    ConfigPathStep() = default;
    ConfigPathStep(std::int32_t number) : number(number) {}
    ConfigPathStep(std::int64_t number) : kind(Kind::int64), number(number) {}
    ConfigPathStep(std::string_view text) : kind(Kind::text), text(text) {}
    ConfigPathStep(const std::string& text) : ConfigPathStep(std::string_view(text)) {}
    ConfigPathStep(const char* text) : ConfigPathStep(std::string_view(text)) {}

    Kind kind = Kind::int32;
    std::int64_t number = 0;
    std::string_view text;
};

/// The path to a value in the scripts' tables: the table, the row and the column. If the value is a list or a
/// Lua table, more steps can follow: an index from 1 on, or the name of a field.
class ConfigPath {
public:
    template <class... Steps>
    requires(std::convertible_to<Steps, ConfigPathStep>&&...) ConfigPath(const Steps&... steps)
        : steps{steps...}, count(sizeof...(steps)) {}

    ConfigPath operator/(const ConfigPathStep& next) const;
    /// The path to the row that contains the value.
    ConfigPath rowPath() const { return {steps[0], steps[1]}; }
    std::string rowId() const;

    const ConfigPathStep* begin() const { return steps.data(); }
    const ConfigPathStep* end() const { return steps.data() + count; }
    /// The path as a text for error messages, like "tb_skill 1001 name".
    std::string toText() const;

private:
    std::array<ConfigPathStep, 6> steps;
    std::size_t count;
};

/// Reads single values from the tables that are defined in the scripts:
///
///     LuaConfigUtil::getConfigString({"common", "never_remove_win", "arr", 3})
///
/// Each value is read once, through one of five functions that the scripts define. It is then cached until
/// the process ends, even if the scripts change the table. If the scripts aren't loaded, fail or return
/// another type, the call throws, and the next call tries again. To read whole rows, use ConfigRow. Main
/// thread only.
class LuaConfigUtil {
public:
    /// Rounds to the nearest integer. If two are equally near, the result is the even one: 2.5 becomes 2.
    static std::int32_t getConfigInt(const ConfigPath& path);
    static std::int64_t getConfigLong(const ConfigPath& path);
    static float getConfigFloat(const ConfigPath& path);
    /// Empty if the value is nil. The reference stays valid until the process ends.
    static const std::string& getConfigString(const ConfigPath& path);
    /// How many elements the list has.
    static std::int32_t getConfigLen(const ConfigPath& path);
    /// How many rows the table has.
    static std::int32_t getConfigLength(const std::string& table);

    /// True if there is such a row or value. Always false before the scripts are loaded.
    static bool hasConfig(const ConfigPath& path) { return hasConfigIfScriptsLoaded(path).value_or(false); }
    /// Like hasConfig(), but returns no value before the scripts are loaded, so that callers don't cache a
    /// wrong answer.
    static std::optional<bool> hasConfigIfScriptsLoaded(const ConfigPath& path);
};

}  // namespace client
