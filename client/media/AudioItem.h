#pragma once

#include "client/media/AudioVo.h"
#include "client/resource/holders/AudioLoadParam.h"
#include "client/resource/loader/HeldFile.h"
#include "engine/audio/AudioSource.h"

#include <cstdint>
#include <optional>
#include <string>

namespace client {

/// Loads and plays sounds, one at a time. AudioManager chooses the item for each sound. Main thread only.
class AudioItem : public engine::Component {
public:
    /// Loads and plays a sound. Stops the previous sound, or cancels its loading.
    void playData(const AudioVo& sound);
    /// Plays a voice message.
    void playClip(const engine::Handle<engine::AudioClip>& clip);
    /// Stops the sound at once.
    void end();
    /// Stops and destroys the item.
    void dispose();
    /// From now on, the sound comes from the position of the item's object. It has full volume up to the
    /// smallest distance, and is silent from the largest distance on. After one sound, the object is
    /// destroyed.
    void makeSoundPositional(float minDistance, float maxDistance);

    /// The id of the sound; empty if there is none.
    std::string id() const { return data ? data->id : ""; }
    /// True while a sound plays, and during the delay before it. Always true during a pause.
    bool isPlaying() const { return isPaused || (source && source->isPlaying()); }
    bool isBusy() const { return isLoading || isPlaying(); }

    /// The sound's own volume, from 0 to 1. It is multiplied by the volume that the player has set for music,
    /// voices or other sounds.
    void volume(float volume);
    float volume() const { return currentVolumn; }
    /// Silences the item until mute(false), even if a sound fades in meanwhile.
    void mute(bool shouldMute);
    /// Pauses or resumes the item. Sounds that are started during a pause wait for its end.
    void updateAudioPause(bool isPause, bool isForce);
    /// Adapts the sound to the speed of the fight, if it is the sound of a skill.
    void updateSpeed();

    // A fade from silence to full volume takes two seconds. These functions do nothing if no sound plays or
    // is loading.
    void fade(float volume, bool stopWhenZero);
    void fadeIn();
    void fadeOut();  ///< lowers the volume for one second, then mutes the item
    /// True if the sound is silent, or will be at the end of the current fade. It may still be playing.
    bool isSilentOrFadingOut() const { return (volumeChangePerStep != 0 ? endVolumn : currentVolumn) == 0; }

protected:
    void onFixedStep() override;

private:
    /// Makes a new AudioSource if a script has destroyed the old one.
    engine::AudioSource& audioSource();
    /// True if LoadManager won't deliver the sound any more. The logout cancels all loads without a callback.
    bool isLoadCancelled();
    bool isWaitingFor(const LoadRequest& request) const { return isLoading && data->path() == request.url(); }
    void onLoad(LoadRequest& request, const engine::Value&);
    void onLoadFailed(LoadRequest& request);
    bool isEndlessMusic() const;
    void clear();
    void start(float delay);
    float volumeSetting() const;

    void fadeVolumeTo(float volume, float changePerStep);
    void onFadeStep(float);
    void muteMusic(float) { audioSource().isMute(true); }
    void stopFade();

    engine::Handle<engine::AudioSource> source;
    std::optional<AudioVo> data;  ///< the sound that is loading or playing
    HeldFile<AudioLoadParam> res;
    bool hasScenePosition = false;
    bool isLoading = false;
    bool isPaused = false;
    bool isMute = false;  ///< set by mute(); fades don't change it

    float currentVolumn = 0;
    float endVolumn = 0;            ///< target of the latest fade
    float volumeChangePerStep = 0;  ///< by how much each step changes the volume; 0 when no fade is going on
    bool stopWhenZero = false;
};

}  // namespace client
