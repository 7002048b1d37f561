#pragma once

#include "engine/core/Error.h"
#include "engine/core/Number.h"
#include "engine/core/Value.h"
#include "engine/script/Reference.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

namespace client {

/// A command that scripts call by its number: `LuaUtil.setValue(61, 500)`. Each subsystem has its own table:
///
///     LuaCommands downloadCommands() {
///         static constexpr LuaCommand commands[]{
///             {58, "starts the background download", [] { backgroundDownload().startLoad(); }},
///             {61, "limits the background download to so many KB/s; 0 means no limit",
///              [](std::int32_t speed) { backgroundDownload().setLimitSpeed(speed); }},
///         };
///         return commands;
///     }
///
/// The value that the script passes is converted to the type of the lambda's parameter, if it has one. The
/// script gets back what the lambda returns. LuaCommands.cpp lists the tables.
struct LuaCommand {
    template <class Function>
    constexpr LuaCommand(std::int32_t code, const char* description, Function)
        : code(code),
          description(description),
          run([](const engine::Value& value) { return call<Function>(&Function::operator(), value); }) {}

    std::int32_t code;
    const char*
        description;  ///< what the command does; must be clear on its own, because error messages show it
    engine::Value (*run)(const engine::Value& value);

private:
    template <class Function, class Result, class... Argument>
    static engine::Value call(Result (Function::*)(Argument...) const, const engine::Value& value) {
        static_assert(sizeof...(Argument) <= 1);
        if constexpr (std::is_void_v<Result>) {
            Function()(readArgument<std::remove_cvref_t<Argument>>(value)...);
            return {};
        } else {
            return Function()(readArgument<std::remove_cvref_t<Argument>>(value)...);
        }
    }

    /// Numbers and texts are converted to each other, but for a bool, the script must pass true or false.
    template <class T>
    static T readArgument(const engine::Value& value) {
        using Kind = engine::Value::Kind;
        if constexpr (std::is_same_v<T, engine::Value>) {
            return value;
        } else if constexpr (std::is_same_v<T, bool>) {
            if (const auto flag = value.asBoolean()) return *flag;
            throw engine::ArgumentError("true or false expected");
        } else if constexpr (std::is_same_v<T, engine::script::Table>) {
            if (value.kind() != Kind::table) throw engine::ArgumentError("table expected");
            return engine::script::Table(value.asScriptValue());
        } else {
            if (value.isNull()) throw engine::ArgumentError("a value is missing");
            if constexpr (std::is_same_v<T, std::string>) {
                if (value.asScriptValue())
                    throw engine::ArgumentError("text expected, got a {}", value.text());
                return value.text();
            } else {
                return engine::readNumber<T>(value.text());
            }
        }
    }
};
using LuaCommands = std::span<const LuaCommand>;

/// Rounds a number to an integer, for commands that also accept fractions: 2.5 becomes 2, and 3.5 becomes 4.
std::int32_t roundToInteger(const engine::Value& value);

template <class T>
std::optional<T> parseOptionalField(const engine::script::Table& table, std::string_view key) {
    if (table.get(engine::Value(key)).isNull()) return std::nullopt;
    return table.parse<T>(key);
}

}  // namespace client
