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

/// Plays one clip at a time. An object may have several sources. They run on real time, also while the game
/// stands still, and in silence when there is no sound device. A source that is switched off, or whose object
/// is hidden, isn't heard but goes on, so that the music is still there afterwards. Main thread only.
class AudioSource final : public AudioBehaviour {
public:
    const Handle<AudioClip>& clip() const { return ownClip; }
    /// Setting another clip stops the one that is playing.
    void clip(Handle<AudioClip> clip);

    float volume() const { return ownVolume; }  ///< from 0 to 1
    void volume(float volume);
    bool isMute() const { return mute; }  ///< it plays on, unheard
    void isMute(bool on) { mute = on; }
    float pitch() const { return ownPitch; }  ///< also how fast it plays
    void pitch(float pitch);
    bool isLooping() const { return looping; }
    void isLooping(bool on) { looping = on; }

    /// Plays the clip from its beginning, after `delay` seconds.
    void play(float delay = 0);
    /// If pause() follows play() in the same frame, nothing is heard. resume() goes on with the rest of delay
    /// and clip, and does nothing if the source isn't paused.
    void pause();
    void resume() { isPaused = false; }
    void stop();
    /// True from play() until the clip ends or stop() is called, also during the delay and while mute. False
    /// while paused.
    bool isPlaying() const { return voice && !isPaused && ownClip; }

    /// From now on the sound comes from the place of its object: with full volume up to the smallest distance
    /// from the listener, silent from the largest on.
    void fadesWithDistance(float smallest, float largest);
    float smallestDistance() const { return smallest; }
    float largestDistance() const { return largest; }

protected:
    void onMarkedDestroyed() override { stop(); }

private:
    friend class AudioOutput;

    /// How this source is to be heard now. Without a listener, sources with a place in the world are silent.
    VoiceSettings voiceSettings(const Transform* listener) const;

    Handle<AudioClip> ownClip;
    float ownVolume = 1;
    float ownPitch = 1;
    bool mute = false;
    bool looping = false;
    bool isPaused = false;
    bool isInWorld = false;
    float smallest = 1;
    float largest = 500;
    std::shared_ptr<Voice> voice;  ///< while it plays or is paused
};

/// Where the world is heard from. The one on the object "Main Camera" counts, if there are several.
class AudioListener final : public AudioBehaviour {
public:
    /// None if there is no listener.
    static Handle<AudioListener> current();

protected:
    void onEnabled() override;
    void onDisabled() override;
    void onMarkedDestroyed() override { onDisabled(); }
};

}  // namespace engine
