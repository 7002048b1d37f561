#pragma once

#include "engine/script/Reference.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

struct lua_State;

namespace engine::script {

/// The interpreter, with its libraries and the native modules. One at a time; main thread only.
/// Functions, tables and callbacks may outlive it: from dispose() on they do nothing.
class State {
public:
    /// Gives a script's bytes by its name, source or precompiled; none when there is no such script. Every
    /// script comes through it, also each `require`, with "/" for "." in the module's name.
    using Reader = std::function<std::optional<std::string>(const std::string& name)>;

    explicit State(Reader reader);
    ~State();
    State(const State&) = delete;
    State& operator=(const State&) = delete;

    /// Closes the state; if scripts are running, as soon as they have returned.
    void dispose();
    bool isAlive() const { return L != nullptr; }

    /// Ends the scripts that are running, also one that loops for ever: their next instruction fails, which
    /// no `pcall` can stop, and the core's call into them throws a ScriptError. Later calls work as before.
    /// From any thread or a signal handler. A running function of the core or of a library ends first, and an
    /// error handler of `xpcall` can't be ended.
    static void interrupt();

    /// Both throw a ScriptError.
    void run(const std::string& name);
    void runText(std::string_view text, const std::string& name);

    /// By name, or by a dotted name inside nested tables. One that is missing is logged and gives none.
    Function function(std::string_view name) const;
    Table table(std::string_view name) const;
    /// The same, but nothing is logged when it is missing.
    Function findFunction(std::string_view name) const;
    Table findTable(std::string_view name) const;

    enum class Collect { fully, oneStep };
    void collect(Collect what);

    /// For binding: `Module(state.lua())`.
    lua_State* lua() const { return L; }

private:
    Value find(std::string_view name) const;

    lua_State* L = nullptr;
    std::shared_ptr<const Reader> reader;
};

}  // namespace engine::script
