#pragma once

#include "engine/core/Handle.h"

#include <memory>

namespace engine {

class SceneObject;
class TimelineTrack;

/// Plays a track that moves objects, shows them or makes sounds. Clips of the game's own are played without
/// it. Inside this folder only.
class PlayedTrack {
public:
    /// Null for a track with clips of the game's own, and when nothing suitable is bound. Sounds need no
    /// binding: without one they come from the player's object.
    static std::unique_ptr<PlayedTrack> make(const TimelineTrack& track, const Handle<Tracked>& bound,
                                             SceneObject& player, double timelineEnd);

    virtual ~PlayedTrack() = default;

    /// Brings everything to its state at this time. That may call any code, even code that ends the player.
    virtual void show(double time) = 0;
    /// Called when the time has jumped, before the next show().
    virtual void jump(double /*time*/) {}

    virtual void pause() {}
    virtual void resume() {}

    /// True if animators move the same objects. They go on while the time stands still, so keep() must then
    /// write the pose of the track again in each frame.
    virtual bool isContested() const { return false; }
    virtual void keep() {}
};

}  // namespace engine
