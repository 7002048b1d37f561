#include "client/lua/LuaCommand.h"
#include "client/net/ConnectionManager.h"

namespace client {

LuaCommands connectionCommands() {
    static constexpr LuaCommand commands[]{
        {107, "gives the connection up and tells the player why",
         [](const std::string& text) { ConnectionManager::getInstace().errorAlert(text, false); }},
        {108, "the same, but tries to reconnect first",
         [](const std::string& text) { ConnectionManager::getInstace().errorAlert(text, true); }},
    };
    return commands;
}

}  // namespace client
