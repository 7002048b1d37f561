#include "client/lua/LuaCommand.h"
#include "client/lua/LuaUtil.h"

#include <cassert>
#include <unordered_map>

namespace client {

// The tables of the subsystems. Each lies in the folder of its own.
LuaCommands resourceCommands();
LuaCommands connectionCommands();
LuaCommands fightLogCommands();
LuaCommands deviceCommands();
LuaCommands soundCommands();

engine::Value LuaUtil::setValue(std::int32_t code, const engine::Value& value) {
    static const auto& commands = *new auto([] {
        std::unordered_map<std::int32_t, const LuaCommand*> byCode;
        for (const LuaCommands table : {resourceCommands(), connectionCommands(), fightLogCommands(),
                                        deviceCommands(), soundCommands()})
            for (const LuaCommand& command : table) {
                [[maybe_unused]] const bool isNew = byCode.emplace(command.code, &command).second;
                assert(isNew && "two commands have one number");
            }
        return byCode;
    }());
    const auto found = commands.find(code);
    if (found == commands.end()) return {};
    try {
        return found->second->run(value);
    } catch (const engine::Error& error) {
        throw engine::ArgumentError("command {} ({}): {}", code, found->second->does, error.what());
    }
}

}  // namespace client
