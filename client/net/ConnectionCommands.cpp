#include "client/lua/LuaCommand.h"
#include "client/net/ConnectionManager.h"

namespace client {

LuaCommands connectionCommands() {
    static constexpr LuaCommand commands[]{
        {107, "closes the connection to the game server and shows the player this text",
         [](const std::string& text) { ConnectionManager::getInstace().errorAlert(text, false); }},
        {108, "reconnects to the game server, or shows the player this text if that isn't allowed",
         [](const std::string& text) { ConnectionManager::getInstace().errorAlert(text, true); }},
    };
    return commands;
}

}  // namespace client
