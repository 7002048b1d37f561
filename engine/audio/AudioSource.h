#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/scene/Component.h"

#include <memory>

namespace engine {

struct VoiceSettings;
class Transform;
class Voice;

/// Base class of AudioSource and AudioListener.
class AudioBehaviour : public Component {};

/// Plays one clip at a time. An object may have several sources. They run on real time, even while the game
/// is paused or there is no sound device. A source that is disabled, or whose object is hidden, plays on
/// silently, so the music continues when the source is enabled again. Main thread only.
class AudioSource final : public AudioBehaviour {
public:
    const Handle<AudioClip>& clip() const { return ownClip; }
    /// Setting another clip stops the one that is playing.
    void clip(Handle<AudioClip> clip);

    float volume() const { return ownVolume; }  ///< from 0 to 1
    void volume(float volume);
    bool isMute() const { return mute; }  ///< a mute source plays on silently
    void isMute(bool on) { mute = on; }
    float pitch() const { return ownPitch; }  ///< factor for the pitch, and so also for the speed
    void pitch(float pitch);
    bool isLooping() const { return looping; }
    void isLooping(bool on) { looping = on; }

    /// Plays the clip from its beginning, after `delay` seconds.
    void play(float delay = 0);
    /// If pause() follows play() in the same frame, nothing is heard. resume() continues with the rest of the
    /// delay and of the clip, and does nothing if the source isn't paused.
    void pause();
    void resume() { isPaused = false; }
    void stop();
    /// True from play() until the clip ends or stop() is called, also during the delay and while mute. False
    /// while paused.
    bool isPlaying() const { return voice && !isPaused && ownClip; }

    /// From now on, the sound comes from the position of the source's object. It has full volume up to the
    /// smallest distance from the AudioListener, and is silent from the largest distance on.
    void fadesWithDistance(float smallest, float largest);
    float smallestDistance() const { return ownSmallestDistance; }
    float largestDistance() const { return ownLargestDistance; }

protected:
    void onMarkedDestroyed() override { stop(); }

private:
    friend class AudioOutput;

    /// Volume and pitch that this source has now. Without a listener, a positional source is silent.
    VoiceSettings voiceSettings(const Transform* listener) const;

    Handle<AudioClip> ownClip;
    float ownVolume = 1;
    float ownPitch = 1;
    bool mute = false;
    bool looping = false;
    bool isPaused = false;
    bool isPositional = false;
    float ownSmallestDistance = 1;
    float ownLargestDistance = 500;
    std::shared_ptr<Voice> voice;  ///< null unless the source is playing or paused
};

/// The place where sounds in the world are heard. Of several listeners, the one on "Main Camera" is used.
class AudioListener final : public AudioBehaviour {
public:
    /// Null if there is no listener.
    static Handle<AudioListener> current();

protected:
    void onEnabled() override;
    void onDisabled() override;
    void onMarkedDestroyed() override { onDisabled(); }
};

}  // namespace engine
