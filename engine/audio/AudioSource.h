#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/scene/Component.h"

namespace engine {

/// Plays one clip at a time. Several may sit on one object. Everything runs on real time, also while the game
/// stands still, and also without a sound device: then in silence. Main thread only.
class AudioSource final : public Component {
public:
    const Handle<AudioClip>& clip() const;
    /// Another one ends what was playing.
    void clip(Handle<AudioClip> clip);

    float volume() const;  ///< from 0 to 1
    void volume(float volume);
    bool isMute() const;  ///< it plays on, unheard
    void isMute(bool mute);
    float pitch() const;  ///< also how fast it plays
    void pitch(float pitch);
    bool isLooping() const;
    void isLooping(bool looping);

    /// From the beginning, after some seconds.
    void play(float delay = 0);
    /// Right after play() nothing is heard. resume() goes on with the rest of delay and clip, and changes
    /// nothing on one that isn't paused.
    void pause();
    void resume();
    void stop();
    /// From the call of play() on, through the delay, also while mute, until its end or stop(). Not while
    /// paused.
    bool isPlaying() const;

    /// From now on it sounds from where its object is: full up to the smallest distance, silent from the
    /// largest.
    void fadesWithDistance(float smallest, float largest);
    float smallestDistance() const;
    float largestDistance() const;
};

/// Where the world is heard from. The one on the object "Main Camera" counts, if there are several.
class AudioListener final : public Component {};

}  // namespace engine
