#pragma once

#include "engine/core/Handle.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <string>

namespace engine {
class AudioClip;
}

namespace client {

/// Plays music, sounds and voices. Each sound is a row of "tb_music". How many sounds can be heard at once
/// depends on their group, see AudioDefine.
///
///     AudioManager::play("anvil");
///     AudioManager::allMusicDownTo(0.2f, AudioDefine::BG_PLAYER);
///
/// Main thread only.
class AudioManager : public engine::Permanent {
public:
    /// Before this call, only sounds of the kind AudioDefine::LOGIN can be played.
    static void init();
    /// Stops all sounds except those of the kind AudioDefine::LOGIN, and destroys the items that play them.
    static void removeAllSound();

    /// Does nothing for an empty id, or if too many sounds are playing already.
    static void play(const std::string& id);
    static void stop(const std::string& id, bool isDispose = false);
    /// Stops all sounds of the group `soundGroup`, an AudioDefine::..._PLAYER, or only the sound with
    /// this id.
    static void stop(std::int32_t soundGroup, const std::string& id = "", bool isDispose = false);
    static void stopLogin(const std::string& id);
    static bool isPlaying(std::int32_t soundGroup, const std::string& id);

    /// Plays a voice message, and mutes all other sounds meanwhile. The message ends after `voiceSeconds` + 1
    /// seconds, or at the end of the clip if that is earlier. Then the clip is destroyed.
    static void play(const engine::Handle<engine::AudioClip>& clip, std::int32_t voiceSeconds);
    /// Ends the voice message, and calls playAllMusic().
    static void msgHandler(float = 0);

    // These functions don't change voices and sounds of the kind AudioDefine::LOGIN.
    static void muteAllMusic();
    static void playAllMusic();
    static void muteAllMusicByFadeOut();
    static void muteAllMusicByFadeIn();

    static constexpr std::int32_t allExceptVoices = -1;
    /// Does nothing while a voice message plays.
    static void allMusicDownTo(float volume, std::int32_t soundGroup = allExceptVoices,
                               bool stopWhenZero = false, bool isFade = true);
    /// Must be called after the player has changed a volume setting.
    static void resetMosicVolumn(std::int32_t soundGroup);
    /// Must be called after the speed of the fight has changed.
    static void updateSpeed();
    /// Pauses or resumes sounds, see AudioItem::updateAudioPause().
    static void updateAudioPause(std::int32_t soundGroup, bool isPause, bool isForce = false,
                                 const std::string& id = "");

    /// Called when another scene is shown. Stops the sounds of the previous scene.
    static void resetBeforeLoadMap();
};

}  // namespace client
