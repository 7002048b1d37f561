#pragma once

#include "engine/core/Shared.h"

namespace engine {

/// How far a clip has played. A behaviour may keep a copy.
struct ClipTime {
    double time = 0;  ///< seconds since its start
    double duration = 0;
    float weight = 1;  ///< always 1, because clips don't blend
};

/// What a clip of the game's own does while a player plays it. The player calls these functions; each may
/// pause, resume, stop or destroy the player, or set its time. Main thread only.
///
///     class Curtain final : public ClipBehaviour {
///         void onProcess(const ClipTime& clip) override { curtain.alpha(clip.time / clip.duration); }
///         void onStopped(const ClipTime&) override { curtain.shown(false); }
///     };
class ClipBehaviour : public Shared {
public:
    // Called on all clips when the player begins, and when it ends: by then, windows and assets may be gone.
    virtual void onGraphStarted() {}
    virtual void onGraphStopped() {}
    /// The very first and the very last call.
    virtual void onCreated() {}
    virtual void onDestroyed() {}

    /// Its time has come, or the player goes on in the middle of it.
    virtual void onStarted(const ClipTime& /*clip*/) {}
    /// Its time is over, or the player pauses or stops.
    virtual void onStopped(const ClipTime& /*clip*/) {}

    // Called in each frame in which the clip plays: first onPrepare() of all clips, then onProcess() of all.
    virtual void onPrepare(const ClipTime& /*clip*/) {}
    virtual void onProcess(const ClipTime& /*clip*/) {}
};

}  // namespace engine
