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
    /// What it played before ends, and what it still waited for doesn't come any more.
    void playData(const AudioVo& sound);
    /// A voice message.
    void playClip(const engine::Handle<engine::AudioClip>& clip);
    /// Stops at once.
    void end();
    /// It has no part in anything any more.
    void dispose();
    /// It sounds from where its object is, full up to the smallest distance and silent from the largest. The
    /// object is there for one sound only, and goes with it.
    void placeInScene(float smallest, float largest);

    /// Of the row; empty while it has none.
    std::string id() const { return data ? data->id : ""; }
    /// Also through the delay, and while it is paused.
    bool isPlaying() const { return isPaused || (source && source->isPlaying()); }
    bool isBusy() const { return isLoading || isPlaying(); }

    /// From 0 to 1, of what the player has set for such sounds.
    void volume(float volume);
    float volume() const { return currentVolumn; }
    /// Nobody hears it until that is taken back, whatever fades in meanwhile.
    void mute(bool on);
    /// It also holds back the sounds to come.
    void updateAudioPause(bool isPause, bool isForce);
    /// Skills sound as fast as the fight is shown.
    void updateSpeed();

    // Two seconds from silent to full. They count for what plays or is on its way.
    void fade(float volume, bool stopWhenZero);
    void fadeIn();
    void fadeOut();  ///< it is mute after the first second
    /// It plays on in silence, or will soon.
    bool isFadedOut() const { return (fadeChange != 0 ? endVolumn : currentVolumn) == 0; }

protected:
    void onFixedStep() override;

private:
    /// A script may have destroyed the one that it had.
    engine::AudioSource& speaker();
    /// The logout drops all loads without an answer.
    bool isForgotten();
    bool isWaitingFor(const LoadRequest& request) const { return isLoading && data->path() == request.url(); }
    void onLoad(LoadRequest& request, const engine::Value&);
    void onLoadFailed(LoadRequest& request);
    bool isEndlessMusic() const;
    void clear();
    void start(float delay);
    float playersVolume() const;

    void countTo(float volume, float change);
    void onFade(float);
    void muteMusic(float) { speaker().isMute(true); }
    void stopFade();

    engine::Handle<engine::AudioSource> source;
    std::optional<AudioVo> data;  ///< while it loads or plays
    Held<AudioLoadParam> res;
    bool isInScene = false;
    bool isLoading = false;
    bool isPaused = false;
    bool isMute = false;  ///< not only by a fade

    float currentVolumn = 0;
    float endVolumn = 0;   ///< of the latest fade
    float fadeChange = 0;  ///< of a fade that goes on
    bool stopWhenZero = false;
};

}  // namespace client
