#include "client/lua/LuaCommand.h"
#include "client/media/AudioManager.h"

namespace client {

LuaCommands soundCommands() {
    static constexpr LuaCommand commands[]{
        {101, "applies the player's volume settings to all sounds with this player_id",
         [](std::int32_t soundGroup) { AudioManager::resetMosicVolumn(soundGroup); }},
        {103, "stops all sounds with this player_id",
         [](std::int32_t soundGroup) { AudioManager::stop(soundGroup); }},
        {113, "ends the voice message that is playing", [] { AudioManager::msgHandler(); }},
        {114, "mutes all sounds except voices", [] { AudioManager::muteAllMusic(); }},
        {115, "unmutes all sounds", [] { AudioManager::playAllMusic(); }},
    };
    return commands;
}

}  // namespace client
