#include "client/core/LogManager.h"
#include "client/lua/LuaCommand.h"

namespace client {

LuaCommands fightLogCommands() {
    static constexpr LuaCommand commands[]{
        {10000, "adds a line to the fight log",
         [](const std::string& line) { LogManager::getInstance().addFightLog(line); }},
        {10001, "empties it", [] { LogManager::getInstance().clearFightLog(); }},
        {10002, "writes it to \"fightLog.txt\"", [] { LogManager::getInstance().WriteFightLogToTxt(); }},
        {10003, "adds a line that the engine's log gets, too",
         [](const std::string& line) { LogManager::getInstance().addFightLog(line, true); }},
    };
    return commands;
}

}  // namespace client
