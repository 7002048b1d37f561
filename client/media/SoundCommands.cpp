#include "client/lua/LuaCommand.h"
#include "client/media/AudioManager.h"

namespace client {

LuaCommands soundCommands() {
    static constexpr LuaCommand commands[]{
        {101, "the volume that the player has set, for the sounds of this player_id",
         [](std::int32_t player) { AudioManager::resetMosicVolumn(player); }},
        {103, "stops the sounds of this player_id", [](std::int32_t player) { AudioManager::stop(player); }},
        {113, "ends a voice message", [] { AudioManager::msgHandler(); }},
        {114, "mutes all but voices", [] { AudioManager::muteAllMusic(); }},
        {115, "lets it be heard again", [] { AudioManager::playAllMusic(); }},
    };
    return commands;
}

}  // namespace client
