#include "client/lua/LuaUtilParts.h"
#include "client/media/AudioManager.h"

#include <optional>

namespace client {
namespace {

void updateAudioPause(std::int32_t player, bool isPause, std::optional<bool> isForce,
                      const std::string& name) {
    AudioManager::updateAudioPause(player, isPause, isForce.value_or(false), name);
}
void stopAudio(std::int32_t player, const std::string& name, std::optional<bool> isDispose) {
    AudioManager::stop(player, name, isDispose.value_or(false));
}

}  // namespace

void bindSounds(LuaUtilBinding& luaUtil) {
    luaUtil.function<[](const std::string& id) { AudioManager::play(id); }>("playMusic")
        .function<&updateAudioPause>("updateAudioPause")
        .function<&stopAudio>("stopAudio");
}

}  // namespace client
