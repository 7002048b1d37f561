#pragma once

#include "engine/core/Handle.h"

#include <memory>

namespace engine {

class SceneObject;
class TimelineTrack;

/// Plays a track that moves objects, shows and hides them, or plays sounds. The TimelinePlayer itself plays
/// tracks of CustomClips. Include this header only from engine/timeline.
class PlayedTrack {
public:
    /// Returns null for a track of CustomClips, and if no suitable object is bound to the track. Sounds need
    /// no bound object: without one, they come from the object of the TimelinePlayer.
    static std::unique_ptr<PlayedTrack> make(const TimelineTrack& track, const Handle<Tracked>& boundObject,
                                             SceneObject& playerObject, double timelineEnd);

    virtual ~PlayedTrack() = default;

    /// Brings all objects and sounds of the track to their state at this time. This may call any code, even
    /// code that stops or destroys the TimelinePlayer.
    virtual void show(double time) = 0;
    /// Called before the first show(), and before the next one after code has set the TimelinePlayer's time.
    virtual void jump(double /*time*/) {}

    virtual void pause() {}
    virtual void resume() {}

    /// True if animators move the same objects. Animators also write their pose while the timeline is paused,
    /// so rewritePose() must then write the pose of the track again in each frame.
    virtual bool competesWithAnimators() const { return false; }
    virtual void rewritePose() {}
};

}  // namespace engine
