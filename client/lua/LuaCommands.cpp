#include "client/lua/LuaCommand.h"
#include "client/lua/LuaUtil.h"

#include <cassert>
#include <cmath>
#include <unordered_map>

namespace client {

// The tables of commands. Each is defined in the folder of its subsystem.
LuaCommands scriptCommands();
LuaCommands resourceCommands();
LuaCommands downloadCommands();
LuaCommands memoryCommands();
LuaCommands connectionCommands();
LuaCommands fightLogCommands();
LuaCommands deviceCommands();
LuaCommands soundCommands();
LuaCommands windowCommands();
LuaCommands sceneCommands();
LuaCommands postProcessingCommands();
LuaCommands cameraCommands();
LuaCommands actorCommands();
LuaCommands effectCommands();

std::int32_t roundToInteger(const engine::Value& value) {
    const auto number = value.asDouble();
    if (!number) return engine::readNumber<std::int32_t>(value.text());
    if (const auto rounded = engine::Value(std::nearbyint(*number)).asInt32()) return *rounded;
    throw engine::ArgumentError("{} is too large", value.text());
}

engine::Value LuaUtil::setValue(std::int32_t code, const engine::Value& value) {
    static const auto& commands = *new auto([] {
        std::unordered_map<std::int32_t, const LuaCommand*> commandsByCode;
        for (const LuaCommands table :
             {scriptCommands(), resourceCommands(), downloadCommands(), memoryCommands(),
              connectionCommands(), fightLogCommands(), deviceCommands(), soundCommands(), windowCommands(),
              sceneCommands(), postProcessingCommands(), cameraCommands(), actorCommands(), effectCommands()})
            for (const LuaCommand& command : table) {
                [[maybe_unused]] const bool isNew = commandsByCode.emplace(command.code, &command).second;
                assert(isNew && "two commands have one number");
            }
        return commandsByCode;
    }());
    const auto found = commands.find(code);
    if (found == commands.end()) return {};
    try {
        return found->second->run(value);
    } catch (const engine::Error& error) {
        throw engine::ArgumentError("command {} ({}): {}", code, found->second->description, error.what());
    }
}

}  // namespace client
