#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/scene/Component.h"

#include <memory>

namespace engine {

struct Hearing;
class Transform;
class Voice;

/// What plays and what hears.
class AudioBehaviour : public Component {};

/// Plays one clip at a time. Several may sit on one object. Everything runs on real time, also while the game
/// stands still, and also without a sound device: then in silence. Nobody hears one that is switched off, or
/// whose object is hidden, but it goes on, so that the music is still there afterwards. Main thread only.
class AudioSource final : public AudioBehaviour {
public:
    const Handle<AudioClip>& clip() const { return ownClip; }
    /// Another one ends what was playing.
    void clip(Handle<AudioClip> clip);

    float volume() const { return ownVolume; }  ///< from 0 to 1
    void volume(float volume);
    bool isMute() const { return mute; }  ///< it plays on, unheard
    void isMute(bool on) { mute = on; }
    float pitch() const { return ownPitch; }  ///< also how fast it plays
    void pitch(float pitch);
    bool isLooping() const { return looping; }
    void isLooping(bool on) { looping = on; }

    /// From the beginning, after some seconds.
    void play(float delay = 0);
    /// Right after play() nothing is heard. resume() goes on with the rest of delay and clip, and changes
    /// nothing on one that isn't paused.
    void pause();
    void resume() { isPaused = false; }
    void stop();
    /// From the call of play() on, through the delay, also while mute, until its end or stop(). Not while
    /// paused.
    bool isPlaying() const { return voice && !isPaused && ownClip; }

    /// From now on it sounds from where its object is: full up to the smallest distance, silent from the
    /// largest.
    void fadesWithDistance(float smallest, float largest);
    float smallestDistance() const { return smallest; }
    float largestDistance() const { return largest; }

protected:
    void onVanished() override { stop(); }

private:
    friend class AudioOutput;

    /// `listener` may be null: then nothing of the world is heard.
    Hearing hearing(const Transform* listener) const;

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
    /// None without one.
    static Handle<AudioListener> current();

protected:
    void onEnabled() override;
    void onDisabled() override;
    void onVanished() override { onDisabled(); }
};

}  // namespace engine
