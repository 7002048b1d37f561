#pragma once

#include "engine/core/Handle.h"

#include <memory>

namespace engine {

class SceneObject;
class TimelineTrack;

/// An ordinary track while a player plays it: one that moves something, shows it or makes it sound. Inside
/// this folder only.
class PlayedTrack {
public:
    /// None for a track of the game's own clips, and where nothing fitting is bound. Sounds need no binding:
    /// they come from the player's own object then.
    static std::unique_ptr<PlayedTrack> make(const TimelineTrack& track, const Handle<Tracked>& bound,
                                             SceneObject& player, double timelineEnd);

    virtual ~PlayedTrack() = default;

    /// As it is at this time. May call anybody, also somebody who ends the player.
    virtual void show(double time) = 0;
    /// The next time to be shown doesn't follow the latest one.
    virtual void jump(double /*time*/) {}

    virtual void pause() {}
    virtual void resume() {}

    /// While the time stands, animators go on with their figures. Then it must hold its own.
    virtual bool isContested() const { return false; }
    virtual void keep() {}
};

}  // namespace engine
