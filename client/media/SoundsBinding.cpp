#include "client/lua/LuaUtilParts.h"
#include "client/media/AudioManager.h"

#include <optional>

namespace client {
namespace {

void updateAudioPause(std::int32_t soundGroup, bool isPause, std::optional<bool> isForce,
                      const std::string& id) {
    AudioManager::updateAudioPause(soundGroup, isPause, isForce.value_or(false), id);
}
void stopAudio(std::int32_t soundGroup, const std::string& id, std::optional<bool> isDispose) {
    AudioManager::stop(soundGroup, id, isDispose.value_or(false));
}

}  // namespace

void bindSounds(LuaUtilBinding& luaUtil) {
    luaUtil.function<[](const std::string& id) { AudioManager::play(id); }>("playMusic")
        .function<&updateAudioPause>("updateAudioPause")
        .function<&stopAudio>("stopAudio");
}

}  // namespace client
