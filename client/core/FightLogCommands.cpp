#include "client/core/LogManager.h"
#include "client/lua/LuaCommand.h"

namespace client {

LuaCommands fightLogCommands() {
    static constexpr LuaCommand commands[]{
        {10000, "adds a line to the fight log",
         [](const std::string& line) { LogManager::getInstance().addFightLog(line); }},
        {10001, "empties the fight log", [] { LogManager::getInstance().clearFightLog(); }},
        {10002, "writes the fight log to \"fightLog.txt\"",
         [] { LogManager::getInstance().WriteFightLogToTxt(); }},
        {10003, "adds a line to the fight log and to the engine's log",
         [](const std::string& line) { LogManager::getInstance().addFightLog(line, true); }},
    };
    return commands;
}

}  // namespace client
