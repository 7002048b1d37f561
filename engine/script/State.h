#pragma once

#include "engine/script/Reference.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

struct lua_State;

namespace engine::script {

/// The Lua interpreter with its libraries and modules. Only one State may exist at a time. Main thread only.
///
/// C++ code may keep Lua functions, tables and callbacks longer than the State. They do nothing after
/// dispose().
class State {
public:
    /// Returns the bytes of a script, source code or precompiled, or nothing if there is no script with this
    /// name. All scripts are loaded with this function. For `require`, "." in the module's name becomes "/".
    using Reader = std::function<std::optional<std::string>(const std::string& name)>;

    explicit State(Reader scriptReader);
    ~State();
    State(const State&) = delete;
    State& operator=(const State&) = delete;

    /// Closes the state. If scripts are running, it is closed when they have returned.
    void dispose();
    bool isAlive() const { return L != nullptr; }

    /// Stops the scripts that are running, also one that loops for ever. Their next instruction fails, even
    /// inside `pcall`, and the C++ function that called them gets a ScriptError. Later calls work as before.
    ///
    /// May be called from any thread and from a signal handler. If a script has called a C++ function, that
    /// function still runs to its end. An error handler of `xpcall` can't be stopped.
    static void interrupt();

    /// run() and runCode() throw a ScriptError if the script fails or doesn't exist.
    void run(const std::string& name);
    void runCode(std::string_view text, const std::string& name);

    /// Find a global function or table, or one inside other tables, like "fight.start". If it doesn't exist,
    /// the log has a warning, and the result is empty.
    Function function(std::string_view name) const;
    Table table(std::string_view name) const;
    /// Like function() and table(), but without a warning.
    Function findFunction(std::string_view name) const;
    Table findTable(std::string_view name) const;

    enum class CollectMode { fully, oneStep };
    void collectGarbage(CollectMode mode);

    /// For binding classes: `Module(state.lua())`.
    lua_State* lua() const { return L; }

private:
    Value findValue(std::string_view name) const;

    lua_State* L = nullptr;
    std::shared_ptr<const Reader> reader;
};

}  // namespace engine::script
