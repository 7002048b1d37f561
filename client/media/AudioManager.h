#pragma once

#include "engine/core/Handle.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <string>

namespace engine {
class AudioClip;
}

namespace client {

/// Music, sounds and voices. A sound is a row of "tb_music", whose player decides what it sounds together
/// with: the music has one item that plays it, the effects have five, and the skills as many as they want.
///
///     AudioManager::play("anvil");
///     AudioManager::allMusicDownTo(0.2f, AudioDefine::BG_PLAYER);
///
/// Main thread only.
class AudioManager : public engine::Permanent {
public:
    /// From now on everything sounds; before that only what belongs to the login.
    static void init();
    /// The player leaves the game.
    static void removeAllSound();

    /// Nothing happens for an empty id, and for a sound that has no room.
    static void play(const std::string& id);
    static void stop(const std::string& id, bool isDispose = false);
    /// All sounds of a player, or only that one.
    static void stop(std::int32_t player, const std::string& name = "", bool isDispose = false);
    static void stopLogin(const std::string& id);
    static bool isPlaying(std::int32_t player, const std::string& name);

    /// A voice message. All else is mute meanwhile: for a second more than it is said to take, but no longer
    /// than the clip. The clip goes with it.
    static void play(const engine::Handle<engine::AudioClip>& clip, std::int32_t delaytimes);
    /// It has ended, or nobody wants to hear the rest.
    static void msgHandler(float = 0);

    // All but the voices.
    static void muteAllMusic();
    static void playAllMusic();
    static void muteAllMusicByFadeOut();
    static void muteAllMusicByFadeIn();

    static constexpr std::int32_t allButVoices = -1;
    /// Not while a voice message plays.
    static void allMusicDownTo(float volume, std::int32_t player = allButVoices, bool stopWhenZero = false,
                               bool isFade = true);
    /// After the player has changed a volume.
    static void resetMosicVolumn(std::int32_t player);
    /// After the fight has changed its speed.
    static void updateSpeed();
    /// See AudioItem.
    static void updateAudioPause(std::int32_t player, bool isPause, bool isForce = false,
                                 const std::string& name = "");

    /// Before another map comes: its sounds have no place any more.
    static void resetBeforeLoadMap();
};

}  // namespace client
