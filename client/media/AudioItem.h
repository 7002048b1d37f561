#pragma once

#include "client/media/AudioVo.h"
#include "client/resource/holders/AudioLoadParam.h"
#include "client/resource/loader/Held.h"
#include "engine/audio/AudioSource.h"

#include <cstdint>
#include <optional>
#include <string>

namespace client {

/// Plays one sound after another: fetches each, starts it as its row says, and is free again when it has
/// ended. AudioManager gives out the sounds. Main thread only.
class AudioItem : public engine::Component {
public:
    /// Stops the previous sound, or cancels its loading.
    void playData(const AudioVo& sound);
    /// A voice message.
    void playClip(const engine::Handle<engine::AudioClip>& clip);
    /// Stops at once.
    void end();
    /// Stops and destroys the item.
    void dispose();
    /// Sounds then come from the place of the item's object. They have full volume up to the smallest
    /// distance and are silent from the largest on. The object is destroyed after one sound.
    void placeInScene(float smallest, float largest);

    /// The id of the sound; empty if there is none.
    std::string id() const { return data ? data->id : ""; }
    /// Also true during the delay before the sound, and during a pause.
    bool isPlaying() const { return isPaused || (source && source->isPlaying()); }
    bool isBusy() const { return isLoading || isPlaying(); }

    /// From 0 to 1. It is multiplied by the volume that the player has set for such sounds.
    void volume(float volume);
    float volume() const { return currentVolumn; }
    /// Silences the item until mute(false), even if a sound fades in meanwhile.
    void mute(bool on);
    /// Sounds that start during a pause wait for its end, too.
    void updateAudioPause(bool isPause, bool isForce);
    /// Sounds of skills are played at the speed of the fight.
    void updateSpeed();

    // From silence to full volume, a fade takes two seconds. Nothing happens if no sound plays or is loading.
    void fade(float volume, bool stopWhenZero);
    void fadeIn();
    void fadeOut();  ///< mutes the item after the first second
    /// The sound plays on, but is silent or will be after the fade.
    bool isFadedOut() const { return (fadeChange != 0 ? endVolumn : currentVolumn) == 0; }

protected:
    void onFixedStep() override;

private:
    /// Makes a new AudioSource if a script has destroyed the old one.
    engine::AudioSource& speaker();
    /// Whether LoadManager has dropped the load. The logout cancels all loads without a callback.
    bool isLoadCancelled();
    bool isWaitingFor(const LoadRequest& request) const { return isLoading && data->path() == request.url(); }
    void onLoad(LoadRequest& request, const engine::Value&);
    void onLoadFailed(LoadRequest& request);
    bool isEndlessMusic() const;
    void clear();
    void start(float delay);
    float playersVolume() const;

    void fadeVolumeTo(float volume, float change);
    void onFade(float);
    void muteMusic(float) { speaker().isMute(true); }
    void stopFade();

    engine::Handle<engine::AudioSource> source;
    std::optional<AudioVo> data;  ///< while it loads or plays
    Held<AudioLoadParam> res;
    bool isInScene = false;
    bool isLoading = false;
    bool isPaused = false;
    bool isMute = false;  ///< set by mute(), and not by fades

    float currentVolumn = 0;
    float endVolumn = 0;   ///< target of the latest fade
    float fadeChange = 0;  ///< by how much each step changes the volume; 0 when no fade is going on
    bool stopWhenZero = false;
};

}  // namespace client
